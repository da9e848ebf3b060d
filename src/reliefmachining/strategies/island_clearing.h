// The inside of contours, island by island: a pattern over each outer contour, of which only the pieces inside are kept.
// Nothing comes back when that fails, and ErrorCode says why.
#pragma once
#include <optional>

#include "reliefmachining/strategies/plane_pattern.h"

struct TIsland {
    TVectorArray outer;
    TVectorArray contours;                    // that and its holes
};
std::optional<TVectorArray> RowsOfIsland(const TPlanePattern& pattern, const TIsland& island);
std::optional<TVectorArray> RectangleSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island);
std::optional<TVectorArray> RoundSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island);
std::optional<TVectorArray> ContourSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island);        // in the shape of its contour
std::optional<TVectorArray> EndSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island);            // the same around its left or lower end

std::optional<TVectorArray> IslandClearingPaths(const TPlanePattern& pattern, const TVectorArray& contours,
                                                std::optional<TVectorArray> (*pathsOf)(const TPlanePattern& pattern, const TIsland& island));
