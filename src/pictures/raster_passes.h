// Passes over a whole bit raster that clean it up for tracing. The first four leave its first and last row without ink.
#pragma once
#include "pictures/bit_raster.h"

TBitRaster ErodeScanRaster(const TBitRaster& raster);     // a pixel less on every side
TBitRaster DilateScanRaster(const TBitRaster& raster);    // a pixel more
TBitRaster MarkScanEdgePixels(const TBitRaster& raster);  // only ink that touches the background with a side
// A pixel less on every side, but no line breaks: those of one pixel only get shorter. Repeated, it leaves the skeleton.
TBitRaster ThinScanRasterPass(const TBitRaster& raster);

TBitRaster ScanSmoothPass(TBitRaster raster);             // takes pixels off corners and fills those in notches
TBitRaster DoubleScanRaster(const TBitRaster& raster);
TBitRaster CropScanRaster(const TBitRaster& raster, TRect area);       // to whole bytes, and blank rows up to a multiple of 16
