// The scanned picture: one bit raster in the work file Scan0.TMP, rows without a header, and its settings in parameter block 8.
// It lies with its lower left corner on the drawing's origin.
#pragma once
#include "pictures/bit_raster.h"
#include "services/vector_records.h"

constexpr int LongestScanSide = 65528;        // pixels
constexpr int LeastScanResolution = 50, HighestScanResolution = 9600;

#pragma pack(push, 1)
struct TScanSettings {
    int32_t ScanWidth = 1, ScanHeight = 1;    // pixels
    int32_t ScanResolution = 300;             // dots an inch
    uint8_t ScanDetailLevel = 1;              // 0 to 4: the quarters of a pixel by which a contour may stray
    uint8_t VectoriseKind = 0;                // 0 smoothed, 1 to 4 straightened
    char VectoriseArcFit = 'N';
    int32_t SmoothingLevel = 100;
    int32_t FactorChoice = 6, CornerChoice = 6, ToleranceChoice = 6;      // 1 to 10
};
#pragma pack(pop)
static_assert(sizeof(TScanSettings) == 31);

TScanSettings LoadScanSettings();             // within their limits, and with the size that the file has
void SaveScanSettings(const TScanSettings& settings);
void PrepareScanRaster();                     // at start-up: the settings are those of the file, or there is no file

bool ScanRasterPresent();
TBitRaster ReadScanRaster();                  // without pixels when there is none
bool StoreScanRaster(const TBitRaster& raster);           // false: the old one stays

float ScanPixelSize(const TScanSettings& settings);       // millimetres
TExtentsRecord ScanWorldBox();                // empty without a picture
TPixel WorldToScanPixel(const TScanSettings& settings, float x, float y);      // the nearest corner of a pixel, within the picture
TVectorRecord ScanPixelToWorld(const TScanSettings& settings, TPixel corner);
