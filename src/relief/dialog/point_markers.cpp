#include "relief/dialog/point_markers.h"

#include <array>

#include "edit/point_input.h"
#include "relief/heights_and_boxes.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

namespace {

// A piece of the screen that something small was drawn over.
struct TCovered {
    TPixel corner;
    TCanvas pixels;
};
std::array<TCovered, MarkerCount> UnderMarkers;
TCovered UnderPointerLabel;

TCovered Cover(int x, int y, int width, int height)
{
    HideSoftCursor();
    const TPixel corner{std::max(x, 0), std::max(y, 0)};
    return {corner, SaveScreenRect(corner.x, corner.y, std::min(x + width, ScreenMaxX), std::min(y + height, ScreenMaxY))};
}

void Uncover(TCovered& covered)
{
    if (covered.pixels.Empty()) return;
    HideSoftCursor();
    DrawBitmapAt(covered.corner.x, covered.corner.y, covered.pixels);
    covered = {};
}

bool InView(const TVectorRecord& p) { return p.x > ViewMinX && p.x < ViewMaxX && p.y > ViewMinY && p.y < ViewMaxY; }

constexpr int LabelHeight = 16;
int LabelWidth(std::string_view text) { return TextWidthDialogFont(text) + 6; }

void DrawLabel(int x, int y, std::string_view text, int color)
{
    FillRectRGB(x, y, x + LabelWidth(text), y + LabelHeight, ColorOfIndex(ColorWhite));
    SetPenColor(color);
    DrawTextDialogFont(x + 3, y + 2, text);
}

std::string CellText(const TVectorRecord& cell)
{
    return "X=" + RealToText(8, 3, cell.x) + "mm  Y=" + RealToText(8, 3, cell.y) + "mm  Z=" + RealToText(8, 4, cell.z) + "mm";
}

bool OnRelief(const TReliefHeader& h, float x, float y)
{
    return x >= XOfColumn(h, -0.5) && x <= XOfColumn(h, h.Columns - 0.5) && y >= YOfRow(h, -0.5) && y <= YOfRow(h, h.Rows - 0.5);
}

}  // namespace

void DrawNumberedMarker(const TVectorRecord& point, int color, int number, float z)
{
    constexpr int radius = 5, labelAway = 8;
    if (number < 0 || number >= MarkerCount) return;
    UnderMarkers[number] = {};
    if (!InView(point)) return;
    const auto [x, y] = WorldToScreen(point.x, point.y);
    const auto text = "P" + IntToText(number + 1) + "  " + RealToText(0, 3, z);
    UnderMarkers[number] = Cover(x - labelAway, y - labelAway, 2 * labelAway + LabelWidth(text), LabelHeight);
    SetDrawMode(CopyMode, color);
    SetFillStyle(1, ColorWhite);
    DrawEllipse(x - radius, y - radius, x + radius, y + radius);
    DrawLine(x - radius, y, x + radius, y);
    DrawLine(x, y - radius, x, y + radius);
    DrawLabel(x + labelAway, y - labelAway, text, color);
}

void ShowPointerLabel(std::string_view text, std::optional<float> bar)
{
    constexpr int gap = 18, colorOfBar = ColorRed;
    ErasePointerLabel();
    if (!WorkAreaRegion.Contains(MouseX, MouseY)) return;
    const int barWidth = bar ? 10 : 0, width = barWidth + LabelWidth(text);
    const int x = std::min(MouseX + gap, WorkRight - width - 1), y = std::min(MouseY + gap, WorkBottom - LabelHeight - 1);
    UnderPointerLabel = Cover(x, y, width, LabelHeight);
    DrawLabel(x + barWidth, y, text, ColorBlack);
    if (!bar) return;
    FillRectRGB(x, y, x + barWidth, y + LabelHeight, ColorOfIndex(ColorLightGrey));
    FillRectRGB(x, y, x + barWidth, y + NearestWithin(*bar * LabelHeight, 0, LabelHeight), ColorOfIndex(colorOfBar));
}

void ErasePointerLabel() { Uncover(UnderPointerLabel); }

void FreeMarkerBackgrounds()
{
    UnderMarkers = {};
    UnderPointerLabel = {};
}

bool EditMarkedPoint(TVectorRecord& point, int number, int snapSource, const TOutlineAt& outlineAt)
{
    const int source = snapSource == SnapSelection || snapSource >= 0 ? snapSource : SnapCurrentLayer;
    TPointInput input("P" + IntToText(number + 1) + " - " + GetProgramText(6) + ':', [=](TVectorRecord2D& at) { SnapPointToNearest(at, source); });
    input.snapsTo = source;
    while (input.Waits()) input.Show(outlineAt ? outlineAt(input.Cursor()) : BandBetween(point, input.Cursor()));
    if (!input.Given()) return false;
    const auto given = input.Point();
    point.x = given.x;
    point.y = given.y;
    return true;
}

void DrawPathPointMarker(const TVectorRecord& record)
{
    constexpr int half = 4, colorMove = 2, colorLine = 4;
    if (!InView(record)) return;
    const auto [x, y] = WorldToScreen(record.x, record.y);
    const bool move = record.kind == KindContour || record.kind == KindPenUp;
    const std::vector<TPixel> square{{x - half, y - half}, {x + half, y - half}, {x + half, y + half}, {x - half, y + half}, {x - half, y - half}};
    const std::vector<TPixel> triangle{{x, y - half}, {x + half, y + half}, {x - half, y + half}, {x, y - half}};
    HideSoftCursor();
    for (const auto& [color, width] : {std::pair{int(ColorWhite), 3}, {move ? colorMove : colorLine, 1}}) {
        SetDrawMode(CopyMode, color);
        SetLineStyle(0, SolidLine, width);
        ScreenPolyline(move ? square : triangle);
    }
}

std::optional<TVectorRecord> ProbeReliefHeight()
{
    if (!ReliefFileHasData(ReliefFileName)) return {};
    const auto header = ReadCurrentReliefHeader();
    std::optional<TVectorRecord> cell;
    WaitMouseRelease();
    const TFreshInput fresh;
    while (MouseState() == MouseNone && UiInterrupt == 0) {
        TrackCursorQuiet();
        const auto at = ScreenToWorld(MouseX, MouseY);
        const float x = SnapXToGridColumn(header, at.x), y = SnapYToGridRow(header, at.y);
        const bool onRelief = WorkAreaRegion.Contains(MouseX, MouseY) && OnRelief(header, at.x, at.y);
        if (onRelief && cell && cell->x == x && cell->y == y) continue;
        ErasePointerLabel();
        cell.reset();
        if (!onRelief) continue;
        cell = {KindPoint, x, y, ReliefHeightAt(x, y).value_or(0)};
        ShowPointerLabel(CellText(*cell));
    }
    ErasePointerLabel();
    return MouseState() == MouseLeft ? cell : std::nullopt;
}

std::optional<float> PickReliefHeight(bool absolute)
{
    PrintStatusLine(-1, GetProgramText(2336));
    const auto cell = ProbeReliefHeight();
    RestoreButtonBar();
    WaitMouseRelease();
    if (!cell) return {};
    const auto header = ReadCurrentReliefHeader();
    return absolute ? cell->z : cell->z - HeightOfRaw(header, header.RawMin);
}

void DrawReliefPickFrame(const TReliefHeader& header, TReliefCell cell, int halfWidth, int halfHeight)
{
    const auto [x, y] = WorldToScreen(float(XOfColumn(header, cell.column)), float(YOfRow(header, header.Rows - 1 - cell.row)));
    if (!WorkAreaRegion.Contains(x - halfWidth, y - halfHeight) || !WorkAreaRegion.Contains(x + halfWidth, y + halfHeight)) return;
    SetDrawMode(XorMode, XorColor);
    DrawRectOutline(x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight);
    SetCopyMode();
}
