// Drawing on the window the short way: choose a colour and a mode, then draw at pixels of the window.
// Corners belong to the shape. What must go away again is drawn twice with exclusive or (XorMode).
// Colour indexes: 0 to 255 the palette, from 256 on those of TColorIndex.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/canvas.h"
#include "platform/font.h"
#include "ui/screen_regions.h"

enum TColorIndex : int {
    ColorLightGrey = 260, ColorWhite = 261, ColorGrey = 272, ColorBlack = 274,
    ColorGreyPanel = 509, ColorHighlight = 510, ColorMarker = 511, ColorBlue = 512,
};
constexpr int XorMode = 7, CopyMode = 13;  // raster operations of SetDrawMode, numbered as Rop
constexpr int ColorRed = 12, ColorSelected = ColorRed;
constexpr int XorColor = 12;               // with XorMode: the colour that shows best on this background

extern int CurrentColorIndex;              // of the last SetPenColor
extern int XorColorIndex;
extern int PolygonColorIndex;              // marked polygons and the plate
extern int PaletteSize;                    // highest palette index

// --- where it goes ---
TCanvas& DrawingTarget();                   // the window, unless a TDrawOn is alive
struct TDrawingStyle {                      // what the functions below choose
    TColor pen = 0, text = 0, brush = RgbColor(255, 255, 255);
    TRop operation = TRop::Copy;
    TBrushHatch hatch = TBrushHatch::Solid;
    uint16_t pattern = 0xFFFF;
    int width = 1;
    int horizontal = 0, vertical = 2;          // of texts: left and top
    int angle = 0;
    int colorIndex = 0;
};
class TDrawOn {                            // sends all drawing to another canvas for its lifetime; afterwards the style is as before
public:
    explicit TDrawOn(TCanvas& canvas);
    ~TDrawOn();
    TDrawOn(const TDrawOn&) = delete;
private:
    TCanvas* redirected;
    TDrawingStyle style;
    TPixel position;
};
struct TViewport { TRect clip; TPixel origin; };
void SetViewport(int x1, int y1, int x2, int y2);      // clips to x1..x2-1, y1..y2-1 of the window; x1, y1 becomes point 0, 0
void ResetViewport();                                  // all of the target
TViewport CurrentViewport();                           // to put it back with SetViewport, whatever it was
void SetViewport(const TViewport& viewport);
void SetWorkAreaViewport();
void IntersectClip(int x1, int y1, int x2, int y2);    // points as for the drawing functions

// --- colours and styles ---
TColor ColorOfIndex(int index);
void SetPenColor(int index);               // text too
void SetPenRGB(TColor color);
void SetPenTextRGB(TColor color);
void SetPenWidthRGB(int width, TColor color);
void SetROP(int operation);
void SetCopyMode();
void SetDrawMode(int operation, int index);
void SetFillStyle(int pattern, int index); // 1 solid, 3 diagonals, 8 crossed diagonals
void SetFillRGB(TColor color);
constexpr int DottedLine = 0x3333, DashedLine = 0x7070, DashDotLine = 0xF18F, SolidLine = 0xFFFF;
void SetLineStyle(int style, int pattern, int width);  // style 0 solid, 1 dotted, 4 one of the patterns
void SetTextJustify(int horizontal, int vertical);     // 0 left, 1 centre, 2 right; 0 bottom, 1 baseline, 2 top
void SetTextAngle(int tenthsOfDegree);
TColor LightenRGB(TColor color, int delta);
TColor MixRGB(TColor from, TColor to, double t);       // from at 0, to at 1
constexpr TColor SwapRedBlue(TColor color) { return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF); }

// --- lines and shapes ---
void ScreenMoveTo(int x, int y);
void ScreenLineTo(int x, int y);           // end pixel left out
void DrawLine(int x1, int y1, int x2, int y2);
void DrawRectOutline(int x1, int y1, int x2, int y2);
void DrawRect(int x1, int y1, int x2, int y2);
void FillRectRGB(int x1, int y1, int x2, int y2, TColor color);
void DrawEllipse(int x1, int y1, int x2, int y2);
void DrawEllipseOutline(int x1, int y1, int x2, int y2);   // shapes stay hollow until the next fill style
void ScreenPolygon(std::span<const TPixel> points);
void ScreenPolyline(std::span<const TPixel> points);
void SetPixelIndex(int x, int y, int index);
void PutGreyPixel(int x, int y, int level);
void PutPixelRGB(int x, int y, TColor color);
int PixelColorIndex(int x, int y);         // the nearest palette entry

// --- texts, in the program's own set ---
void DrawChar(int x, int y, char character);
void DrawTextXY(int x, int y, std::string_view text);              // fixed pitch, cells of 8 x 16
void DrawTextDialogFont(int x, int y, std::string_view text);
void DrawTextSized(int x, int y, std::string_view text, int width, int height);
void DrawTextUpwards(int x, int y, std::string_view text, int width, int height);   // begins at the bottom
void DrawTextDialogNarrow(int x, int y, std::string_view text);
void DrawTextButtonFont(int x, int y, std::string_view text);
void DrawTextHighlighted(int x, int y, std::string_view text);     // on the colour of the bars
int TextWidth(std::string_view text);
int TextWidthDialogFont(std::string_view text);
int TextWidthSized(std::string_view text, int width, int height);
int TextWidthNarrow(std::string_view text);

// --- pieces of the screen and pictures ---
TCanvas SaveScreenRect(int x1, int y1, int x2, int y2);
void DrawBitmapAt(int x, int y, const TCanvas& bitmap);
// Rows of width pixels from the top. A grey value v shows palette entry v - 10 (see ShadeOffset).
void DrawGreyImage(int x, int y, int width, std::span<const uint8_t> pixels);
void DrawRGBImage(int x, int y, int width, std::span<const TColor> pixels);
void DimScreen(int alpha);                 // behind a dialog; every call wants its UndimScreen
void UndimScreen();
void ForgetDimmedScreen();                 // after a repaint: there is nothing to put back

// --- palette ---
struct TPaletteColor { uint8_t red = 0, green = 0, blue = 0; };
void SetPaletteColors(std::span<const TPaletteColor> colors, int first);
TPaletteColor GetPaletteRGB(int index);
