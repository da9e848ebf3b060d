// Holes drilled in pecks, as short paths.
#pragma once
#include "services/tool_record.h"
#include "services/vector_records.h"

enum TDrillKind {
    DrillBreakingChips = 1,                   // lifts a little between the pecks and ends at the bottom
    DrillLiftingSlowly = 2,                   // lifts at twice the plunge feed, at the end out of the hole
    DrillLiftingFast = 3,                     // lifts with rapid moves
};
struct TDrillCycle {
    int kind = DrillBreakingChips;
    float startDepth = 0, finalDepth = 0;
    float peckDepth = 1, retract = 0;
    float firstPlungePercent = 100;           // of the tool's plunge feed
};
void AppendDrillHole(TVectorArray& path, float x, float y, const TToolRecord& tool, const TDrillCycle& cycle);
