// The direction in which contours run. Outer boundaries go counter-clockwise and holes clockwise; offsets and
// the way a cutter goes round depend on it. A contour keeps the z of its start, which may be its number.
#pragma once
#include <span>
#include <string_view>

#include "services/vector_records.h"

constexpr float MarkCounterClockwise = -4, MarkClockwise = -5;     // z of a contour's start

struct TOrientation {
    bool marks = false;                       // leaves the two marks above in the starts
    bool show = false;                        // draws each contour in the colour of its direction
    bool strict = false;                      // a contour that touches the one around it from inside doesn't count as within it
};
// Contours of fewer than three points are left out.
TVectorArray OrientedContours(const TVectorArray& records, const TOrientation& how = {});

TVectorArray ReversedContours(const TVectorArray& records);       // each for itself; only contours are left
bool ReverseContours(std::string_view file, int pen = -1);        // the same in a file
