#include "post/tool_change/tool_change.h"

#include "shell/services/not_built.h"

TNcPattern MachineSpecificToolChange(int)
{
    NotBuilt("MachineSpecificToolChange");
    return {};
}
