#include "ui/vector_painter.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "platform/dialogs.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit int PointMarkers = 0;
constinit int MaxPolygonPoints = 8000;

namespace {

// A contour that is marked as a polygon, collected while it is drawn.
TVectorArray Polygon;
constinit bool InPolygon = false;

bool StartsNextShape(const TVectorRecord& record) { return Nearest(record.z) == -10000 || Nearest(record.z) == -10001; }

void StartPolygon(const TVectorRecord& record)
{
    Polygon.assign(1, record);
    InPolygon = true;
}

void AddToPolygon(const TVectorRecord& record)
{
    if (Polygon.empty()) return;
    if (int(Polygon.size()) >= MaxPolygonPoints) {
        MarkPolygon(Polygon);
        Polygon.assign(1, TVectorRecord(Polygon.back()));      // the next piece goes on where this one ended
    }
    Polygon.push_back(record);
}

}  // namespace

bool CollectingPolygon() { return InPolygon; }

void DropPolygonBuffer()
{
    Polygon.clear();
    InPolygon = false;
}

void FlushPolygonBuffer()
{
    if (Polygon.size() > 1) MarkPolygon(Polygon);
    DropPolygonBuffer();
}

// The line was drawn already; dots in the plate's colour tell a closed shape from an open one.
void MarkPolygon(std::span<const TVectorRecord> points)
{
    if (points.empty() || !InPolygon || CurrentColorIndex == PolygonColorIndex) return;
    const int colorBefore = CurrentColorIndex;
    const auto penBefore = std::pair(WorldPenX, WorldPenY);
    const auto opBefore = LastDrawOp;
    SetPenColor(PolygonColorIndex);
    SetLineStyle(4, DottedLine, 1);
    WorldMoveTo(points[0].x, points[0].y);
    for (const TVectorRecord& point : points.subspan(1)) WorldLineTo(point.x, point.y);
    SetPenColor(colorBefore);
    SetLineStyle(0, 0, 1);
    WorldMoveTo(penBefore.first, penBefore.second);
    LastDrawOp = opBefore;
}

void DrawVectorRecord(const TVectorRecord& record)
{
    switch (record.kind) {
    case KindPoint:
        if (!StartsNextShape(record)) {
            WorldLineToPoint(record.x, record.y);
            AddToPolygon(record);
            break;
        }
        if (Polygon.size() > 1) {
            MarkPolygon(Polygon);
            StartPolygon(record);
        }
        WorldMoveTo(record.x, record.y);
        break;
    case KindContour: case KindContour28:
        FlushPolygonBuffer();
        WorldMoveTo(record.x, record.y);
        if (record.z < 0) StartPolygon(record);
        break;
    case KindLine:
        FlushPolygonBuffer();              // the dots know of points alone, and would cut off a curve
        if (LastDrawOp == DrawOpMove) DrawPointMarker(11, record.x, record.y);
        WorldLineTo(record.x, record.y);
        break;
    case KindArc: case KindPenUp:
        FlushPolygonBuffer();
        WorldMoveTo(record.x, record.y);
        break;
    default: break;
    }
}

void DrawVectorRecordPlain(const TVectorRecord& record)
{
    if (record.kind == KindPoint || record.kind == KindLine) WorldLineTo(record.x, record.y);
    if (record.kind != KindContour && record.kind != KindPenUp) return;
    DropPolygonBuffer();
    WorldMoveTo(record.x, record.y);
}

// --- a whole file --------------------------------------------------------------------------------

namespace {

struct TFilePass {
    uint8_t flags;
    bool moved = false;                        // travel shows from the second move on
    bool drills = false;                       // in a path of holes, which may have no lines to show
    std::optional<TVectorRecord> hole = {};    // where the present one begins
    float holeSize = 0;
};

void MarkSmallHole(TFilePass& pass)
{
    constexpr float fewPixels = 2;
    if (pass.hole && pass.holeSize * ScaleX < fewPixels) {
        DrawPointMarker(7, pass.hole->x, pass.hole->y);
        WorldMoveTo(WorldPenX, WorldPenY);
    }
    pass.hole.reset();
}

// An ordinary picture of a plate that isn't zoomed far beyond the window is done soon, and leaves the keys to the command.
bool DrawsFast(int flags)
{
    constexpr int ordinary = 8 | KeepLayerColors;
    const auto limit = float(GetParam(GeneralBlock).FastPathLimit), height = float(WorkBottom - WorkTop);
    const auto isNear = [&](const TVectorRecord2D& corner) {
        return std::abs((corner.x - ViewMinX) * ScaleX) < limit && std::abs(height - (corner.y - ViewMinY) * ScaleX) < limit;
    };
    return !(flags & ~ordinary) && isNear(PlateExtents.min) && isNear(PlateExtents.max);
}

void DrawTravelTo(const TVectorRecord& record, TFilePass& pass)
{
    if (!std::exchange(pass.moved, true)) return WorldMoveTo(record.x, record.y);
    const int color = CurrentColorIndex;
    SetPenColor(7);
    WorldLineTo(record.x, record.y);
    SetPenColor(color);
    LastDrawOp = DrawOpMove;
}

void DrawFileRecord(const TVectorRecord& record, TFilePass& pass)
{
    const float x = record.x, y = record.y;
    switch (record.kind) {
    case KindPoint:
        if (!StartsNextShape(record)) {
            if (pass.flags & DrawVertices) DrawPointMarker(11, WorldPenX, WorldPenY);
            DrawVectorRecord(record);
            break;
        }
        [[fallthrough]];
    case KindContour: case KindPenUp:
        MarkSmallHole(pass);
        if (pass.drills) pass.hole = record, pass.holeSize = 0;
        if (pass.flags & DrawTravel) DrawTravelTo(record, pass);
        else DrawVectorRecord(record);
        break;
    case KindLine:
        FlushPolygonBuffer();
        if (LastDrawOp == DrawOpMove && x == WorldPenX && y == WorldPenY) DrawPointMarker(PointMarkers > 1 ? 7 : 11, x, y);
        if (pass.hole) pass.holeSize = std::max(pass.holeSize, std::hypot(x - pass.hole->x, y - pass.hole->y));
        WorldLineTo(x, y);
        break;
    case KindLayer:
        if (!(pass.flags & KeepLayerColors) && x >= 0 && x < LayerCount) SetPenColor(LayerColor(std::min(Nearest(x), HighestLayer)));
        break;
    case KindToolPlunge: pass.drills |= x == 70; break;
    case KindPathEnd: MarkSmallHole(pass), pass.drills = false; break;
    case KindToolCorner:
        if (!(pass.flags & KeepPathColors)) SetPenColor(ColorIndexOfRecord(record));
        break;
    default: break;
    }
}

}  // namespace

bool AskExitDrawing() { return ShowMessageBox(ProductName(), GetProgramText(6312), TBoxIcon::Warning, TBoxButtons::YesNo) == TBoxAnswer::Yes; }

void DrawVectorFile(std::string_view file, int operation, int colorIndex, uint8_t flags)
{
    DropPolygonBuffer();
    if (file.empty() || file == DataFolder) return;
    SetLineStyle(0, 0, 1);
    SetDrawMode(operation, colorIndex);
    WorldMoveTo(0, 0);
    TFilePass pass{flags};
    const bool fast = DrawsFast(flags);
    auto in = OpenVectorFile(file);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in)) {
        for (const TVectorRecord& record : block) DrawFileRecord(record, pass);
        if ((fast && UiInterrupt != InterruptLeaves) || !EscTyped()) continue;
        AlertSound();
        if (!AskExitDrawing()) continue;
        if (ErrorCode < 1) ErrorCode = ErrorAborted;
        break;
    }
    FlushPolygonBuffer();
}

// --- marks at points -----------------------------------------------------------------------------

namespace {

void DrawPath(int x, int y, std::span<const TPixel> offsets)
{
    ScreenMoveTo(x + offsets[0].x, y + offsets[0].y);
    for (const TPixel& offset : offsets.subspan(1)) ScreenLineTo(x + offset.x, y + offset.y);
}

void DrawSquare(int x, int y, int half) { DrawRectOutline(x - half, y - half, x + half, y + half); }

void DrawPlus(int x, int y, int half)
{
    DrawLine(x - half, y, x + half + 1, y);
    DrawLine(x, y - half, x, y + half + 1);
}

void DrawDiagonalCross(int x, int y, int half)
{
    DrawLine(x - half, y - half, x + half + 1, y + half + 1);
    DrawLine(x - half, y + half, x + half + 1, y - half - 1);
}

void DrawBlock(int x, int y, int half)
{
    for (int row = -half; row <= half; row++) DrawLine(x - half, y + row, x + half, y + row);
}

void DrawFlag(int x, int y, int rows)          // below and right of the point, narrower with every row
{
    for (int row = 0; row < rows; row++) DrawLine(x + 1, y + 1 + row, x + rows - row, y + 1 + row);
}

void DrawOriginMark(int x, int y)
{
    const TColor orange = RgbColor(220, 150, 0);
    SetPenWidthRGB(3, orange);
    DrawPlus(x, y, 13);
    SetPenWidthRGB(1, orange);
    DrawFlag(x, y, 10);
}

constexpr TPixel SmallCircle[] = {{-3, 0}, {3, 0}, {3, -1}, {1, -3}, {-1, -3}, {-3, -1}, {-3, 1}, {-1, 3}, {1, 3}, {3, 1}, {3, 0}};
constexpr TPixel LargeCircle[] = {{5, 0}, {5, -2}, {2, -5}, {-2, -5}, {-5, -2}, {-5, 2}, {-2, 5}, {2, 5}, {5, 2}, {5, 0}};
constexpr TPixel Triangle[] = {{0, -3}, {3, 2}, {-3, 2}, {0, -3}};

void DrawSmallCircle(int x, int y)
{
    DrawPath(x, y, SmallCircle);
    DrawLine(x, y - 3, x, y + 3);
}

void DrawDot(int x, int y)
{
    constexpr int halves[] = {1, 2, 3, 3, 3, 2, 1};
    for (int row = 0; row < 7; row++) DrawLine(x - halves[row], y + row - 3, x + halves[row], y + row - 3);
}

void DrawMark(int kind, int x, int y)
{
    switch (kind) {
    case 0: return DrawSquare(x, y, 2);
    case 1: DrawSquare(x, y, 2); return DrawSquare(x, y, 3);
    case 2: return DrawPlus(x, y, 2);
    case 3: return DrawOriginMark(x, y);
    case 4: return DrawPath(x, y, Triangle);
    case 5: return PutGreyPixel(x, y, 9);
    case 6: return DrawDiagonalCross(x, y, 3);
    case 7: return DrawSmallCircle(x, y);
    case 8: DrawPlus(x, y, 3); return DrawDiagonalCross(x, y, 3);
    case 9: return DrawBlock(x, y, 3);
    case 10: DrawSmallCircle(x, y); return DrawPath(x, y, LargeCircle);
    case 11: return DrawLine(x, y, x + 1, y);
    case 12: return DrawBlock(x, y, 4);
    case 13: return DrawSquare(x, y, 3);
    case 14: return DrawSquare(x, y, 1);
    case 15: return DrawDot(x, y);
    default: return;
    }
}

}  // namespace

void DrawPointMarker(int kind, float x, float y)
{
    const TPixel at = WorldToScreen(x, y);
    if (at.x < WorkLeft || at.x > WorkRight || at.y < WorkTop || at.y > WorkBottom) return;
    DrawMark(kind, at.x, at.y);
    PenUp = true;                              // the screen pen stands elsewhere now
}

void DrawPathStartMarker(const TVectorRecord& record)
{
    if (record.x <= ViewMinX || record.x >= ViewMaxX || record.y <= ViewMinY || record.y >= ViewMaxY) return;
    const bool start = record.kind == KindContour || record.kind == KindPenUp;
    SetPenColor(start ? 2 : 4);
    DrawPointMarker(start ? 13 : 4, record.x, record.y);
}

void DrawSquareMarker(int halfSize, float x, float y)
{
    const TPixel at = WorldToScreen(x, y);
    DrawSquare(at.x, at.y, halfSize);
    if (halfSize > 0) DrawSquare(at.x, at.y, halfSize - 1);
}

void DrawRecordSquareMarker(const TVectorRecord& record, int halfSize) { DrawSquareMarker(halfSize, record.x, record.y); }

void DrawCrossMarker(int x, int y, int colorIndex)
{
    SetDrawMode(CopyMode, colorIndex);
    DrawPlus(x, y, 10);
    DrawFlag(x, y, 6);
}

void DrawArrowHead(const TVectorRecord& from, const TVectorRecord& to, float unitsInView)
{
    const float unit = (ViewMaxY - ViewMinY) / unitsInView, dx = to.x - from.x, dy = to.y - from.y, length = std::hypot(dx, dy);
    if (length == 0) return;
    const float alongX = unit * dx / length, alongY = unit * dy / length;
    WorldMoveTo(to.x - 2 * alongX + alongY, to.y - 2 * alongY - alongX);
    WorldLineTo(to.x, to.y);
    WorldLineTo(to.x - 2 * alongX - alongY, to.y - 2 * alongY + alongX);
    WorldMoveTo(to.x, to.y);
}

void DrawWorldLabel(std::string_view text, int colorIndex, int mode, float x, float y)
{
    TPixel at = WorldToScreen(x, y);
    at.y += mode == 1 ? -2 : -14;
    if (at.x >= WorkRight || at.y >= WorkBottom) return;
    const int width = TextWidthDialogFont(text);
    at.x += at.x + width > WorkRight ? -width - 4 : 4;
    at.y += at.y + 10 > WorkBottom ? -12 : 4;
    if (at.x + width <= WorkLeft || at.y + 9 <= WorkTop) return;
    SetFillStyle(1, ColorWhite);
    DrawRect(at.x - 1, at.y - 1, at.x + width, at.y + 9);
    SetPenColor(colorIndex);
    DrawTextDialogFont(at.x, at.y, text);
}

void DrawPointLabel(std::string_view text, int colorIndex, float x, float y) { DrawWorldLabel(text, colorIndex, 1, x, y); }

void DrawWorldRect(const TExtentsRecord& box)
{
    WorldMoveTo(box.min.x, box.min.y);
    WorldLineTo(box.max.x, box.min.y);
    WorldLineTo(box.max.x, box.max.y);
    WorldLineTo(box.min.x, box.max.y);
    WorldLineTo(box.min.x, box.min.y);
}

void DrawWorldFrame(const TVectorRecord& p1, const TVectorRecord& p2, int pattern, int style, int operation, int colorIndex)
{
    const TPixel a = WorldToScreen(p1.x, p1.y), b = WorldToScreen(p2.x, p2.y);
    SetDrawMode(operation, colorIndex);
    SetLineStyle(4, pattern, 1);
    if (style >= 1 && style <= 3) DrawRectOutline(a.x, a.y, b.x, b.y);
    if (style == 2 || style == 3) DrawRectOutline(a.x - 1, a.y + 1, b.x + 1, b.y - 1);
    if (style == 3) DrawRectOutline(a.x + 1, a.y - 1, b.x - 1, b.y + 1);
}

// --- colours -------------------------------------------------------------------------------------

int LayerColor(int layer)
{
    constexpr int colors[] = {8, 6, 2, 3, 1, 5, 14, 10, 11, 9, 13};
    if (layer < 0) return 6;
    const int slot = layer % 50 % 27;
    if (slot == 0 && PolygonColorIndex == ColorBlack) return 7;
    return slot < int(std::size(colors)) ? colors[slot] : slot + 5;
}

int LayerTextColor(int layer)
{
    constexpr int light[] = {7, 9, 10, 11, 13, 14, 27, 28, 29, 30, 31};
    return std::ranges::find(light, LayerColor(layer)) != std::end(light) ? int(ColorBlack) : 15;
}

int ColorIndexOfRGB(TColor color)
{
    constexpr TColor standard[] = {
        RgbColor(0, 0, 0), RgbColor(0, 0, 128), RgbColor(0, 128, 0), RgbColor(0, 128, 128), ~0u, RgbColor(128, 0, 128), RgbColor(128, 0, 0),
        RgbColor(192, 192, 192), RgbColor(128, 128, 128), RgbColor(0, 0, 255), RgbColor(0, 255, 0), RgbColor(0, 255, 255), RgbColor(255, 0, 0),
        RgbColor(255, 0, 255), RgbColor(255, 255, 0),
    };
    return int(std::ranges::find(standard, color) - std::begin(standard));     // 15 for any other
}

int ColorIndexOfRecord(const TVectorRecord& record) { return record.kind == KindToolCorner ? ColorIndexOfRGB(TColor(WholeOfFloat(record.z))) : 0; }
