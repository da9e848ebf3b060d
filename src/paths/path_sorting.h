// The order in which short paths are cut: always on to the nearest, and without lifting where that is safe.
#pragma once
#include <span>

#include "services/vector_records.h"

struct TPathSorting {
    float tolerance = 0;                      // ends nearer than 0.7 of it are joined
    int pen = -1;
    bool ignoreDistance = false;              // joins whatever crosses no contour
    bool fromFirst = true;                    // else it begins with the last path
};
// No joint crosses the contours.
TVectorArray SortedPaths(const TVectorArray& paths, std::span<const TVectorRecord> contours, const TPathSorting& how);
