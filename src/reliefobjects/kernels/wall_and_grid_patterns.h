// Regular patterns of lines that cover a box at any angle: the joints of a brick wall, the strands of a woven grid.
// They reach beyond the box; whoever sweeps a profile along them cuts the result to its contours. Angles are degrees.
#pragma once
#include <optional>

#include "services/vector_records.h"

constexpr float LeastPatternSpacing = 0.1f;   // smaller ones count as this

struct TBrickWall {
    float brickLength = 5, rowHeight = 2;
    float angle = 0;
};
struct TWovenGrid {
    float spacing = 5;
    float angle = 0;
    float weaveHeight = 2;                    // of the upper strand at a crossing; the lower one lies at 0
    float crossingWidth = 2;                  // so far both stay level
    int rounded = 0;                          // 1: curves in place of the kinks
};

// None: the pattern is too fine for a box of that size.
std::optional<TVectorArray> BrickWallPattern(const TExtentsRecord& box, const TBrickWall& wall);
std::optional<TVectorArray> WovenGridPattern(const TExtentsRecord& box, const TWovenGrid& grid);
