#include "ui/palettes.h"

#include "shell/services/not_built.h"

constinit int ShadeOffset{};
constinit int PictureContrast{};
constinit int ShadeLegendX{};
constinit bool ShadeLegendShown{};
constinit int GlyphColorIndex{};

void ResetColorTable() { NotBuilt("ResetColorTable"); }
void SetStandardPalette() { NotBuilt("SetStandardPalette"); }
void ApplyBackgroundKind() { NotBuilt("ApplyBackgroundKind"); }
void SelectPalette(int) { NotBuilt("SelectPalette"); }
void ApplyPaletteSetting() { NotBuilt("ApplyPaletteSetting"); }
void SetPicturePalette() { NotBuilt("SetPicturePalette"); }
void SetGreyPalette(bool) { NotBuilt("SetGreyPalette"); }
float ShadeScale(int, int) { NotBuilt("ShadeScale"); return {}; }
TShadeTable BuildShadeTable(int, int, float) { NotBuilt("BuildShadeTable"); return {}; }
std::vector<TColor> PictureColorTable() { NotBuilt("PictureColorTable"); return {}; }
void DrawShadeRamp(int, int, int, int) { NotBuilt("DrawShadeRamp"); }
void DrawShadeLegend() { NotBuilt("DrawShadeLegend"); }
void EditColorTable(void (*)()) { NotBuilt("EditColorTable"); }
