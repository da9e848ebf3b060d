// A bit raster over a box of the drawing. Lines are drawn into it, so that others can look at the pixels they cover.
#pragma once
#include <optional>

#include "pictures/bit_raster.h"
#include "services/vector_records.h"

struct TMonoBitmap {
    TExtentsRecord box;
    float cellWidth = 1, cellHeight = 1;      // millimetres
    TBitRaster pixels;                        // a little larger than the box, whose lower edge is the last row but one
};

enum TOversize { OversizeRefused, OversizeCoarser };      // beyond 16 megabytes
// Nothing: the box or a cell has no size, or it was refused.
std::optional<TMonoBitmap> CreateMonoBitmap(const TExtentsRecord& box, float cellWidth, float cellHeight, TOversize oversize = OversizeCoarser);

Point MonoPixelOf(const TMonoBitmap& bitmap, float x, float y);
// Lines reach so far to either side, with round ends; less than half a cell makes them two pixels wide, and 0 one.
void DrawVectorsMono(TMonoBitmap& bitmap, std::span<const TVectorRecord> records, float halfWidth = 0);
