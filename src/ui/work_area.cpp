#include "ui/work_area.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <span>

#include "platform/files.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

constinit TExtentsRecord PlateExtents{{KindBoxMin, 0, 0}, {KindBoxMax, 100, 100}};
constinit uint8_t PlateDisplayFlags = 7;
constinit TPlateMargins PlateMargins;
constinit bool PlateRasterOn = true;
constinit uint8_t DisplayFlags = 0;

namespace {

constexpr int RulerSize = 14;

}  // namespace

// --- background ----------------------------------------------------------------------------------

void FillGradientV(int x1, int y1, int x2, int y2, TColor color, float topFactor, float bottomFactor)
{
    const int rows = y2 - y1 + 1;
    for (int i = 0; i < rows; i++) {
        const auto shade = [&](int channel) {
            const double top = std::min(255.0, double(channel) * topFactor), bottom = double(channel) * bottomFactor;
            return Nearest(top + i * (bottom - top) / rows);
        };
        SetPenTextRGB(RgbColor(shade(RedOf(color)), shade(GreenOf(color)), shade(BlueOf(color))));
        DrawLine(x1, y1 + i, x2, y1 + i);
    }
}

void ClearWorkArea()
{
    HideSoftCursor();
    SetCopyMode();
    FillGradientV(WorkLeft, WorkTop, WorkRight, WorkBottom, ColorScheme.WorkAreaBase, 1.02f, 0.9f);
    SetPenColor(8);
    DrawLine(WorkRight, WorkTop, WorkRight, WorkBottom);
    DrawWorkAreaFrame();
}

void DrawTopBarGradient(bool wholeWidth)
{
    if (wholeWidth) FillRectRGB(0, 0, ScreenMaxX, 16, ColorScheme.Button);
    SetCopyMode();
    FillGradientV(0, 16, wholeWidth ? ScreenMaxX : StatusLineWidth + 1, TopBarHeight - 2, ColorScheme.Button, 1.0f, 0.93f);
    SetPenColor(ColorBlack);
    DrawLine(0, TopBarHeight - 1, ScreenMaxX, TopBarHeight - 1);
}

namespace {

constexpr uint8_t CaptionLevels[] = {194, 104, 141, 168, 188, 203, 215, 228, 225, 220, 214, 208, 203, 196, 181, 165, 126, 110, 100, 95, 92, 90};
constexpr uint8_t MenuLevels[] = {104, 141, 168, 188, 203, 215, 228, 225, 220, 214, 208, 203, 196, 181, 165, 126, 100};

void DrawShades(int x1, int y, int x2, std::span<const uint8_t> levels, TColor (*colorOf)(int level))
{
    SetCopyMode();
    for (const uint8_t level : levels) {
        SetPenTextRGB(colorOf(level));
        DrawLine(x1, y, x2, y);
        y++;
    }
}

}  // namespace

void DrawShadedBar(int x1, int y, int x2)
{
    DrawShades(x1, y, x2, MenuLevels, [](int level) { return RgbColor(level - 90, level - 80, level - 70); });
}

void DrawCaptionShadeGrey(int x1, int y, int x2)
{
    DrawShades(x1, y, x2, CaptionLevels, [](int level) {
        const int grey = Nearest(level * 0.4);
        return RgbColor(120 + grey, 135 + grey, 145 + grey);
    });
}

void DrawCaptionShadeBlue(int x1, int y, int x2)
{
    DrawShades(x1, y, x2, CaptionLevels, [](int level) { return RgbColor(level - 90, level - 75, 205); });
}

// --- rulers --------------------------------------------------------------------------------------

// 1, 2 or 5 times a power of ten, at least 20 pixels wide.
TRulerStep RulerStep(float scale)
{
    double widest = 96.0 / scale;
    if (widest > 10000) widest = 120.0 / scale;
    TRulerStep step;
    if (widest > 1) {
        for (; widest / 10 > 1; widest /= 10) step.step *= 10;
        step.step *= widest / 5 > 1 ? 5 : widest / 2 > 1 ? 2 : 1;
        return step;
    }
    double parts = 1;
    step.decimals = 1;
    for (; widest * 10 < 1; widest *= 10, step.decimals++) parts *= 10;
    step.step = 1 / (parts * (widest * 5 < 1 ? 5 : widest * 2 < 1 ? 2 : 1));
    return step;
}

std::string FormatRulerNumber(double value, int decimals)
{
    char text[40];
    std::snprintf(text, sizeof(text), "%.*f", decimals, value);
    std::string number = text;
    if (decimals > 0) {
        number.erase(number.find_last_not_of('0') + 1);
        if (number.ends_with('.')) number.pop_back();
    }
    return number;
}

namespace {

// Calls draw(distance from the view's edge in pixels, label) for every mark; those half way have no label.
void ForRulerMarks(float viewMin, float viewMax, float scale, auto&& draw)
{
    const auto [step, decimals] = RulerStep(scale);
    const double first = std::trunc(viewMin / step);
    for (int k = 0; (first + k) * step <= viewMax; k++) {
        const double value = (first + k) * step, between = value + step / 2;
        draw(Nearest((value - viewMin) * scale), FormatRulerNumber(std::abs(value), decimals));
        if (between <= viewMax) draw(Nearest((between - viewMin) * scale), std::string());
    }
}

int MarkLength(const std::string& label)
{
    if (label.empty()) return 4;
    SetPenColor(label == "0" ? 1 : int(ColorBlack));
    return 8;
}

void DrawHorizontalRuler()
{
    const int top = WorkTop - RulerSize;
    FillRectRGB(WorkLeft - RulerSize, top, WorkRight, WorkTop, ColorScheme.ViewMark);
    SetPenColor(ColorWhite);
    DrawLine(WorkLeft - RulerSize, top, WorkRight, top);
    SetPenColor(ColorBlack);
    DrawLine(WorkLeft - RulerSize, WorkTop, WorkRight, WorkTop);
    ForRulerMarks(ViewMinX, ViewMaxX, ScaleX, [](int distance, const std::string& label) {
        const int x = WorkLeft + distance;
        if (x <= WorkLeft || x >= WorkRight) return;
        DrawLine(x, WorkTop, x, WorkTop - MarkLength(label));
        if (x + 8 * int(label.size()) + 4 <= WorkRight) DrawTextSized(x + 4, WorkTop - 10, label, 5, 11);
        SetPenColor(ColorBlack);
    });
}

void DrawVerticalRuler()
{
    const int left = WorkLeft - RulerSize;
    FillRectRGB(left, WorkTop - RulerSize + 1, WorkLeft, WorkBottom, ColorScheme.ViewMark);
    SetPenColor(ColorWhite);
    DrawLine(left, WorkTop - RulerSize + 1, left, WorkBottom);
    SetPenColor(ColorBlack);
    DrawLine(WorkLeft, WorkTop - RulerSize + 1, WorkLeft, WorkBottom);
    ForRulerMarks(ViewMinY, ViewMaxY, ScaleY, [](int distance, const std::string& label) {
        const int y = WorkBottom - distance;
        if (y >= WorkBottom || y <= WorkTop) return;
        DrawLine(WorkLeft, y, WorkLeft - MarkLength(label), y);
        if (WorkTop < y - 8 * int(label.size()) - 2) DrawTextUpwards(WorkLeft - 13, y, label, 5, 11);
        SetPenColor(ColorBlack);
    });
}

void DrawLayerSquares()
{
    FillRectRGB(LayerBarRegion.x1, LayerBarRegion.y1, LayerBarRegion.x2, LayerBarRegion.y2, ColorScheme.LayerBar);
    SetTextJustify(1, 2);
    for (int layer = 0, y = LayerBarRegion.y1; layer <= HighestLayer && layer < LayerCount && y + 20 < WorkBottom; layer++, y += 20) {
        const bool shown = LayerActive[layer];
        SetFillStyle(1, shown ? LayerColor(layer) : 15);
        DrawRect(0, y, 20, y + 20);
        SetPenColor(15);
        DrawRectOutline(0, y, 20, y + 20);
        SetPenRGB(ColorScheme.FrameDark);
        DrawLine(1, y + 19, 19, y + 19);
        DrawLine(19, y + 19, 19, y + 1);
        SetPenColor(shown ? LayerTextColor(layer) : 7);
        DrawTextDialogFont(10, y + 6, std::to_string(layer));
    }
    SetTextJustify(0, 2);
}

}  // namespace

void DrawWorkAreaFrame()
{
    if (WorkAreaRegion.Used && WorkLeft > 0) {
        DrawHorizontalRuler();
        DrawVerticalRuler();
    }
    if (LayerBarRegion.Used) DrawLayerSquares();
}

// --- the plate -----------------------------------------------------------------------------------

namespace {

// Pixels strictly between low and high at the multiples of the raster's step.
void ForRasterLines(float viewMin, float plateMax, float scale, auto&& draw)
{
    const double step = RulerStep(scale).step, first = std::trunc(viewMin / step);
    for (int k = 0; (first + k) * step <= plateMax; k++) {
        const double distance = ((first + k) * step - viewMin) * scale;
        if (distance > ScreenMaxX + ScreenMaxY) return;
        draw(Nearest(distance));
    }
}

void DrawPlateRaster(int x1, int y1, int x2, int y2)
{
    SetDrawMode(CopyMode, 7);
    SetLineStyle(4, DottedLine, 1);
    ForRasterLines(ViewMinX, PlateExtents.max.x, ScaleX, [&](int distance) {
        const int x = WorkLeft + distance;
        if (x > x1 && x < x2) DrawLine(x, y1, x, y2);
    });
    ForRasterLines(ViewMinY, PlateExtents.max.y, ScaleY, [&](int distance) {
        const int y = WorkBottom - distance;
        if (y > y1 && y < y2) DrawLine(x1, y, x2, y);
    });
    SetLineStyle(0, 0, 1);
}

}  // namespace

void FillPlateRect()
{
    const TPixel topLeft = WorldToScreen(PlateExtents.min.x, PlateExtents.max.y), bottomRight = WorldToScreen(PlateExtents.max.x, PlateExtents.min.y);
    if (topLeft.x >= WorkRight || bottomRight.x <= WorkLeft || bottomRight.y <= WorkTop || topLeft.y >= WorkBottom) return;
    const int x1 = std::max(topLeft.x, WorkLeft + 1), y1 = std::max(topLeft.y, WorkTop + 1);
    const int x2 = std::min(bottomRight.x, WorkRight - 1), y2 = std::min(bottomRight.y, WorkBottom - 1);
    SetFillStyle(1, PolygonColorIndex == 257 ? int(ColorWhite) : PolygonColorIndex);
    DrawRect(x1, y1, x2, y2);
    if (PlateRasterOn) DrawPlateRaster(x1, y1, x2, y2);
}

TPlateMargins PlateMarginsOf()
{
    const float width = PlateExtents.max.x - PlateExtents.min.x, height = PlateExtents.max.y - PlateExtents.min.y;
    const auto millimetres = [](float stored, float size) { return stored > 0 ? stored / 100 * size : -stored; };
    TPlateMargins margins{
        millimetres(PlateMargins.left, width), millimetres(PlateMargins.bottom, height),
        millimetres(PlateMargins.right, width), millimetres(PlateMargins.top, height),
    };
    const auto fit = [](float& a, float& b, float size) {      // a millimetre stays free between them
        const float sum = a + b;
        if (sum <= size) return;
        a = a / sum * (size - 1);
        b = b / sum * (size - 1);
    };
    fit(margins.left, margins.right, width);
    fit(margins.bottom, margins.top, height);
    return margins;
}

void DrawPlateFrame(bool details)
{
    const auto& [min, max] = PlateExtents;
    SetLineStyle(0, 0, 1);
    SetDrawMode(CopyMode, ColorGrey);          // red is what is selected
    DrawWorldRect(PlateExtents);
    if (details) {
        PlateDisplayFlags = std::min<uint8_t>(PlateDisplayFlags, 7);
        if (PlateDisplayFlags & PlateShowsMargins) {
            const TPlateMargins margins = PlateMarginsOf();
            SetLineStyle(4, DashedLine, 1);
            DrawWorldRect({{KindBoxMin, min.x + margins.left, min.y + margins.bottom}, {KindBoxMax, max.x - margins.right, max.y - margins.top}});
        }
        if (PlateDisplayFlags & PlateShowsCentreLines) {
            const float x = (min.x + max.x) / 2, y = (min.y + max.y) / 2;
            SetLineStyle(4, DashDotLine, 1);
            WorldMoveTo(min.x, y);
            WorldLineTo(max.x, y);
            WorldMoveTo(x, min.y);
            WorldLineTo(x, max.y);
        }
        SetLineStyle(0, 0, 1);
        if (PlateDisplayFlags & PlateShowsOrigin) DrawPointMarker(3, 0, 0);
    }
    if (DisplayFlags & DisplayFrameFile && (ActiveModule == ModuleMain || ActiveModule == ModuleStamp)) DrawFrameFile();
}

void DrawPlate(bool fill)
{
    if (fill) FillPlateRect();
    DrawPlateFrame(fill);
}

void DrawFrameFile()
{
    if (!FileExistsPlain(WorkFrameFile)) return;
    DropPolygonBuffer();
    WorldMoveTo(0, 0);
    auto in = OpenVectorFile(WorkFrameFile);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
        for (const TVectorRecord& record : block) {
            if (record.kind == KindPoint || record.kind == KindLine) DrawVectorRecord({KindPoint, record.x, record.y, 0});
            if (record.kind == KindContour || record.kind == KindPenUp) DrawVectorRecord({KindContour, record.x, record.y, -1});
        }
    FlushPolygonBuffer();
}
