// What becomes of the pixels along a boundary before they are a contour: moved onto the edge of the ink, and made fewer.
// Lengths are pixels, y runs upwards. An outline ends on its first point.
#pragma once
#include <vector>

#include "services/vector_records.h"

struct TTracedPoint {
    double x = 0, y = 0;
};
using TTracedLine = std::vector<TTracedPoint>;

constexpr double HalfPixel = 0.5;
TTracedLine OffsetOutline(const TTracedLine& outline, double toTheLeft);

// Points go for as long as they lie near one chord. The rule says which stay when the next one no longer does.
enum TReductionRule {
    KeepMiddleAndEnd,
    KeepFirstStray,
    KeepBothEnds,                             // and of straight runs only their ends count
};
struct TPointReduction {
    double tolerance = 0.5;
    TReductionRule rule = KeepFirstStray;
};
TTracedLine ReducedPoints(const TTracedLine& line, const TPointReduction& how);     // both ends stay
