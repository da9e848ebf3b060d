// Command numbers are the program's vocabulary: here each one has its handler.
#pragma once

void RunMainLoop();                                   // until the program shall end
void DispatchCommand();                               // runs CurrentCommand
void RunCommand(int command);                         // an unknown one does nothing
bool BringDrawingBack();                              // where a 3-D view stands in its place; false: it is there
