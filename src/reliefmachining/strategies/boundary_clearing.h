// Plane paths from the hatcher and the offset engine. Nothing comes back when they fail, and ErrorCode says why.
#pragma once
#include <optional>

#include "reliefmachining/strategies/plane_pattern.h"
#include "store/correction_parameters.h"

enum TContourParts {
    HatchedMeanders = 1, HatchedLines = 2, Crosswise = 4,              // crosswise: hatched a second time, across the first
    ContoursThemselves = 8, RingsAtBorder = 16, RingsThroughout = 32,
};
std::optional<TVectorArray> ContourHatchOrOffsetPaths(const TPlanePattern& pattern, int parts, const TVectorArray& contours,
                                                      const TCorrectionParams& correction);
std::optional<TVectorArray> BoxHatchPaths(const TPlanePattern& pattern, const TPatternBox& box, int parts);
