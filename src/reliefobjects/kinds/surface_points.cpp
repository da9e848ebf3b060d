#include "reliefobjects/kinds/surface_points.h"

#include <algorithm>
#include <cmath>

#include "edit/point_input.h"
#include "relief/dialog/point_markers.h"
#include "relief/relief_settings.h"
#include "relief/view_panel.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/raw_curves.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

namespace {

constexpr int TextMove = 727, TextHeight = 1016, TextPickToType = 2134, TextPickToMove = 2135, TextPickForWheel = 2136;
constexpr int ColorOfPoints = 13, ColorOfPicked = 12;
constexpr float HeightStep = 0.1f, HighestPoint = 9999;

#pragma pack(push, 1)
struct TStoredAngles {                        // the head of a block that all 3-D views share
    uint8_t others[87];
    float tilt, turn;
};
#pragma pack(pop)

void DrawControlPointMark(const TVectorRecord& point, int colour)
{
    const auto [x, y] = WorldToScreen(point.x, point.y);
    if (!WorkAreaRegion.Contains(x - 5, y - 5) || !WorkAreaRegion.Contains(x + 5, y + 5)) return;
    const struct { int colour, half, width; } crosses[] = {{ColorWhite, 4, 3}, {colour, 3, 1}};
    HideSoftCursor();
    for (const auto& cross : crosses) {
        SetDrawMode(CopyMode, cross.colour);
        SetLineStyle(0, SolidLine, cross.width);
        DrawLine(x - cross.half, y, x + cross.half, y);
        DrawLine(x, y - cross.half, x, y + cross.half);
    }
}

TExtents3D BoxOfPoints(const TControlRows& rows)
{
    TExtents3D box{rows[0][0], rows[0][0]};
    for (const auto& row : rows)
        for (const auto& point : row) WidenExtents(box, point);
    return box;
}

TControlRows ProjectedRows(TControlRows rows)
{
    const auto view = GetParam<TStoredAngles>(ReliefPathBlock);
    const double tilt = view.tilt * Pi / 180;
    for (auto& row : rows)
        for (auto& point : row) {
            point = RotatePointAround(point, {}, float(view.turn * Pi / 180));
            point.y = float(point.y * std::cos(tilt) + point.z * std::sin(tilt));
        }
    return rows;
}

struct TPickedPoint { TVectorArray& row; TVectorRecord& point; };

std::optional<TPickedPoint> NearestControlPoint(TControlRows& rows, const TVectorRecord& at)
{
    constexpr int leastPixels = 10;
    float reach = float(std::max(CursorBoxHalf, leastPixels)) / ScaleX;
    std::optional<TPickedPoint> nearest;
    for (auto& row : rows)
        for (auto& point : row)
            if (const float distance = PointDistance(point, at); distance < reach) {
                reach = distance;
                nearest.emplace(TPickedPoint{row, point});
            }
    return nearest;
}

void MoveControlPoint(TVectorRecord& point)
{
    TPointInput input(GetProgramText(TextMove) + ':', [](TVectorRecord2D&) {});
    while (input.Waits()) input.Show(BandBetween(point, input.Cursor()));
    if (!input.Given()) return;
    const auto given = input.Point();
    point.x = given.x;
    point.y = given.y;
}

void TypeHeight(TVectorRecord& point)
{
    const auto [x, y] = WorldToScreen(point.x, point.y);
    float height = point.z;
    const int code = RunSpinBox(GetProgramText(TextHeight), std::max(x, 0) / 8 + 1, std::clamp(y - 80, 0, WorkBottom - 32) / 16, true, height,
                                -HighestPoint, HighestPoint, HeightStep, 3);
    point.z = code == LeaveMiddle ? PickReliefHeight().value_or(+point.z) : height;
}

// Seen from the front, right above its points in the view.
void DrawRowProfile(const TControlRows& rows, const TVectorArray& row, const TPopupWindowRecord& window)
{
    constexpr int margin = 3;
    const auto box = BoxOfPoints(rows);
    const float range = box.max.z - box.min.z, scale = range > 0 ? float(window.Y2 - window.Y1 - 2 * margin) / range : 1;
    std::vector<Point> line;
    for (const auto& p : row)
        line.push_back({std::clamp(WorldToScreenX(p.x), window.X1, window.X2),
                        NearestWithin(float(window.Y2 - margin) - (p.z - box.min.z) * scale, window.Y1, window.Y2)});
    FillRectRGB(window.X1, window.Y1, window.X2, window.Y2, ColorOfIndex(ColorWhite));
    DrawSunkenFrame(window.X1, window.Y1, window.X2, window.Y2);
    SetDrawMode(CopyMode, ColorOfPicked);
    ScreenPolyline(line);
}

TPopupWindowRecord ValueBoxBeside(const TVectorRecord& point)
{
    constexpr int width = 64, height = 16, gap = 4;
    const auto [x, y] = WorldToScreen(point.x, point.y);
    const int left = x + gap + width > WorkRight ? x - gap - width : x + gap, top = y - gap - height < WorkTop ? y + gap : y - gap - height;
    return {left, left + width, top, top + height};
}

void WheelHeight(const TControlRows& rows, const TPickedPoint& picked, bool spline, const std::function<void()>& show)
{
    TPopupWindowRecord profile(0, WorkRight, 0, WorkTop - 1), value = ValueBoxBeside(picked.point);
    OpenPopupWindow(profile);
    const auto draw = [&] {
        HideSoftCursor();
        DrawRowProfile(rows, spline ? SmoothPolyline(picked.row, SplineSteps) : picked.row, profile);
        FillRectRGB(value.X1, value.Y1, value.X2, value.Y2, ColorOfIndex(ColorWhite));
        DrawTextDialogFont(value.X1 + 3, value.Y1 + 2, RealToText(0, 3, picked.point.z));
    };
    draw();
    WaitMouseRelease();
    ClearWheelStep();
    const TFreshInput fresh;
    for (float height = picked.point.z; MouseState() == MouseNone && UiInterrupt == 0;) {
        TrackCursorQuiet();
        if (!ApplyWheelStep(height, HeightStep)) continue;
        picked.point.z = height = std::clamp(height, -HighestPoint, HighestPoint);
        show();
        draw();
    }
}

}  // namespace

void DrawControlPointMarks(const TControlRows& rows)
{
    for (const auto& row : rows)
        for (const auto& point : row) DrawControlPointMark(point, ColorOfPoints);
}

void DrawSurfacePreview3D(const TControlRows& rows, const TScreenRegion& box)
{
    constexpr int inset = 4, margin = 10;
    constexpr float leastSide = 0.001f;
    HideSoftCursor();
    FillRectRGB(box.x1 + inset, box.y1 + inset, box.x2 - inset, box.y2 - inset, ColorOfIndex(ColorLightGrey));
    DrawSunkenFrame(box.x1 + inset, box.y1 + inset, box.x2 - inset, box.y2 - inset);
    if (rows.empty()) return;

    const auto projected = ProjectedRows(rows);
    const auto extents = BoxOfPoints(projected);
    const auto centre = MidpointRecord(extents.min, extents.max);
    const float scale = std::min(float(box.x2 - box.x1 - 2 * margin) / std::max(extents.max.x - extents.min.x, leastSide),
                                 float(box.y2 - box.y1 - 2 * margin) / std::max(extents.max.y - extents.min.y, leastSide));
    const auto draw = [&](const TVectorArray& points) {
        std::vector<Point> line;
        for (const auto& p : points)
            line.push_back({NearestWithin((box.x1 + box.x2) / 2.0 + (p.x - centre.x) * scale, box.x1, box.x2),
                            NearestWithin((box.y1 + box.y2) / 2.0 - (p.y - centre.y) * scale, box.y1, box.y2)});
        ScreenPolyline(line);
    };
    SetDrawMode(CopyMode, ColorBlack);
    for (const auto& row : projected) draw(row);
    for (size_t column = 0; column < projected[0].size(); column++) draw(ControlColumn(projected, column));
}

void EditSurfaceViewAngles()
{
    const auto before = GetParam<TStoredAngles>(ReliefPathBlock);
    TViewAngles view{before.turn, before.tilt};
    if (View3DDialog(view) == ViewCancelled) return;
    auto stored = GetParam<TStoredAngles>(ReliefPathBlock);
    stored.turn = view.turn;
    stored.tilt = view.tilt;
    PutParam(ReliefPathBlock, stored);
}

void EditControlPoints(TControlRows& rows, TPointEdit edit, bool spline, const std::function<void()>& show)
{
    const int prompt = edit == MovePoint ? TextPickToMove : edit == WheelPointHeight ? TextPickForWheel : TextPickToType;
    for (;;) {
        WaitMouseRelease();
        const auto at = AskPoint(GetProgramText(prompt));
        if (at.kind != KindPoint) break;
        const auto picked = NearestControlPoint(rows, {KindPoint, at.x, at.y});
        if (!picked) continue;
        DrawControlPointMark(picked->point, ColorOfPicked);
        if (edit == MovePoint) MoveControlPoint(picked->point);
        else if (edit == TypePointHeight) TypeHeight(picked->point);
        else WheelHeight(rows, *picked, spline, show);
        show();
    }
    RestoreButtonBar();
}
