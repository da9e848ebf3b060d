// Which outside control program gets the output, and whether it is there.
#pragma once

void ChooseHandOffTarget();
void ChooseControlProgram();
bool ControlProgramSelected();
bool ControlProgramMissing();                  // tells the user then
