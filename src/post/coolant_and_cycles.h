// Coolant, dwell times, tool variables and cycle calls. The words are returned, the blocks written.
#pragma once
#include <string>

#include "post/writer.h"

std::string NcCoolantWord(TNcBlockWriter& nc);           // as the settings want it; none is pending then
std::string NcCoolantWordAux(const TNcBlockWriter& nc, bool on);       // dialect 57

void NcCoolantOnBlock(TNcBlockWriter& nc);               // dialects 9 and 106, as the next
void NcCoolantOffBlock(TNcBlockWriter& nc);
void NcCylinderBlock(TNcBlockWriter& nc);
void NcSpindleRampDwell(TNcBlockWriter& nc);             // longer for higher speeds
void NcToolDwellBlock(TNcBlockWriter& nc);
void NcToolUseCondition(TNcBlockWriter& nc);
void NcToolVariableBlocks(TNcBlockWriter& nc);
void NcCycleCallBlock(TNcBlockWriter& nc);
