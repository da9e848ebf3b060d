// Areas cleared with parallel lines.
#pragma once
#include <string_view>

#include "paths/hatch_fill.h"

struct THatchClearing {
    std::string_view boundaryFile;            // contours to clear up to, outside; without any it is the rectangle
    bool inside = true;
    float spacing = 1;
    float angle = 0;                          // radians
    TExtentsRecord rectangle;
    int pen = -1;
    float clearance = 0.25f;                  // of the lines' ends from the contours, as a share of the spacing
    bool linked = true;                       // else single lines, all in one direction
};
// Lines inside or around the contours. Nothing comes back when it fails, and ErrorCode says why.
std::optional<TVectorArray> HatchContourArea(const TVectorArray& contours, const THatchClearing& hatch);

enum TBlockwiseFlags {
    HatchWithContours = 1,                    // each group's contours follow its lines
    HatchAlongLongerSide = 2,                 // with the first: as each group asks for
};
// As HatchLinesOf, but group after group, an outer contour with its islands, from the upper left on.
std::optional<TVectorArray> HatchBlockwise(const TVectorArray& contours, const THatchParams& params, int pen, int flags);
