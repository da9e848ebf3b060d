// Eight small squares around the selection: dragging one scales it, dragging within its box moves it.
#pragma once

void ConnectSelectionHandles();               // at start-up: the loop that waits for commands shows them
void RunSelectionHandles();                   // for a tool: until the right button or Esc; Tab and Space open the transform dialog
