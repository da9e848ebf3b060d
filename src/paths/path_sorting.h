// The order in which short paths are cut: always on to the nearest, and without lifting where that is safe.
#pragma once
#include <span>
#include <vector>

#include "services/vector_records.h"

struct TContourIndexEntry {
    int first = 0, last = 0;                  // record numbers; the first is the contour's start
    float startX = 0, startY = 0, endX = 0, endY = 0;
    TExtents3D box;                           // flat
    float midY = 0;
    float tolerance = 0;                      // how far away the next path may start and still be joined
    uint8_t mark = 0;                         // 251 marked clockwise, 252 counter-clockwise
};
using TContourIndex = std::vector<TContourIndexEntry>;
TContourIndex BuildContourIndex(std::span<const TVectorRecord> records, float tolerance);     // IoErrorCode 1103: too few records

struct TPathSorting {
    float tolerance = 0;                      // ends nearer than 0.7 of it are joined
    int pen = -1;
    bool ignoreDistance = false;              // joins whatever crosses no contour
    bool fromFirst = true;                    // else it begins with the last path
};
// No joint crosses the contours.
TVectorArray SortedPaths(const TVectorArray& paths, std::span<const TVectorRecord> contours, const TPathSorting& how);
