// What a tool takes away along its path, as depths in a work grid: each cell keeps the deepest cut, and those that it doesn't
// reach stay as they are. Nothing here shows anything or listens for keys, so a thread of its own may cut.
#pragma once
#include "relief/tool_compensation.h"
#include "reliefobjects/kernels/band_sweep.h"

// From the axis outwards, as far as the tool cuts at that depth: 0 at the tip, below 0 beside it. No length: it has no shape.
TProfileTable BuildToolProfile(const TToolShape& tool, float deepest);
inline TBandSweep ToolSweep(const TProfileTable& toolProfile) { return {.profile = toolProfile, .subtract = true, .valley = false}; }

// The z of every record is its depth. Kinds 11, 13 and 27 lead somewhere without cutting. On sloped moves the tool is
// set down at every step.
TBandStrokes StrokesOfToolPath(std::span<const TVectorRecord> path, float step);
void CutToolAlongPath(TReliefGrid& grid, const TProfileTable& toolProfile, std::span<const TVectorRecord> path, float step);
