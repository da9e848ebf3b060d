#include "ui/palettes.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit int ShadeOffset = 42;
constinit int PictureContrast = 5;
constinit int ShadeLegendX = 0;
constinit bool ShadeLegendShown = false;
constinit int GlyphColorIndex = 5;

namespace {

constexpr int FirstShade = 32;

TPaletteColor ColorOf(double red, double green, double blue)
{
    const auto byte = [](double value) { return uint8_t(Nearest(std::clamp(value, 0.0, 255.0))); };
    return {byte(red), byte(green), byte(blue)};
}
TPaletteColor GreyOf(double level) { return ColorOf(level, level, level); }
TPaletteColor ColorOf6Bits(int red, int green, int blue) { return ColorOf(red * 4 + 3, green * 4 + 3, blue * 4 + 3); }

// --- the ramps -----------------------------------------------------------------------------------

bool HasFixedRamp(int kind) { return kind >= MagentaToWhitePalette && kind <= BlueReversedPalette; }

TPaletteColor FixedRampColor(int kind, int index)
{
    if (kind >= MagentaReversedPalette) return FixedRampColor(kind - 2, 287 - index);
    const int i = index;
    if (i >= 192) return ColorOf6Bits(63, 63, i - 192);
    if (kind == MagentaToWhitePalette) return i < 64 ? ColorOf6Bits(i, 0, i) : i < 128 ? ColorOf6Bits(63, 0, 127 - i) : ColorOf6Bits(63, i - 128, 0);
    return i < 64 ? ColorOf6Bits(0, 0, i) : i < 128 ? ColorOf6Bits(0, i - 64, 127 - i) : ColorOf6Bits(i - 128, 63, 0);
}

constexpr struct { int kind, curve; } CurveKinds[] = {
    {1010, 0}, {1012, 1}, {1014, 2}, {1017, 3}, {1013, 4}, {1015, 5}, {1011, 6},
    {1018, 7}, {1019, 8}, {1020, 9}, {1021, 10}, {1008, 11}, {1016, 12}, {1022, 13},
};

int CurveOfKind(int kind)                      // -1: the kind has no curve
{
    for (const auto& known : CurveKinds)
        if (known.kind == kind) return known.curve;
    return -1;
}

double CurveValue(double start, double control, double place)
{
    const double u = place / 256, v = 1 - u;
    const double value = 2 * u * v * control + u * u * 255 + (start > 0 ? v * v * start : start);
    return std::clamp(value, 0.0, 255.0);
}

TPaletteColor CurveColor(const TShadeCurve& curve, int place)
{
    constexpr double stored = 127;
    const double start = curve.StartLevel, bright = CurveValue(start, curve.BrightnessLevel + stored, place);
    const auto channel = [=](double level) { return CurveValue(start, level + stored, bright); };
    return ColorOf(channel(curve.RedLevel), channel(curve.GreenLevel), channel(curve.BlueLevel));
}

TPaletteColor ShadeOfCurve(const TShadeCurve& curve, double part)
{
    const int place = Nearest(part * 255);
    return CurveColor(curve, curve.Invert ? 255 - place : place);
}

// Part runs from 0 at the first shade to 1 at the last.
TPaletteColor ShadeOfKind(int kind, int index, double part)
{
    if (HasFixedRamp(kind)) return FixedRampColor(kind, index);
    if (const int curve = CurveOfKind(kind); curve >= 0) return ShadeOfCurve(GetParam(ShadeCurveBlock)[curve], part);
    switch (kind) {
    case GreyReversedPalette: return GreyOf(255 * (1 - part));
    case BlueishPalette: return ColorOf(255 * part, 255 * part, 130 + 125 * part);
    case GreenPalette: return ColorOf(51 * part, 255 * part, 0);
    default: return GreyOf(255 * part);
    }
}

void SetShades(auto&& shadeOf)                 // (index, part)
{
    if (PaletteSize <= FirstShade) return;
    std::vector<TPaletteColor> shades;
    for (int i = FirstShade; i <= PaletteSize; i++) shades.push_back(shadeOf(i, double(i - FirstShade) / (PaletteSize - FirstShade)));
    SetPaletteColors(shades, FirstShade);
}

}  // namespace

void SelectPalette(int kind)
{
    SetShades([kind](int index, double part) { return ShadeOfKind(kind, index, part); });
}

void ApplyPaletteSetting()
{
    const int kind = GetParam(ViewBlock).PaletteKind;
    if (kind == PicturePaletteKind) SetPicturePalette();
    else SelectPalette(kind);
}

void SetPicturePalette()
{
    const double contrast = std::max(std::abs(PictureContrast), 1) / 10.0;
    SetShades([contrast](int index, double) {              // less contrast is paler: only the dark tones stay
        return GreyOf(PictureContrast < 0 ? 255 - (index - FirstShade) : (index - FirstShade) / contrast + (1 - contrast) * 255);
    });
}

// Layers draw in these, and what they draw is milled: none may drown in the plate's ground.
static void SetLineColors()
{
    constexpr uint8_t fixed[FirstShade][3] = {          // 6 bits each
        {0, 0, 0}, {0, 0, 42}, {0, 42, 0}, {0, 42, 42}, {50, 2, 2}, {30, 0, 30}, {42, 21, 0}, {39, 39, 39},
        {4, 4, 4}, {21, 21, 63}, {28, 47, 0}, {0, 43, 58}, {63, 8, 8}, {63, 21, 63}, {53, 41, 0}, {63, 63, 63},
        {0, 0, 24}, {8, 0, 32}, {16, 0, 40}, {24, 0, 48}, {0, 16, 24}, {8, 16, 32}, {16, 16, 40}, {24, 16, 48},
        {0, 32, 24}, {8, 32, 32}, {16, 32, 40}, {24, 32, 48}, {0, 48, 24}, {8, 48, 32}, {16, 48, 40}, {24, 48, 48},
    };
    constexpr struct { int index; uint8_t color[3]; } onBlack[] = {
        {1, {12, 27, 57}}, {10, {21, 63, 21}}, {11, {21, 63, 63}}, {14, {63, 63, 21}},
        {16, {23, 23, 37}}, {17, {29, 19, 47}}, {18, {37, 17, 50}}, {20, {0, 27, 34}},
    };
    std::vector<TPaletteColor> colors;
    for (const auto& color : fixed) colors.push_back(ColorOf6Bits(color[0], color[1], color[2]));
    if (PolygonColorIndex == ColorBlack)
        for (const auto& [index, color] : onBlack) colors[index] = ColorOf6Bits(color[0], color[1], color[2]);
    SetPaletteColors(colors, 0);
}

void SetStandardPalette()
{
    SetLineColors();
    SelectPalette(GreyPalette);
}

void ApplyBackgroundKind()
{
    const struct { int polygon, xorColor; bool raster; TColor base; int glyph; } kinds[] = {
        {ColorWhite, ColorWhite, true, ColorScheme.ViewBack, 5}, {ColorWhite, ColorWhite, false, ColorScheme.ViewBack, 5},
        {ColorWhite, ColorWhite, true, ColorScheme.ViewBack, 5}, {ColorMarker, ColorMarker, false, ColorScheme.ViewBack, 5},
        {ColorBlack, ColorWhite, false, 0, 7}, {ColorWhite, ColorWhite, false, ColorScheme.Window2, 5},
        {ColorWhite, ColorWhite, true, ColorScheme.Window2, 5}, {ColorMarker, ColorMarker, false, ColorScheme.Marker, 5},
    };
    const auto& kind = kinds[GetParam(ViewBlock).BackgroundKind & 7];
    PolygonColorIndex = kind.polygon;
    XorColorIndex = kind.xorColor;
    PlateRasterOn = kind.raster;
    ColorScheme.WorkAreaBase = kind.base;
    GlyphColorIndex = kind.glyph;
    SetLineColors();
}

void ResetColorTable()
{
    SetStandardPalette();
    ApplyBackgroundKind();
}

void TakePaperColors()
{
    PolygonColorIndex = ColorWhite;
    SetStandardPalette();
}

// --- heights as shades ---------------------------------------------------------------------------

float ShadeScale(int high, int low)
{
    const int shades = PaletteSize > FirstShade ? PaletteSize - FirstShade : PaletteSize;
    return float(shades) / float(std::max(high - low, 1));
}

TShadeTable BuildShadeTable(int high, int low, float factor)
{
    TShadeTable table(65536);
    const double scale = double(ShadeScale(high, low)) * factor;
    for (size_t i = 0; i < table.size(); i++) table[i] = uint8_t(Nearest(std::clamp(double(i) * scale + ShadeOffset, 0.0, 255.0)));
    return table;
}

std::vector<TColor> PictureColorTable()
{
    const int kind = GetParam(ViewBlock).PaletteKind, curve = CurveOfKind(kind);
    const auto curves = GetParam(ShadeCurveBlock);
    std::vector<TColor> colors;
    for (int i = 0; i < 256; i++) {
        TPaletteColor color = GreyOf(i);
        if (HasFixedRamp(kind)) color = i < FirstShade ? GetPaletteRGB(i) : FixedRampColor(kind, i);
        else if (curve >= 0) color = CurveColor(curves[curve], i);
        else if (kind == GreyReversedPalette) color = GreyOf(255 - i);
        else if (kind == BlueishPalette) color = ShadeOfKind(kind, i, i / 256.0);
        colors.push_back(RgbColor(color.red, color.green, color.blue));
    }
    return colors;
}

// --- the legend ----------------------------------------------------------------------------------

void DrawShadeRamp(int x, int y, int height, int width, TColorOfHeight colorOf)
{
    SetCopyMode();
    for (int row = 0; row <= height; row++) {
        if (colorOf) SetPenRGB(colorOf(float(height - row) / float(height)));
        else SetPenColor(Nearest(double(PaletteSize - FirstShade) / height * (height - row)) + FirstShade);
        DrawLine(x, y + row, x + width, y + row);
    }
    SetPenColor(ColorBlack);
    const int quarter = (height + 1) / 4;
    constexpr int ticks[] = {5, 3, 4, 3, 5};
    for (int i = 0; i < 5; i++) {
        const int at = y + i * quarter - (i > 0 ? 1 : 0);
        DrawLine(x, at, x - ticks[i], at);
    }
    DrawTextSized(x + width + 3, y + 4, "0", 4, 10);      // on the right: the status line reaches up to the ticks
    DrawTextSized(x + width + 3, y + height - 9, "1", 4, 10);
    ShadeLegendShown = true;
}

void DrawShadeLegend(TColorOfHeight colorOf)
{
    if (ShadeLegendX <= 0 || PaletteSize <= 16) return;
    EraseShadeLegend();
    DrawShadeRamp(ShadeLegendX, 1, 22, 16, colorOf);
}

void EraseShadeLegend()
{
    if (ShadeLegendX > 0) FillRectRGB(ShadeLegendX - 5, 0, ShadeLegendX + 28, 23, ColorScheme.Button);
}

// --- the editor of the colour tables -------------------------------------------------------------

namespace {

constexpr int RowHeight = 24;

struct TCurveRow { TScreenRegion ramp, invert; };

struct TColorTableEditor {
    TShadeCurveTable curves = GetParam(ShadeCurveBlock);
    int chosen = -1;
    TScreenRegion ok{true}, cancel{true};
    std::array<TCurveRow, 14> rows;
};

void DrawCurveRow(const TCurveRow& row, const TShadeCurve& curve, int number)
{
    DrawButton("", "", row.ramp, 0, ColorBlack, ButtonRaised);
    const int left = row.ramp.x1 + 3, right = row.ramp.x2 - 3;
    SetCopyMode();
    for (int x = left; x <= right; x++) {                  // bright on the left
        const TPaletteColor color = ShadeOfCurve(curve, double(right - x) / (right - left));
        SetPenRGB(RgbColor(color.red, color.green, color.blue));
        DrawLine(x, row.ramp.y1 + 3, x, row.ramp.y2 - 2);
    }
    SetPenColor(12);
    DrawTextDialogFont(row.ramp.x1 + 8, row.ramp.y1 + 8, std::to_string(number));
    DrawButton(" ", "_GRAFINVERS", row.invert, curve.Invert ? int(ColorLightGrey) : 0, ColorBlack,
        curve.Invert ? ButtonSunken : ButtonRaised);
}

void DrawColorTableEditor(TPopupWindowRecord& window, TColorTableEditor& editor)       // at the right edge, wherever that is now
{
    window.X2 = ScreenMaxX, window.X1 = window.X2 - 184;
    window.Y2 = std::min(WorkTop + 400, WorkBottom), window.Y1 = std::max(window.Y2 - 368, 0);
    HideSoftCursor();
    SavePopupBackground(window);
    DrawWindowBoxGradient(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(3367, 20));
    MakeCancelButton(window.X2 - 28, window.Y1 + 4, editor.cancel);
    MakeOkButton(window.X2 - 52, window.Y1 + 4, editor.ok);
    for (int i = 0; i < int(editor.rows.size()); i++) {
        const int top = window.Y1 + (i + 1) * RowHeight + 4;
        TCurveRow& row = editor.rows[i];
        row.ramp = {true, window.X1 + 4, top, window.X2 - 28, top + RowHeight - 1};
        row.invert = {true, window.X2 - 28, top, window.X2 - 4, top + RowHeight - 1};
        DrawCurveRow(row, editor.curves[i], i + 1);
    }
}

// LeaveNone for a click beside the buttons, LeaveNext when a curve was clicked.
int ClickColorTableEditor(TColorTableEditor& editor)
{
    if (editor.cancel.Contains(MouseX, MouseY)) return LeaveCancel;
    if (editor.ok.Contains(MouseX, MouseY)) return LeaveAccept;
    for (size_t i = 0; i < editor.rows.size(); i++) {
        const bool invert = editor.rows[i].invert.Contains(MouseX, MouseY);
        if (!invert && !editor.rows[i].ramp.Contains(MouseX, MouseY)) continue;
        if (invert) editor.curves[i].Invert = !editor.curves[i].Invert;
        editor.chosen = int(i);
        return LeaveNext;
    }
    return LeaveNone;
}

int WaitColorTableEditor(TColorTableEditor& editor)
{
    WaitMouseRelease();
    while (true) {
        TrackCursorQuiet();
        if (MouseState() == MouseRight) return LeaveCancel;
        if (MouseState() != MouseLeft) continue;
        if (LastKey == '\r') return LeaveAccept;
        if (const int left = ClickColorTableEditor(editor)) return left;
    }
}

void StoreColorTables(const TColorTableEditor& editor)
{
    PutParam(ShadeCurveBlock, editor.curves);
    if (editor.chosen < 0) return;
    auto view = GetParam(ViewBlock);
    for (const auto& known : CurveKinds)
        if (known.curve == editor.chosen) view.PaletteKind = uint16_t(known.kind);
    PutParam(ViewBlock, view);
}

}  // namespace

void EditColorTable(void (*redraw)())
{
    const TModalScreen modal(false);
    TColorTableEditor editor;
    int left = LeaveNext;
    while (left == LeaveNext) {
        {
            TPopupWindowRecord window;
            RegisterRepaintSlot([&] { DrawColorTableEditor(window, editor); }, window);
            DrawColorTableEditor(window, editor);
            left = WaitColorTableEditor(editor);
        }
        if (left != LeaveNext) break;
        SetShades([&](int, double part) { return ShadeOfCurve(editor.curves[editor.chosen], part); });
        if (redraw) redraw();
    }
    if (left == LeaveAccept) StoreColorTables(editor);
    ApplyPaletteSetting();
    DrawShadeLegend();
    WaitMouseRelease();
}
