#include "ui/drawing.h"

#include <array>
#include <cmath>
#include <limits>

#include "platform/window.h"

constinit int CurrentColorIndex = 0;
constinit int XorColorIndex = 257;
constinit int PolygonColorIndex = ColorMarker;
constinit int PaletteSize = 245;

namespace {

constexpr int LiftOfText = 3;                  // texts are placed by a point this far below their upper edge
constexpr TColor DimColor = RgbColor(80, 90, 100);
constexpr int PictureShift = 10;               // a grey picture's value v shows palette entry v - 10

constinit TDrawingStyle State;
constinit TCanvas* Redirected = nullptr;
constinit std::array<TPaletteColor, 256> Palette{};

constinit int DimLevels = 0;
TCanvas Undimmed;

uint32_t PixelOf(TColor color) { return SwapRedBlue(color); }      // a canvas has red on top

void ApplyPen() { DrawingTarget().SetPen(PixelOf(State.pen), State.operation, State.pattern, State.width); }
void ApplyBrush() { DrawingTarget().SetBrush(PixelOf(State.brush), State.hatch); }

const TFont& DialogFont() { return FontOf(TFontFace::Sans, 14, 6); }
const TFont& NarrowFont() { return FontOf(TFontFace::Sans, 14, 5); }
const TFont& MainFont() { return FontOf(TFontFace::Mono, 16, 8, State.angle); }

void DrawTextIn(const TFont& font, int x, int y, std::string_view text)
{
    const int width = State.horizontal == 0 ? 0 : font.TextWidth(text);
    x -= State.horizontal == 1 ? width / 2 : width;
    if (State.vertical == 0) y -= font.height;
    if (State.vertical == 1) y -= int(font.baseY);
    DrawingTarget().Text(font, x, y - LiftOfText, text, PixelOf(State.text));
}

}  // namespace

// --- where it goes -------------------------------------------------------------------------------

TCanvas& DrawingTarget() { return Redirected ? *Redirected : ScreenCanvas(); }

TDrawOn::TDrawOn(TCanvas& canvas) : redirected(Redirected), style(State), position(DrawingTarget().Position())
{
    style.colorIndex = CurrentColorIndex;
    Redirected = &canvas;
    ApplyPen();
    ApplyBrush();
}

TDrawOn::~TDrawOn()
{
    Redirected = redirected;
    State = style;
    CurrentColorIndex = style.colorIndex;
    ApplyPen();
    ApplyBrush();
    DrawingTarget().MoveTo(position.x, position.y);
}

void SetViewport(int x1, int y1, int x2, int y2) { SetViewport({{x1, y1, x2, y2}, {x1, y1}}); }
void ResetViewport() { SetViewport(0, 0, DrawingTarget().Width(), DrawingTarget().Height()); }
void SetWorkAreaViewport() { SetViewport(WorkLeft, WorkTop, WorkRight, WorkBottom); }
TViewport CurrentViewport() { return {DrawingTarget().Clip(), DrawingTarget().Origin()}; }

void SetViewport(const TViewport& viewport)
{
    DrawingTarget().SetClip(viewport.clip);
    DrawingTarget().SetOrigin(viewport.origin.x, viewport.origin.y);
}

void IntersectClip(int x1, int y1, int x2, int y2)
{
    const auto [clip, origin] = CurrentViewport();
    DrawingTarget().SetClip(Intersection(clip, {x1 + origin.x, y1 + origin.y, x2 + origin.x, y2 + origin.y}));
}

// --- colours and styles --------------------------------------------------------------------------

TColor ColorOfIndex(int index)
{
    if (index >= 0 && index < 256) return RgbColor(Palette[index].red, Palette[index].green, Palette[index].blue);
    switch (index) {
    case ColorLightGrey: return RgbColor(208, 208, 208);
    case ColorGrey: return RgbColor(127, 127, 127);
    case ColorGreyPanel: return ColorScheme.GreyPanel;
    case ColorHighlight: return ColorScheme.Highlight;
    case ColorMarker: return ColorScheme.Marker;
    case ColorBlue: return RgbColor(24, 160, 238);
    case 257: return RgbColor(58, 110, 165);           // the desktop
    case 262: case ColorBlack: return 0;               // frames and texts
    default: return RgbColor(255, 255, 255);
    }
}

void SetPenColor(int index)
{
    CurrentColorIndex = index;
    SetPenTextRGB(ColorOfIndex(index));
}

void SetPenRGB(TColor color)
{
    State.pen = color;
    ApplyPen();
}

void SetPenTextRGB(TColor color)
{
    State.text = color;
    SetPenRGB(color);
}

void SetPenWidthRGB(int width, TColor color)
{
    State.width = width;
    State.pattern = 0xFFFF;
    SetPenRGB(color);
}

void SetROP(int operation)
{
    State.operation = operation >= 1 && operation <= 16 ? TRop(operation) : TRop::Copy;
    ApplyPen();
}

void SetCopyMode() { SetROP(CopyMode); }

void SetDrawMode(int operation, int index)
{
    SetPenColor(operation == XorMode && index == XorColor ? XorColorIndex : index);
    SetROP(operation);
}

void SetFillStyle(int pattern, int index)
{
    SetPenColor(index);
    SetCopyMode();
    State.brush = ColorOfIndex(index);
    State.hatch = pattern == 3 ? TBrushHatch::BackwardDiagonal : pattern == 8 ? TBrushHatch::DiagonalCross : TBrushHatch::Solid;
    ApplyBrush();
}

void SetFillRGB(TColor color)
{
    SetPenTextRGB(color);
    SetCopyMode();
    State.brush = color;
    State.hatch = TBrushHatch::Solid;
    ApplyBrush();
}

void SetLineStyle(int style, int pattern, int width)
{
    constexpr struct { int pattern; uint16_t dots; } drawn[] = {       // gaps one sees at a glance, on a slanted line too
        {DottedLine, 0xCCCC}, {0x7777, 0xCCCC}, {DashedLine, 0xFF00}, {DashDotLine, 0xFF18},
    };
    State.pattern = style == 0 ? 0xFFFF : uint16_t(style == 1 ? DottedLine : pattern);
    for (const auto& known : drawn)
        if (State.pattern == known.pattern) { State.pattern = known.dots; break; }
    State.width = width;
    SetPenRGB(ColorOfIndex(CurrentColorIndex));
}

void SetTextJustify(int horizontal, int vertical)
{
    State.horizontal = horizontal;
    State.vertical = vertical;
}

void SetTextAngle(int tenthsOfDegree) { State.angle = tenthsOfDegree; }

TColor LightenRGB(TColor color, int delta)
{
    const auto lighter = [delta](int channel) { return std::clamp(channel + delta, 0, 255); };
    return RgbColor(lighter(RedOf(color)), lighter(GreenOf(color)), lighter(BlueOf(color)));
}

TColor MixRGB(TColor from, TColor to, double t)
{
    const auto channel = [t](int a, int b) { return int(std::lround(a + (b - a) * t)); };
    return RgbColor(channel(RedOf(from), RedOf(to)), channel(GreenOf(from), GreenOf(to)), channel(BlueOf(from), BlueOf(to)));
}

// --- lines and shapes ----------------------------------------------------------------------------

void ScreenMoveTo(int x, int y) { DrawingTarget().MoveTo(x, y); }
void ScreenLineTo(int x, int y) { DrawingTarget().LineTo(x, y); }
void DrawLine(int x1, int y1, int x2, int y2) { DrawingTarget().Line(x1, y1, x2, y2); }

void DrawRectOutline(int x1, int y1, int x2, int y2)
{
    TCanvas& canvas = DrawingTarget();
    const TPixel before = canvas.Position();
    const TPixel corners[] = {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}, {x1, y1}};
    canvas.Polyline(corners);
    canvas.MoveTo(before.x, before.y);
}

void DrawRect(int x1, int y1, int x2, int y2)
{
    TCanvas& canvas = DrawingTarget();
    const TPixel before = canvas.Position();
    canvas.Rectangle({std::min(x1, x2), std::min(y1, y2), std::max(x1, x2) + 1, std::max(y1, y2) + 1});
    canvas.MoveTo(before.x, before.y);
}

void FillRectRGB(int x1, int y1, int x2, int y2, TColor color)
{
    SetPenRGB(color);
    SetCopyMode();
    State.brush = color;
    State.hatch = TBrushHatch::Solid;
    ApplyBrush();
    DrawRect(x1, y1, x2, y2);
}

void DrawEllipse(int x1, int y1, int x2, int y2)
{
    DrawingTarget().Ellipse({std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)});
}

void DrawEllipseOutline(int x1, int y1, int x2, int y2)
{
    State.hatch = TBrushHatch::Hollow;
    ApplyBrush();
    DrawEllipse(x1, y1, x2, y2);
}

void ScreenPolygon(std::span<const TPixel> points) { DrawingTarget().Polygon(points); }
void ScreenPolyline(std::span<const TPixel> points) { DrawingTarget().Polyline(points); }
void SetPixelIndex(int x, int y, int index) { PutPixelRGB(x, y, ColorOfIndex(index)); }
void PutGreyPixel(int x, int y, int level) { PutPixelRGB(x, y, RgbColor(level, level, level)); }
void PutPixelRGB(int x, int y, TColor color) { DrawingTarget().Pixel(x, y, PixelOf(color)); }

int PixelColorIndex(int x, int y)
{
    const TColor color = SwapRedBlue(DrawingTarget().PixelAt(x, y));
    int nearest = 0, smallest = std::numeric_limits<int>::max();
    for (int i = 0; i <= PaletteSize && i < 256; i++) {
        const TPaletteColor entry = Palette[i];
        const int red = entry.red - RedOf(color), green = entry.green - GreenOf(color), blue = entry.blue - BlueOf(color);
        const int distance = red * red + green * green + blue * blue;
        if (distance < smallest) { smallest = distance; nearest = i; }
    }
    return nearest;
}

// --- texts ---------------------------------------------------------------------------------------

void DrawChar(int x, int y, char character) { DrawTextXY(x, y, {&character, 1}); }
void DrawTextXY(int x, int y, std::string_view text) { DrawTextIn(MainFont(), x, y, text); }
void DrawTextDialogFont(int x, int y, std::string_view text) { DrawTextIn(DialogFont(), x, y, text); }
void DrawTextSized(int x, int y, std::string_view text, int width, int height) { DrawTextIn(FontOf(TFontFace::Sans, height, width), x, y, text); }
void DrawTextUpwards(int x, int y, std::string_view text, int width, int height) { DrawTextIn(FontOf(TFontFace::Sans, height, width, 900), x, y, text); }
void DrawTextDialogNarrow(int x, int y, std::string_view text) { DrawTextIn(NarrowFont(), x, y, text); }
void DrawTextButtonFont(int x, int y, std::string_view text) { DrawTextIn(DialogFont(), x, y, text); }

void DrawTextHighlighted(int x, int y, std::string_view text)
{
    const int top = y - LiftOfText;
    DrawingTarget().Fill({x, top, x + TextWidthNarrow(text), top + NarrowFont().height}, PixelOf(LightenRGB(ColorScheme.Bar, 10)));
    DrawTextIn(NarrowFont(), x, y, text);
}

int TextWidth(std::string_view text) { return MainFont().TextWidth(text); }
int TextWidthDialogFont(std::string_view text) { return DialogFont().TextWidth(text); }
int TextWidthSized(std::string_view text, int width, int height) { return FontOf(TFontFace::Sans, height, width).TextWidth(text); }
int TextWidthNarrow(std::string_view text) { return NarrowFont().TextWidth(text); }

// --- pieces of the screen and pictures -----------------------------------------------------------

TCanvas SaveScreenRect(int x1, int y1, int x2, int y2)
{
    const TCanvas& from = DrawingTarget();
    const TPixel origin = from.Origin();
    TCanvas saved(std::abs(x2 + 1 - x1), std::abs(y2 + 1 - y1));
    saved.Copy(from, {x1 + origin.x, y1 + origin.y, x2 + 1 + origin.x, y2 + 1 + origin.y}, 0, 0);
    return saved;
}

void DrawBitmapAt(int x, int y, const TCanvas& bitmap) { DrawingTarget().Copy(bitmap, {0, 0, bitmap.Width(), bitmap.Height()}, x, y); }

void DrawGreyImage(int x, int y, int width, std::span<const uint8_t> pixels)
{
    if (width <= 0) return;
    TCanvas picture(width, int(pixels.size()) / width);
    for (size_t i = 0; i < size_t(picture.Width()) * size_t(picture.Height()); i++)
        picture.Row(0)[i] = PixelOf(ColorOfIndex(std::max(pixels[i] - PictureShift, 0)));
    DrawBitmapAt(x, y, picture);
}

void DrawRGBImage(int x, int y, int width, std::span<const TColor> pixels)
{
    if (width <= 0) return;
    TCanvas picture(width, int(pixels.size()) / width);
    for (size_t i = 0; i < size_t(picture.Width()) * size_t(picture.Height()); i++) picture.Row(0)[i] = PixelOf(pixels[i]);
    DrawBitmapAt(x, y, picture);
}

void DimScreen(int alpha)
{
    if (++DimLevels > 1 || alpha > 254) return;
    Undimmed = SaveScreenRect(0, 0, ScreenMaxX, ScreenMaxY);
    DrawingTarget().Blend({0, 0, ScreenMaxX + 1, ScreenMaxY + 1}, PixelOf(DimColor), alpha);
}

void UndimScreen()
{
    if (DimLevels > 0) DimLevels--;
    if (DimLevels > 0) return;
    DrawBitmapAt(0, 0, Undimmed);
    ForgetDimmedScreen();
}

void ForgetDimmedScreen() { Undimmed = {}; }

// --- palette -------------------------------------------------------------------------------------

void SetPaletteColors(std::span<const TPaletteColor> colors, int first)
{
    for (size_t i = 0; i < colors.size() && first + int(i) < int(Palette.size()); i++) Palette[first + i] = colors[i];
}

TPaletteColor GetPaletteRGB(int index) { return index >= 0 && index < 256 ? Palette[index] : TPaletteColor{}; }
