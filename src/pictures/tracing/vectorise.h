// The scanned picture becomes vectors of the current layer: the outlines of its shapes, or lines along its thin strokes.
#pragma once
#include "pictures/scan_raster.h"

enum TVectoriseMode { VectoriseOutlines, VectoriseLines };

// In millimetres. Shown: the contours appear in the view as they are traced. After Esc ErrorCode is ErrorAborted.
TVectorArray VectoriseScan(const TBitRaster& raster, const TScanSettings& settings, TVectoriseMode mode, bool shown = false);
bool VectoriseMenu(TVectoriseMode mode);      // 8002, 8003; false: the layer is as it was
