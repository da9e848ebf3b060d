#include "vectorops/selection_handles.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "screen/command_input.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/world_view.h"
#include "vectorops/cursor_preview.h"
#include "vectorops/transform_dialog.h"
#include "vectorops/transform_selection.h"

namespace {

constexpr int HandleSize = 9, CentreCode = 5;
constexpr float NoSize = 0.0001f;

// Handles have the codes of ReferencePointOfBox.
constexpr int SideInX(int code) { return (code - 1) % 3 - 1; }     // -1 left, 0 middle, 1 right
constexpr int SideInY(int code) { return 1 - (code - 1) / 3; }     // -1 bottom, 1 top
constexpr int OppositeOf(int code) { return BoxPointCount + 1 - code; }

constinit std::optional<TExtentsRecord> BoxWithHandles;

TScreenRegion HandleRegion(const TExtentsRecord& box, int code)
{
    const auto place = ReferencePointOfBox(box, code);
    const TPixel at = WorldToScreen(place.x, place.y);
    const int x = at.x - HandleSize / 2 + SideInX(code) * (HandleSize / 2 + 1), y = at.y - HandleSize / 2 - SideInY(code) * (HandleSize / 2 + 1);
    const bool shows = WorkAreaRegion.Contains(x, y) && WorkAreaRegion.Contains(x + HandleSize - 1, y + HandleSize - 1);
    return {shows && code != CentreCode, x, y, x + HandleSize - 1, y + HandleSize - 1};
}

void FlipHandles(const TExtentsRecord& box)
{
    HideSoftCursor();
    SetDrawMode(XorMode, XorColorIndex);
    SetLineStyle(0, SolidLine, 1);
    for (int code = 1; code <= BoxPointCount; code++) {
        const auto square = HandleRegion(box, code);
        for (int y = square.y1; square.Used && y <= square.y2; y++) DrawLine(square.x1, y, square.x2, y);
    }
    SetCopyMode();
}

void UpdateSelectionHandles()
{
    BoxWithHandles.reset();
    const auto box = VectorArrayExtents(ReadVectorFile(SelectionFile));
    if (box.min.x > box.max.x) return;
    BoxWithHandles = box;
    FlipHandles(box);
}

void ClearSelectionHandles()
{
    const auto box = std::exchange(BoxWithHandles, std::nullopt);
    if (box && !SelectionHandlesPending) FlipHandles(*box);        // else a redraw has wiped them
    SelectionHandlesPending = true;
}

// The centre's code for all that lies within the box, 0 for what is beside it.
int HandleAt(const TExtentsRecord& box, int x, int y)
{
    const bool scales = WidthOf(box) >= NoSize && HeightOf(box) >= NoSize;
    for (int code = 1; code <= BoxPointCount; code++)
        if (const auto square = HandleRegion(box, code); square.Used && square.Contains(x, y)) return scales ? code : CentreCode;
    const TPixel topLeft = WorldToScreen(box.min.x, box.max.y), bottomRight = WorldToScreen(box.max.x, box.min.y);
    return TScreenRegion{true, topLeft.x, topLeft.y, bottomRight.x, bottomRight.y}.Contains(x, y) ? CentreCode : 0;
}

// About the opposite side; a corner keeps the proportions.
TPointTransform ScaledToCursor(const TExtentsRecord& box, int code)
{
    auto cursor = CursorWorldPos;
    SnapToGuideLines(cursor);
    const auto handle = ReferencePointOfBox(box, code), fixed = ReferencePointOfBox(box, OppositeOf(code));
    float x = SideInX(code) ? (cursor.x - fixed.x) / (handle.x - fixed.x) : 1;
    float y = SideInY(code) ? (cursor.y - fixed.y) / (handle.y - fixed.y) : 1;
    if (SideInX(code) && SideInY(code)) x = y = std::abs(x) < std::abs(y) ? x : y;
    return {ScalePoints, x, y, fixed.x, fixed.y};
}

// The selection follows the cursor, with Ctrl along one axis.
TPointTransform MovedToCursor(const TExtentsRecord& box, const TVectorRecord2D& start)
{
    float dx = CursorWorldPos.x - start.x, dy = CursorWorldPos.y - start.y;
    if (!CtrlKeyUp()) (std::abs(dx) < std::abs(dy) ? dx : dy) = 0;
    const TExtentsRecord moved{{KindBoxMin, box.min.x + dx, box.min.y + dy}, {KindBoxMax, box.max.x + dx, box.max.y + dy}};
    auto caught = moved;
    SnapBoxToGuideLines(caught);
    return {MovePoints, dx + (caught.min.x - moved.min.x), dy + (caught.min.y - moved.min.y)};
}

// Nothing: it was a click, or the drag was cancelled.
std::optional<TPointTransform> Drag(const TExtentsRecord& box, int code)
{
    constexpr int tremble = 2;                // pixels that a click may move
    LocateCursor();                           // in steps of the grid, unlike the click that picked the handle
    const auto start = CursorWorldPos;
    const TPixel pressed{MouseX, MouseY};
    const auto shape = PreviewOf(ReadVectorFile(SelectionFile));
    std::optional<TPointTransform> change;
    TRubberBand band;
    for (TrackCursor(); MouseState() == MouseLeft; TrackCursor()) {
        if (!change && std::max(std::abs(MouseX - pressed.x), std::abs(MouseY - pressed.y)) <= tremble) continue;
        change = code == CentreCode ? MovedToCursor(box, start) : ScaledToCursor(box, code);
        auto lines = shape;
        TransformRecords(*change, lines);
        band.Show(std::move(lines));
    }
    if (MouseState() == MouseNone) return change;
    WaitMouseRelease();
    return {};
}

bool HitSelectionHandle(int flags)
{
    if (!BoxWithHandles || !ShiftKeyUp() || MouseState() != MouseLeft) return false;
    const auto box = *BoxWithHandles;
    const int code = HandleAt(box, MouseX, MouseY);
    if (code == 0) return false;
    ClearSelectionHandles();
    if (const auto change = Drag(box, code)) TransformSelectionFile({*change}, flags);
    return true;
}

}  // namespace

void ConnectSelectionHandles()
{
    BoxWithHandles.reset();
    SelectionHandles = {UpdateSelectionHandles, ClearSelectionHandles, [] { return HitSelectionHandle(0); }};
}

void RunSelectionHandles()
{
    ClearSelectionHandles();
    do {
        if (std::exchange(SelectionHandlesPending, false)) UpdateSelectionHandles();
        TrackCursor();
        if (!ExtendedKeyFlag && (LastKey == '\t' || LastKey == ' ')) {
            ClearSelectionHandles();
            ApplyTransformDialog(false);
        }
        HitSelectionHandle(ChangeWithoutUndo);
    } while (MouseState() != MouseRight && UiInterrupt != InterruptLeaves);
    ClearSelectionHandles();
}
