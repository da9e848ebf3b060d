#include "post/coolant_and_cycles.h"

#include "shell/services/not_built.h"

std::string NcCoolantWord(TNcBlockWriter&)
{
    NotBuilt("NcCoolantWord");
    return {};
}

std::string NcCoolantWordAux(const TNcBlockWriter&, bool)
{
    NotBuilt("NcCoolantWordAux");
    return {};
}

void NcCoolantOnBlock(TNcBlockWriter&)
{
    NotBuilt("NcCoolantOnBlock");
}

void NcCoolantOffBlock(TNcBlockWriter&)
{
    NotBuilt("NcCoolantOffBlock");
}

void NcCylinderBlock(TNcBlockWriter&)
{
    NotBuilt("NcCylinderBlock");
}

void NcSpindleRampDwell(TNcBlockWriter&)
{
    NotBuilt("NcSpindleRampDwell");
}

void NcToolDwellBlock(TNcBlockWriter&)
{
    NotBuilt("NcToolDwellBlock");
}

void NcToolUseCondition(TNcBlockWriter&)
{
    NotBuilt("NcToolUseCondition");
}

void NcToolVariableBlocks(TNcBlockWriter&)
{
    NotBuilt("NcToolVariableBlocks");
}

void NcCycleCallBlock(TNcBlockWriter&)
{
    NotBuilt("NcCycleCallBlock");
}
