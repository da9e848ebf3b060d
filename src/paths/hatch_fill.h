// Parallel lines inside contours, or in a box around them.
#pragma once
#include <optional>

#include "services/vector_records.h"

#pragma pack(push, 1)
struct THatchParams {
    float XMin = 0, XMax = 0, YMax = 0, YMin = 0;      // the box, unless it is that of the contours
    float Spacing = 1;
    float Clearance = 0;                      // that the lines keep from the contours
    float Angle = 0;                          // radians, counter-clockwise
    uint8_t BoxFromContours = 1;              // 1 hatches the inside of the contours, 0 the box without it
    uint8_t LinkPaths = 0;                    // one zigzag instead of single lines
    uint8_t BlockWise = 0;                    // for the hatch clearing command
    uint8_t LineMode = 0;                     // single lines: 1 all in one direction
};
#pragma pack(pop)
static_assert(sizeof(THatchParams) == 32);

// With a pen the lines are drawn in that colour, without one only single lines are, in the present colour.
// Nothing comes back when the user stops it or it fails, and ErrorCode says why.
std::optional<TVectorArray> HatchLinesOf(const TVectorArray& contours, THatchParams params, int pen = -1);
