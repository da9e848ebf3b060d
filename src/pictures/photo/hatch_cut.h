// A picture machined as a relief: a hatching or another pattern over it, at the depth of its tones.
#pragma once
#include "pictures/photo/photo_paths.h"

enum THatchMode {
    HatchMilled,                              // in passes, with a tool of the table
    HatchEngraved, HatchLasered,              // in one pass of depths from 0 to 1, with a tool of their own
};
std::optional<TVectorArray> HatchCutPaths(const TReliefGrid& photo, const TPhotoCutParams& params, const TToolRecord& tool, THatchMode mode);
bool HatchCutCommand(THatchMode mode);        // on the current relief; true: there are new paths

// Depths up to the lower threshold become 0, those from the upper one on 1. Stretches at 0 shrink to their ends.
TVectorArray ThresholdFilterPaths(const TVectorArray& draped, float lower, float upper);
