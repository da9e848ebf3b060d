// Paths whose places are named by the distance from their start, measured in x and y.
#pragma once
#include <span>
#include <vector>

#include "services/vector_records.h"

struct TMeasuredPath {
    TVectorArray points;                      // two at least, and no two neighbours in one place
    std::vector<double> positions;            // of each of them

    double length() const { return positions.back(); }
    TVectorRecord pointAt(double position) const;          // held between its ends; without a height
};
std::vector<TMeasuredPath> MeasurePaths(std::span<const TVectorRecord> contours);      // those that have a length
