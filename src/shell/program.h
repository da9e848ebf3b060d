// The program's frame in time: what happens before the first command, and after the last one.
#pragma once

void SetProgramFolder();                              // the folder of the program file becomes the current one
bool StartProgram(int& argc, char** argv);            // false: it can't run here, and the user knows why
void RunSession();                                    // until the user ends it
void ConfirmExit();                                   // command 9999
void ProgramExitProc();                               // stores settings and selection, clears work files away

void CheckInstallation();                             // tells the user which files of the program are missing
