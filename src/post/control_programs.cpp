#include "post/control_programs.h"

#include "shell/services/not_built.h"

void ChooseHandOffTarget()
{
    NotBuilt("ChooseHandOffTarget");
}

void ChooseControlProgram()
{
    NotBuilt("ChooseControlProgram");
}

bool ControlProgramSelected()
{
    NotBuilt("ControlProgramSelected");
    return false;
}

bool ControlProgramMissing()
{
    NotBuilt("ControlProgramMissing");
    return false;
}
