// The scanned picture in the work area, at whatever scale the view has: alone, or behind the drawing.
#pragma once
#include "pictures/scan_raster.h"

constexpr uint32_t ScanInkColor = 0x505050, ScanPaperColor = 0xFFFFFF;

void DrawScanPicture();
void FitScanToView();
void RedrawScanView();
