// Plane paths from the hatcher and the offset engine. Nothing comes back when they fail, and ErrorCode says why.
//   B Y    the box hatched as meanders, Y crosswise       b x   the same as single lines
#pragma once
#include <optional>

#include "paths/path_sorting.h"
#include "reliefmachining/strategies/plane_pattern.h"
#include "store/correction_parameters.h"

std::optional<TVectorArray> BoxHatchPaths(const TPlanePattern& pattern, const TPatternBox& box);

enum TContourParts { HatchedMeanders = 1, HatchedLines = 2, ContoursThemselves = 4, RingsAtBorder = 8, RingsThroughout = 16 };
std::optional<TVectorArray> ContourHatchOrOffsetPaths(const TPlanePattern& pattern, int parts, const TVectorArray& contours,
                                                      const TCorrectionParams& correction);

// The steps of these, for whoever clears other areas.
// Until nothing is left. With the middles there are also lines where two rings lie up to two steps apart.
std::optional<TVectorArray> OffsetRingsInside(const TVectorArray& contours, float step, bool withMiddles, const TCorrectionParams& correction);
std::optional<TVectorArray> SortedPaths(const TVectorArray& paths, const TVectorArray& contours, const TPathSorting& how);
