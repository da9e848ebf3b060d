// The colours of the palette: 32 fixed ones and above them the ramp that reliefs and pictures are shaded with.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "ui/screen_regions.h"

#pragma pack(push, 1)
struct TShadeCurve {                       // levels are stored minus 127, but the start
    float RedLevel = 0, GreenLevel = 0, BlueLevel = 0, StartLevel = 0, BrightnessLevel = 0;
    uint8_t reserved[4] = {};
    uint8_t Invert = 0;                    // from bright to dark
};
#pragma pack(pop)
static_assert(sizeof(TShadeCurve) == 25);
struct TShadeCurveTable : std::array<TShadeCurve, 14> {};
static_assert(sizeof(TShadeCurveTable) == 350);

extern int ShadeOffset;                    // added to every entry of a shade table
extern int PictureContrast;                // tenths, below 0 inverted
extern int ShadeLegendX;                   // in the menu bar, 0 none
extern bool ShadeLegendShown;
extern int GlyphColorIndex;                // glyphs in the font editor

void ResetColorTable();
void TakePaperColors();                    // the same for a white ground, until the next reset
void SetStandardPalette();
void ApplyBackgroundKind();
enum TPaletteKind : int {                  // as settings keep it; 1008 and 1010 to 1022 are the curves that the user can shape
    MagentaToWhitePalette = 1001, BlueToWhitePalette = 1002, MagentaReversedPalette = 1003, BlueReversedPalette = 1004,
    PicturePaletteKind = 1005,             // the greys of SetPicturePalette
    GreyPalette = 1006, GreyReversedPalette = 1007, BlueishPalette = 1009, GreenPalette = 1023,
};
void SelectPalette(int kind);
void ApplyPaletteSetting();
void SetPicturePalette();

float ShadeScale(int high, int low);
using TShadeTable = std::vector<uint8_t>;  // 65536 entries, one a raw height
TShadeTable BuildShadeTable(int high, int low, float factor = 1);
std::vector<TColor> PictureColorTable();   // 256 colours for 8-bit picture files, by the palette kind of the settings

using TColorOfHeight = TColor (*)(float part);            // 0 the lowest, 1 the highest; none: the whole ramp
void DrawShadeRamp(int x, int y, int height, int width, TColorOfHeight colorOf = nullptr);
void DrawShadeLegend(TColorOfHeight colorOf = nullptr);
void EraseShadeLegend();                   // before another menu bar gives it another place
void EditColorTable(void (*redraw)());
