// The inside of contours, island by island: a pattern over each outer contour, of which only the pieces inside are kept.
//   G rows     Q rectangle spiral     q round spiral     U u spiral in the shape of the contour
#pragma once
#include <optional>

#include "reliefmachining/strategies/plane_pattern.h"

std::optional<TVectorArray> IslandClearingPaths(const TPlanePattern& pattern, const TVectorArray& contours);     // nothing: see ErrorCode
