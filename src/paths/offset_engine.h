// Offsets of closed contours: the curves beside them at the distance of a cutter's radius, with everything
// removed that would come closer than that to any part of the drawing.
// PrepareOffsets works out how far each piece of contour can reach before another one is nearer. From that,
// offset_extraction.h takes the offsets at any distance up to the limit in next to no time.
#pragma once
#include <optional>

#include "paths/offset_cells.h"
#include "services/vector_records.h"

enum TOffsetSide { OffsetLeft = 0, OffsetRight = 1 };     // of the direction in which a contour runs

struct TOffsetSettings {                      // named: callers know these values in many orders
    int side = OffsetLeft;
    float limit = 0;                          // the largest distance that will be asked for
    float roundingAngle = 0.4363323f;         // radians; an outer corner that turns less stays sharp, others get facets of about this turn
    float cornerLimit = 3.1415927f;           // radians; limit lines run into inner corners that turn more
    bool closes = false;                      // an open contour is closed by a straight line, not refused
    int preparation = 5;                      // of the correction settings: 1 to 4 thin large drawings more, but never by over 0.002
};

struct TPreparedOffsets {                     // up to 1 GB: move it, don't copy it
    TOffsetSettings settings;
    TOffsetCells cells;
};
// Nothing with ErrorCode: 1 stopped by the user, 2 too many points, 8 contours that cross in opposite directions, 13 a contour that
// isn't closed, 100 no data. The contours have to be oriented (orientation.h, welding.h); those that overlap count as their union.
std::optional<TPreparedOffsets> PrepareOffsets(const TVectorArray& contours, const TOffsetSettings& settings);

// Between records and the geometry under it, where offsets always lie on the left: the right side is turned upside down.
bool TakeContours(const TVectorArray& records, const TOffsetSettings& settings, std::vector<TPolygon>& contours);
TVectorArray RecordsOfCurves(std::span<const TPolygon> curves, int side);
bool FindCells(std::span<const TPolygon> contours, float limit, float roundingAngle, TOffsetCells& cells);      // with progress, Esc and error codes

float OffsetTolerance(const TExtentsRecord& drawing, float distance);      // the limit to take for a distance
float OffsetToleranceOfDistance(float distance);
