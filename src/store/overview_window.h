// Two ways to move the view: a frame in a small picture of the whole plate, and the plate dragged with the mouse.
#pragma once

void OverviewWindowCommand();
void PanViewCommand(bool pressed);            // pressed: the button that chose the command is still down
