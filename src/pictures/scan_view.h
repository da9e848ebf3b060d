// The scanned picture in the work area, behind the drawing, or alone: then the view snaps to a whole factor, which is shown.
#pragma once
#include "pictures/scan_raster.h"

constexpr uint32_t ScanInkColor = 0x505050, ScanPaperColor = 0xFFFFFF;

void DrawScanPicture();
void FitScanToView();
void RedrawScanView();
