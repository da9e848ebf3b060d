// Pictures from outside into the scanned picture, and back. What can't be read is told, and leaves the old picture alone.
#pragma once
#include <string_view>

#include "pictures/bit_raster.h"

bool LoadScanPicture(std::string_view file);  // black and white ones; the resolution stays the user's
bool ClipboardBitmapToScan();                 // what is black becomes ink
bool SaveScanAsPcx(std::string_view file, const TBitRaster& raster);

bool LoadScanPictureCommand();                // 8201; true: there is a new picture
void SaveScanAsPcxCommand();                  // 8203
