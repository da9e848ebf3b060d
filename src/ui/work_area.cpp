#include "ui/work_area.h"

#include "shell/services/not_built.h"

constinit TExtentsRecord PlateExtents{};
constinit uint8_t PlateDisplayFlags{};
constinit TPlateMargins PlateMargins{};
constinit bool PlateRasterOn{};
constinit uint8_t DisplayFlags{};

void ClearWorkArea() { NotBuilt("ClearWorkArea"); }
void DrawWorkAreaFrame() { NotBuilt("DrawWorkAreaFrame"); }
void FillGradientV(int, int, int, int, TColor, float, float) { NotBuilt("FillGradientV"); }
void DrawTopBarGradient(bool) { NotBuilt("DrawTopBarGradient"); }
void DrawShadedBar(int, int, int) { NotBuilt("DrawShadedBar"); }
void DrawCaptionShadeGrey(int, int, int) { NotBuilt("DrawCaptionShadeGrey"); }
void DrawCaptionShadeBlue(int, int, int) { NotBuilt("DrawCaptionShadeBlue"); }
void DrawPlate(bool) { NotBuilt("DrawPlate"); }
void FillPlateRect() { NotBuilt("FillPlateRect"); }
void DrawPlateFrame(bool) { NotBuilt("DrawPlateFrame"); }
TPlateMargins PlateMarginsOf() { NotBuilt("PlateMarginsOf"); return {}; }
void DrawFrameFile() { NotBuilt("DrawFrameFile"); }
TRulerStep RulerStep(float) { NotBuilt("RulerStep"); return {}; }
std::string FormatRulerNumber(double, int) { NotBuilt("FormatRulerNumber"); return {}; }
