#include "store/overview_window.h"

#include <algorithm>
#include <cmath>

#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/frame_and_tracks.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

// --- the overview --------------------------------------------------------------------------------

namespace {

constexpr int ColorPresentView = ColorRed, ColorFrame = 13;

struct TFrame {                               // what the view will show, around its centre
    float x = 0, y = 0, halfWidth = 0, halfHeight = 0;
    bool operator==(const TFrame&) const = default;
};

TFrame FrameOf(const TExtentsRecord& box)
{
    return {(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, (box.max.x - box.min.x) / 2, (box.max.y - box.min.y) / 2};
}

TExtentsRecord BoxOf(const TFrame& f)
{
    return {{KindBoxMin, f.x - f.halfWidth, f.y - f.halfHeight}, {KindBoxMax, f.x + f.halfWidth, f.y + f.halfHeight}};
}

TFrame FirstFrame()                           // the view as it is, or a corner of the plate when that shows nearly all
{
    const auto plate = FrameOf(PlateExtents), view = FrameOf(LastZoomExtents);
    if (view.halfWidth <= 0.8f * plate.halfWidth && view.halfHeight <= 0.8f * plate.halfHeight) return view;
    const float width = plate.halfWidth / 2.5f, height = plate.halfHeight / 2.5f;
    return {PlateExtents.min.x + width, PlateExtents.max.y - height, width, height};
}

// Row by row over the plate; what reaches beyond it by less than a twentieth still counts as inside.
void StepForward(TFrame& f)
{
    constexpr float most = 0.9f;
    f.x += 2 * f.halfWidth;
    if (f.x - most * f.halfWidth < PlateExtents.max.x) return;
    f.x = PlateExtents.min.x + f.halfWidth;
    f.y -= 2 * f.halfHeight;
    if (f.y + most * f.halfHeight <= PlateExtents.min.y) f.y = PlateExtents.max.y - f.halfHeight;
}

void StepBack(TFrame& f)
{
    constexpr float most = 0.9f;
    f.x -= 2 * f.halfWidth;
    if (f.x + most * f.halfWidth > PlateExtents.min.x) return;
    f.x = PlateExtents.max.x - f.halfWidth;
    f.y += 2 * f.halfHeight;
    if (f.y - most * f.halfHeight >= PlateExtents.max.y) f.y = PlateExtents.min.y + f.halfHeight;
}

void Resize(TFrame& f, float factor)
{
    const auto plate = FrameOf(PlateExtents);
    f.halfWidth = std::clamp(f.halfWidth * factor, 0.05f * plate.halfWidth, 2 * plate.halfWidth);
    f.halfHeight = std::clamp(f.halfHeight * factor, 0.05f * plate.halfHeight, 2 * plate.halfHeight);
}

void ApplyKey(TFrame& f, const TFieldInput& input)
{
    if (!input.Extended) {
        if (input.Key == '\t' || input.Key == ' ') StepForward(f);
        if (input.Key == '+') Resize(f, 1.1f);
        if (input.Key == '-') Resize(f, 0.9f);
        return;
    }
    if (input.Key == KeyRight || input.Key == KeyDown || input.Key == KeyPageDown) StepForward(f);
    if (input.Key == KeyLeft || input.Key == KeyUp || input.Key == KeyPageUp) StepBack(f);
}

void XorFrame(const TFrame& f)                // a second time erases it
{
    const auto box = BoxOf(f);
    const auto topLeft = WorldToScreen(box.min.x, box.max.y), bottomRight = WorldToScreen(box.max.x, box.min.y);
    SetDrawMode(XorMode, ColorFrame);
    for (const int i : {0, 1}) DrawRectOutline(topLeft.x + i, topLeft.y + i, bottomRight.x - i, bottomRight.y - i);
    SetCopyMode();
}

void DrawOverview()
{
    const auto draw = [](std::string_view file, int color) { DrawVectorFile(file, CopyMode, color, KeepPathColors | KeepLayerColors); };
    const int arcs = ArcResolution, curves = CurveDivisions;
    ArcResolution = CurveDivisions = 3;                    // small letters need no more
    DrawPlate(true);
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (layer != CurrentLayer && LayerActive[layer]) draw(LayerFileName(layer), LayerColor(layer));
    DrawingTexts.drawLegible();
    if (LayerActive[CurrentLayer]) draw(CurrentLayerFile(), CurrentLayerColor());
    if (SelectionActive) draw(SelectionFile, ColorSelected);
    ArcResolution = arcs, CurveDivisions = curves;
}

// The frame follows the pointer until a button ends it. False: the view stays as it is.
bool MoveFrame(TFrame& frame, const TScreenRegion& cancelButton)
{
    const auto origin = CurrentViewport().origin;
    TPixel pointer{MouseX, MouseY};
    const TFreshInput fresh;
    XorFrame(frame);
    for (;;) {
        const auto input = ReadFieldInput();
        if (input.Mouse != MouseNone) return input.Mouse == MouseLeft && !cancelButton.Contains(MouseX, MouseY);
        if (LeavingCodeOf(input) == LeaveCancel) return false;
        if (input.Key == '\r' && !input.Extended) return true;
        auto next = frame;
        if (input.Key != 0) {
            ApplyKey(next, input);
            const auto centre = WorldToScreen(next.x, next.y);
            SetMousePos(pointer.x = centre.x + origin.x, pointer.y = centre.y + origin.y);
        } else if ((MouseX != pointer.x || MouseY != pointer.y) && WorkAreaRegion.Contains(MouseX - origin.x, MouseY - origin.y)) {
            pointer = {MouseX, MouseY};
            const auto place = ScreenToWorld(pointer.x - origin.x, pointer.y - origin.y);
            next.x = place.x, next.y = place.y;
        }
        if (next == frame) continue;
        XorFrame(frame);
        XorFrame(frame = next);
    }
}

}  // namespace

void OverviewWindowCommand()
{
    constexpr int smallest = 10, title = 28;
    const int width = (WorkRight - WorkLeft) / 4, height = (WorkBottom - WorkTop) / 4;
    const auto plate = FrameOf(PlateExtents);
    if (width <= smallest || height <= smallest || !(plate.halfWidth > 0 && plate.halfHeight > 0)) return;

    const TModalScreen modal(false);
    const int left = (WorkLeft + WorkRight - width) / 2 - 4, top = (WorkTop + WorkBottom - height) / 2;
    TPopupWindowRecord window(left, left + width + 8, top, top + height + 32);
    OpenPopupWindow(window);
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(1459));
    TScreenRegion cancelButton{.Used = true};
    PlaceIconButton(cancelButton, window.X2 - 26, window.Y1 + 4, "Abbruch");

    auto frame = FirstFrame();
    TViewWindowRecord view;
    OpenViewWindow(view, window.X1, window.Y1 + title, window.X2, window.Y2, PlateExtents);
    DrawOverview();
    XorWorldBox(BoxOf(frame), ColorPresentView);
    WaitMouseRelease();
    const bool chosen = MoveFrame(frame, cancelButton);
    CloseViewWindow(view);
    ClosePopupWindow(window);
    if (chosen) RedrawToExtentsInMode(BoxOf(frame), ModeDrawing);
    WaitMouseRelease();
}

// --- the plate under the hand --------------------------------------------------------------------

namespace {

void XorPlate(float dx, float dy)
{
    const auto a = WorldToScreen(PlateExtents.min.x + dx, PlateExtents.min.y + dy), b = WorldToScreen(PlateExtents.max.x + dx, PlateExtents.max.y + dy);
    HideSoftCursor();
    SetDrawMode(XorMode, XorColor);
    DrawRectOutline(a.x, b.y, b.x, a.y);
    DrawLine(a.x, a.y, b.x, b.y);
    DrawLine(a.x, b.y, b.x, a.y);
    SetCopyMode();
}

bool OnPlate(const TVectorRecord2D& p)
{
    return p.x >= PlateExtents.min.x && p.x <= PlateExtents.max.x && p.y >= PlateExtents.min.y && p.y <= PlateExtents.max.y;
}

bool WaitForGrip()                            // false: the user thought better of it
{
    const TFreshInput fresh;
    do TrackCursor();
    while (UiInterrupt == 0 && MouseState() != MouseRight && (MouseState() == MouseNone || !WorkAreaRegion.Contains(CursorX, CursorY)));
    while (MouseState() == MouseLeft && !OnPlate(CursorWorldPos)) TrackCursor();
    return MouseState() == MouseLeft;
}

}  // namespace

TExtentsRecord ShiftedView(float dx, float dy)            // not of what shows now: zooming adds a margin each time
{
    const auto [min, max] = LastZoomExtents;
    return {{KindBoxMin, min.x + dx, min.y + dy}, {KindBoxMax, max.x + dx, max.y + dy}};
}

void PanViewCommand(bool pressed)
{
    if (!pressed) WaitMouseRelease();
    if (!WaitForGrip()) return;
    const auto start = CursorWorldPos;
    auto now = start;
    XorPlate(0, 0);
    while (MouseState() != MouseNone) {
        TrackCursorQuiet();
        if (CursorWorldPos.x == now.x && CursorWorldPos.y == now.y) continue;
        XorPlate(now.x - start.x, now.y - start.y);
        now = CursorWorldPos;
        XorPlate(now.x - start.x, now.y - start.y);
    }
    const float dx = now.x - start.x, dy = now.y - start.y;
    XorPlate(dx, dy);
    RedrawToExtentsInMode(ShiftedView(-dx, -dy), ModeDrawing);
}
