// What the work area shows besides the drawing: background, rulers, layer squares and the plate.
#pragma once
#include <cstdint>
#include <string>

#include "services/vector_records.h"
#include "ui/screen_regions.h"

extern TExtentsRecord PlateExtents;
enum TPlateDisplayFlags : uint8_t { PlateShowsMargins = 1, PlateShowsCentreLines = 2, PlateShowsOrigin = 4 };
extern uint8_t PlateDisplayFlags;
struct TPlateMargins { float left = 0, bottom = 0, right = 0, top = 0; };
extern TPlateMargins PlateMargins;         // above 0 percent of the plate, below 0 millimetres
extern bool PlateRasterOn;
enum TDisplayFlags : uint8_t {             // what shows with the drawing
    DisplayRelief = 2, DisplayScan = 4, DisplayPicture = 8, DisplaySearchMarks = 16, DisplayStartPoints = 32,
    DisplayFrameFile = 64,                 // "RAHMEN.TMP", the work frame
};
extern uint8_t DisplayFlags;

void ClearWorkArea();
void DrawWorkAreaFrame();                  // rulers and layer squares
void FillGradientV(int x1, int y1, int x2, int y2, TColor color, float topFactor, float bottomFactor);
void DrawTopBarGradient(bool wholeWidth);
void DrawShadedBar(int x1, int y, int x2);             // 17 rows
void DrawCaptionShadeGrey(int x1, int y, int x2);      // 22 rows
void DrawCaptionShadeBlue(int x1, int y, int x2);

void DrawPlate(bool fill);
void FillPlateRect();
void DrawPlateFrame(bool details);
TPlateMargins PlateMarginsOf();            // in millimetres
void DrawFrameFile();

struct TRulerStep { double step = 1; int decimals = 0; };
TRulerStep RulerStep(float scale);
std::string FormatRulerNumber(double value, int decimals);
