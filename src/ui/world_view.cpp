#include "ui/world_view.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "services/current_command.h"
#include "services/number_format.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

constinit float ScaleX = 1, ScaleY = 1;
constinit float ViewMinX = 0, ViewMinY = 0, ViewMaxX = 40, ViewMaxY = 30;
constinit int ZoomMargin = 8;
constinit TExtentsRecord LastZoomExtents{};
constinit float WorldPenX = 0, WorldPenY = 0;
constinit bool PenUp = true;
constinit uint8_t LastDrawOp = DrawOpMove;
constinit TVectorRecord2D CursorWorldPos{};
constinit float GridX = 0, GridY = 0;
constinit bool GridShown = false;
constinit bool WheelZoomOn = true, CursorZoomAllowed = true;
constinit int HoverHintIndex = -1;

namespace {

constexpr float ZoomStep = 1.5f, SmallestHalfView = 0.001f, LargestHalfView = 2e6f;
constexpr float FarthestPixel = 32000;
constexpr int SmallestGrid = 4;                // pixels between two dots
constexpr float SmallestGridStep = 0.00011f;   // millimetres

double ScreenX(float x) { return std::rint((double(x) - ViewMinX) * ScaleX) + WorkLeft; }
double ScreenY(float y) { return WorkBottom - std::rint((double(y) - ViewMinY) * ScaleY); }
double Within(double pixel, double farthest) { return std::fmax(-farthest, std::fmin(pixel, farthest)); }   // also what is no number

}  // namespace

// --- millimetres and pixels ----------------------------------------------------------------------

TPixel WorldToScreen(float x, float y)
{
    return {Nearest(Within(ScreenX(x), FarthestPixel)), Nearest(Within(ScreenY(y), FarthestPixel))};
}

int WorldToScreenX(float x) { return int(Within(ScreenX(x), 2e9)); }
int WorldToScreenY(float y) { return int(Within(ScreenY(y), 2e9)); }

TVectorRecord2D ScreenToWorld(int x, int y)
{
    return {0, float((x - WorkLeft) / double(ScaleX) + ViewMinX), float((WorkBottom - y) / double(ScaleY) + ViewMinY)};
}

// --- the world pen -------------------------------------------------------------------------------

namespace {

enum TSide { SideLeft = 1, SideRight = 2, SideBelow = 4, SideAbove = 8 };

int SidesOf(TWorldPoint p)
{
    return (p.x < ViewMinX ? SideLeft : 0) | (p.x > ViewMaxX ? SideRight : 0)
        | (p.y < ViewMinY ? SideBelow : 0) | (p.y > ViewMaxY ? SideAbove : 0);
}

TWorldPoint CutAtSide(TWorldPoint a, TWorldPoint b, int sides)
{
    const auto atX = [&](float x) { return TWorldPoint{x, float(a.y + (double(b.y) - a.y) * (double(x) - a.x) / (double(b.x) - a.x))}; };
    const auto atY = [&](float y) { return TWorldPoint{float(a.x + (double(b.x) - a.x) * (double(y) - a.y) / (double(b.y) - a.y)), y}; };
    return sides & SideLeft ? atX(ViewMinX) : sides & SideRight ? atX(ViewMaxX) : sides & SideBelow ? atY(ViewMinY) : atY(ViewMaxY);
}

}  // namespace

bool ClipSegmentToView(TWorldPoint& start, TWorldPoint& end)
{
    int startSides = SidesOf(start), endSides = SidesOf(end);
    if (startSides) PenUp = true;
    // Four cuts are enough; a point that rounding keeps outside after them lies on the edge.
    for (int cuts = 0; (startSides | endSides) && cuts < 4; cuts++) {
        if (startSides & endSides) return false;
        const TWorldPoint cut = CutAtSide(start, end, startSides ? startSides : endSides);
        if (startSides) startSides = SidesOf(start = cut);
        else endSides = SidesOf(end = cut);
    }
    return true;
}

void WorldMoveTo(float x, float y)
{
    WorldPenX = x;
    WorldPenY = y;
    PenUp = true;
    LastDrawOp = DrawOpMove;
}

void WorldLineTo(float x, float y)
{
    TWorldPoint start{WorldPenX, WorldPenY}, end{x, y};
    WorldPenX = x;
    WorldPenY = y;
    LastDrawOp = DrawOpLine;
    if (!ClipSegmentToView(start, end)) return;
    if (std::exchange(PenUp, false)) ScreenMoveTo(WorldToScreenX(start.x), WorldToScreenY(start.y));
    ScreenLineTo(WorldToScreenX(end.x), WorldToScreenY(end.y));
}

void WorldLineToPoint(float x, float y)
{
    if (LastDrawOp != DrawOpMove || x != WorldPenX || y != WorldPenY) return WorldLineTo(x, y);
    if (PointMarkers > 0) DrawPointMarker(CollectingPolygon() ? 10 : 7, x, y);
    WorldMoveTo(x, y);
    LastDrawOp = DrawOpLine;
}

// --- zooming -------------------------------------------------------------------------------------

namespace {

void SetView(float scale, float minX, float minY, float maxX, float maxY)
{
    ScaleX = ScaleY = scale;
    ViewMinX = minX;
    ViewMinY = minY;
    ViewMaxX = maxX;
    ViewMaxY = maxY;
}

void FitView(const TExtentsRecord& box)
{
    const float width = float(WorkRight - WorkLeft), height = float(WorkBottom - WorkTop);
    if (width < 10 || height < 10) return SetView(1, 0, 0, 1, 1);
    const float size = std::max((box.max.x - box.min.x) * height / width, box.max.y - box.min.y);
    if (!(size > 0.001f)) return SetView(1, 0, 0, 40, 30);
    const float scale = (height - float(ZoomMargin)) / std::min(size, 2 * LargestHalfView), margin = float(ZoomMargin / 2) / scale;
    const float minX = box.min.x - margin, minY = box.min.y - margin;
    SetView(scale, minX, minY, width / scale + minX, height / scale + minY);
    LastZoomExtents = box;
}

TExtentsRecord BoxAroundCursor(float halfWidth, float halfHeight)
{
    const float x = CursorWorldPos.x, y = CursorWorldPos.y;
    return {{KindBoxMin, x - halfWidth, y - halfHeight}, {KindBoxMax, x + halfWidth, y + halfHeight}};
}

void PutPointerOnCursorPosition()
{
    const TPixel at = WorldToScreen(CursorWorldPos.x, CursorWorldPos.y);
    SetMousePos(std::clamp(at.x, WorkLeft, std::max(WorkLeft, WorkRight)), std::clamp(at.y, WorkTop, std::max(WorkTop, WorkBottom)));
}

bool RedrawsAfterZoom(int mode)
{
    constexpr int modes[] = {
        ModeLayers, ModeDrawing, ModeStampPaths, ModeDrawingOverRelief, ModeRelief, ModeReliefInGrey, ModeDrawingOverScan, ModeDrawingOverPicture,
        ModeEmpty, ModeScan,
    };
    return std::ranges::find(modes, mode) != std::end(modes);
}

}  // namespace

void ZoomToExtents(const TExtentsRecord& box)
{
    FitView(box);
    WorldPenX = WorldPenY = 0;
    PenUp = true;
    ToolRadiusPx = Nearest(ToolRadiusMM * ScaleX);
    BuildToolCircleTable();
    ClearWorkArea();
}

void ZoomAtCursor(bool inwards)
{
    if (!CursorZoomAllowed || ActiveModule == ModuleView3D || ActiveModule == ModulePathSelection) return;
    if (GraphicMode == ModeFileOnGrid) return;
    if (PaintNotifyProc) PaintNotifyProc();   // a hint would put its old background back into the new picture
    const auto zoomed = [inwards](float size) { return std::clamp(inwards ? size / 2 / ZoomStep : size / 2 * ZoomStep, SmallestHalfView, LargestHalfView); };
    ZoomToExtents(BoxAroundCursor(zoomed(ViewMaxX - ViewMinX), zoomed(ViewMaxY - ViewMinY)));
    if (RedrawsAfterZoom(GraphicMode)) {
        if (RedrawProc) RedrawProc();
    } else if (GraphicMode != ModeFile && GraphicMode != ModeStampTracks) {
        return;
    }
    PutPointerOnCursorPosition();
    UiInterrupt = InterruptRedrawn;
}

void HandleMouseWheel()
{
    const int delta = std::exchange(WheelDelta, 0);
    if (WheelZoomOn && delta != 0) ZoomAtCursor(delta > 0);
}

void PanAtEdge()
{
    HideSoftCursor();
    if (PaintNotifyProc) PaintNotifyProc();
    const float dx = CursorWorldPos.x - (ViewMinX + ViewMaxX) / 2, dy = CursorWorldPos.y - (ViewMinY + ViewMaxY) / 2;
    const auto [min, max] = LastZoomExtents;   // the view itself would get a margin each time
    ZoomToExtents({{KindBoxMin, min.x + dx, min.y + dy}, {KindBoxMax, max.x + dx, max.y + dy}});
    if (RedrawProc) RedrawProc();
    PutPointerOnCursorPosition();
    Delay(100);
}

// --- the grid ------------------------------------------------------------------------------------

namespace {

// Pixels strictly between low and high where a multiple of the step lies.
std::vector<int> GridPixels(float viewMin, float step, float scale, int low, int high, auto&& pixelOf)
{
    std::vector<int> pixels;
    const double first = std::rint(viewMin / double(step));
    for (int k = 0;; k++) {
        const double distance = ((first + k) * step - viewMin) * scale;
        if (distance > high - low) return pixels;
        const int pixel = pixelOf(Nearest(distance));
        if (pixel > low && pixel < high) pixels.push_back(pixel);
    }
}

float NearestMultiple(float value, float step) { return float(std::rint(value / double(step)) * step); }

}  // namespace

void DrawGrid()
{
    GridShown = GridX > SmallestGridStep && GridY > SmallestGridStep && GridX * ScaleX > SmallestGrid && GridY * ScaleY > SmallestGrid;
    if (!GridShown) return;
    const auto columns = GridPixels(ViewMinX, GridX, ScaleX, WorkLeft, WorkRight, [](int pixel) { return WorkLeft + pixel; });
    const auto rows = GridPixels(ViewMinY, GridY, ScaleY, WorkTop, WorkBottom, [](int pixel) { return WorkBottom - pixel; });
    for (const int y : rows)
        for (const int x : columns) PutGreyPixel(x, y, 8);
}

// --- the polling pass ----------------------------------------------------------------------------

namespace {

void ReadMouseAndKey()
{
    TPixel mouse = ReadMouse();
    if (UiInterrupt == InterruptLeaves) MouseButtons = MouseRight;
    ExtendedKeyFlag = false;
    if (!TypingText && KeyWaiting()) TranslateKey(mouse.x, mouse.y);
    else LastKey = NoKey;
}

constinit bool GridCatches = true;

void SnapToGrid(TPixel& mouse)
{
    if (!GridCatches) return;
    CursorWorldPos.x = NearestMultiple(CursorWorldPos.x, GridX);
    CursorWorldPos.y = NearestMultiple(CursorWorldPos.y, GridY);
    mouse = WorldToScreen(CursorWorldPos.x, CursorWorldPos.y);
}

bool PlateLeadsOverEdge(TPixel mouse)
{
    const auto& [min, max] = PlateExtents;
    return (mouse.x <= WorkLeft + 2 && min.x < ViewMaxX) || (mouse.x >= WorkRight - 2 && max.x > ViewMinX)
        || (mouse.y >= WorkBottom - 2 && min.y < ViewMaxY) || (mouse.y <= WorkTop + 2 && max.y > ViewMinY);
}

void ShowCoordinate(int x, float value)
{
    const int whole = Nearest(value), decimals = whole >= 1000 ? 2 : whole >= 100 ? 3 : whole >= 10 ? 4 : 5;
    SetPenColor(ColorBlack);
    DrawTextHighlighted(x, ReadoutTop + 4, RealToText(8, decimals, value).substr(0, 10));
}

void ShowCoordinates(TPixel mouse)
{
    if (HoverHintIndex >= 0 || CursorKind == CursorArrow) return;
    const bool anew = !CursorShown;
    if (anew) DrawCoordinateBox(true);
    const bool newX = anew || mouse.x != CursorX, newY = anew || mouse.y != CursorY;
    if (newX) ShowCoordinate(SidePanelX + 16, CursorWorldPos.x);
    if (newY) ShowCoordinate(SidePanelX + 88, CursorWorldPos.y);
    SetCopyMode();
}

void MoveCursor(TPixel mouse)
{
    if (CursorShown && mouse == TPixel{CursorX, CursorY}) return;
    HideSoftCursor();
    DrawSoftCursor(mouse.x, mouse.y);
    CursorX = mouse.x;
    CursorY = mouse.y;
}

}  // namespace

TFreeCursor::TFreeCursor(bool picks) : before(GridCatches) { GridCatches = GridCatches && !picks; }
TFreeCursor::~TFreeCursor() { GridCatches = before; }

TPixel LocateCursor()
{
    TPixel mouse{MouseX, MouseY};
    CursorWorldPos = ScreenToWorld(mouse.x, mouse.y);
    if (GridShown && CursorKind != CursorArrow && mouse.x < WorkRight && mouse.y >= WorkTop) SnapToGrid(mouse);
    return mouse;
}

void TrackCursor()
{
    ReadMouseAndKey();
    LocateCursor();
    HandleMouseWheel();
    const TPixel mouse = LocateCursor();        // a zoom has moved the pointer
    if (!TypingText && !ShiftKeyUp() && PlateLeadsOverEdge(mouse)) PanAtEdge();
    ShowCoordinates(mouse);
    MoveCursor(mouse);
}

void TrackCursorQuiet()
{
    ReadMouseAndKey();
    TPixel mouse{MouseX, MouseY};
    CursorWorldPos = ScreenToWorld(mouse.x, mouse.y);
    if (GridShown && (CursorKind & 127) != CursorArrow && mouse.x < SidePanelX && mouse.y >= TopBarHeight) SnapToGrid(mouse);
    MoveCursor(mouse);
}

void DrawCoordinateBox(bool withLabels)
{
    const int top = ReadoutTop;
    FillRectRGB(SidePanelX, top, ScreenMaxX, top + 16, LightenRGB(ColorScheme.Bar, 10));
    SetPenColor(ColorWhite);
    DrawLine(SidePanelX + 1, top + 15, SidePanelX + 1, top);
    DrawLine(SidePanelX + 1, top, ScreenMaxX - 1, top);
    SetPenColor(ColorBlack);
    DrawLine(SidePanelX + 2, top + 17, ScreenMaxX, top + 17);
    DrawLine(ScreenMaxX, top + 17, ScreenMaxX, top + 1);
    if (!withLabels) return;
    DrawTextHighlighted(SidePanelX + 8, top + 4, "X");
    DrawTextHighlighted(SidePanelX + 80, top + 4, "Y");
}

bool CursorOverSideMenus()
{
    const auto over = [](const TScreenRegion& region) {
        return CursorX >= region.x1 + 10 && CursorX <= region.x2 && CursorY >= region.y1 && CursorY <= region.y2;
    };
    switch (MenuLayoutMode) {
    case 1: return over(SideMenuRegion);
    case 2: return over(TabPanelRegion);
    case 3: return over(SideMenuRegion) || over(TabPanelRegion);
    default: return false;
    }
}
