// Beside the arc fitter: corners rounded before it, and its arcs as full circles or Bezier curves after it.
#pragma once
#include <string_view>

#include "services/vector_records.h"

constexpr int RoundWithThreePoints = -1, RoundAutomatically = 0;               // or 2 to 8: so many lines a corner
struct TCornerRounding {
    int mode = RoundAutomatically;
    float distance = 0.1f;                    // from the corner to where its curve begins; at most half of the line
    bool firstCornerToo = false;              // of a flat contour; its start is never rounded
};
TVectorArray RoundedCorners(const TVectorArray& records, const TCornerRounding& how);

// These two take records of KindArc, which begin at the point before them.
// Two or three arcs that make a circle become one of a full turn, counter-clockwise.
TVectorArray MergeArcsIntoFullCircles(const TVectorArray& records, float tolerance);

TVectorArray ConvertArcsToBeziers(const TVectorArray& records);                // of at most 35 degrees each
