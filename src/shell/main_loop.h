// Command numbers are the program's vocabulary: this is where each one is given to its handler.
#pragma once

void RunMainLoop();                                   // until the program shall end
void DispatchCommand();                               // runs CurrentCommand; an unknown one does nothing
