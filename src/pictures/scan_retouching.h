// The commands that change the scanned picture. Each needs one, changes its file at once and shows the result; there is no undo.
#pragma once
#include "pictures/bit_raster.h"

void ScanPixelPen();                          // 8210: the left button sets pixels, the right one clears them
void ScanRectangleCommand(TInkChange change); // 8211, 8212
void ScanPolygonMaskCommand(TInkChange change);           // 8218 to 8220
void ScanCrop();                              // 8213
void ScanInvertCommand();                     // 8214

void ScanPassCommand(TBitRaster (*pass)(const TBitRaster&));          // 8205 to 8207, 8215: after a question
void SkeletonizeScanCommand();                // 8221
void ScanSmoothingMenu();                     // 8217
