// A free-form surface through rows of control points: the lowest row first, each from left to right, z the height.
#pragma once
#include <span>
#include <vector>

#include "relief/relief_grid.h"

constexpr int MostControlPoints = 50;         // in a row, and rows
constexpr int SplineSteps = 20;               // lines of a curve from one control point to the next

using TControlRows = std::vector<TVectorArray>;

// As an object keeps them: each row a start, then its points as KindLine. Rows are cut to the shortest one and to the limit.
// A net that was turned or mirrored is put back into its order.
TControlRows ControlRowsOf(std::span<const TVectorRecord> records);
TVectorArray RecordsOfControlRows(const TControlRows& rows);
TVectorArray ControlColumn(const TControlRows& rows, size_t column);

// With fewer than 2 x 2 points it is flat at the base height. False: stopped by the user.
bool RasteriseSurface(TReliefGrid& grid, const TVectorArray& contours, const TControlRows& rows, bool spline, float baseHeight);
