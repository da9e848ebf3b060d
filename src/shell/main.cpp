#include "shell/program.h"
#include "ui/main_window.h"

int main(int argc, char** argv)
{
    SetProgramFolder();
    if (!StartProgram(argc, argv)) return 1;
    RunSession();
    ProgramExitProc();
    DestroyMainWindow();
}
