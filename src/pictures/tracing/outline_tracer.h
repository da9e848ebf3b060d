// A bit raster as contours. Outlines are closed, run clockwise around ink and counter-clockwise around holes, and begin at
// their top. Pixels that touch at a corner belong together; specks and the raster's outermost pixels don't count.
// After Esc there are none, and ErrorCode is ErrorAborted.
#pragma once
#include "pictures/bit_raster.h"
#include "pictures/tracing/outline_smoothing.h"
#include "pictures/tracing/point_stages.h"

using TTraceEcho = void (*)(std::span<const TVectorRecord> contour);      // is given each one as soon as it is found

// The middle of a pixel lies at x = column * scaleX + offsetX, y = (height - row) * scaleY + offsetY.
struct TRasterPlace {
    float scaleX = 1, scaleY = 1, offsetX = 0.5f, offsetY = -0.5f;
    TTraceEcho echo = nullptr;
    static TRasterPlace AtOrigin(float pixelSize, TTraceEcho echo = nullptr) { return {pixelSize, pixelSize, pixelSize / 2, -pixelSize / 2, echo}; }
};

// Along the edges of the pixels, with fewer points.
TVectorArray TraceScanOutlines(const TBitRaster& raster, const TRasterPlace& place, const TPointReduction& reduction = {});
// Through the middles of the pixels, and each of them once: a stroke of one pixel gives one line.
TVectorArray TraceScanLines(const TBitRaster& raster, const TRasterPlace& place, const TPointReduction& reduction = {});

struct TApproximation {
    TOutlineSmoothing smoothing = {};
    float offset = 0.5f;                      // outwards from the middles of the pixels, in pixels of scaleX; at most 2
    int leastPoints = 6;                      // shorter outlines are specks
};
// Smooth curves with a point for every pixel.
TVectorArray TraceScanApproximated(const TBitRaster& raster, const TRasterPlace& place, const TApproximation& how = {});
