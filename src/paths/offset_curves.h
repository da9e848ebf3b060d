// Curves drawn through the cells of offset_cells.h, in memory. They run on the left of their contours, in the
// same direction.
#pragma once
#include "paths/offset_cells.h"

struct TOffsetCurves {
    std::vector<TPolygon> closed;
    int open = 0;                             // lines that don't close: the contours overlap or run the wrong way
};
TOffsetCurves OffsetCurves(const TOffsetCells& cells, double distance);

// What a cutter of the smaller radius still reaches after one of the larger: the corners.
TOffsetCurves RestCurves(const TOffsetCells& cells, double larger, double smaller);

struct TLimitPoint {
    TPlanePoint at;
    double level = 1;                         // how much of the distance there is room for
};
// A closed line along a contour: the offset where there is room, else the middle between what is nearest.
// It runs into inner corners that turn by more than the corner limit.
std::vector<TLimitPoint> LimitLine(const TOffsetCells& cells, size_t contour, double distance, double cornerLimit);
std::vector<std::vector<TLimitPoint>> LimitLines(const TOffsetCells& cells, double distance, double cornerLimit);        // of each contour
bool HasOffset(const TOffsetCells& cells, size_t contour, double distance);      // or a part of one
