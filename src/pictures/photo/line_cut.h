// A picture shown by waves or rings whose depth, and so their width, follows its tones.
#pragma once
#include "pictures/photo/photo_paths.h"

// In the plane, cut off at the picture's edges. Waves get coarser where they would have more points than that.
TVectorArray LineCutPaths(const TPhotoCutParams& params, const TReliefHeader& photo, size_t mostPoints = 16'000'000);
bool LineCutCommand();                        // 1798, on the current relief; true: there are new paths
