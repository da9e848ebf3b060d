#include "reliefobjects/kinds/surface_points.h"

#include <algorithm>
#include <cmath>

#include "relief/view_panel.h"
#include "services/parameter_store.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/raw_curves.h"
#include "store/relief_path_settings.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_window.h"
#include "ui/world_view.h"

namespace {

constexpr int ColorOfPoints = 13;

void DrawControlPointMark(const TVectorRecord& point)
{
    const auto [x, y] = WorldToScreen(point.x, point.y);
    if (!WorkAreaRegion.Contains(x - 5, y - 5) || !WorkAreaRegion.Contains(x + 5, y + 5)) return;
    const struct { int color, half, width; } crosses[] = {{ColorWhite, 4, 3}, {ColorOfPoints, 3, 1}};
    HideSoftCursor();
    for (const auto& cross : crosses) {
        SetDrawMode(CopyMode, cross.color);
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
    const auto view = GetParam(ReliefPathBlock);
    const double tilt = view.Tilt * Degree;
    for (auto& row : rows)
        for (auto& point : row) {
            point = RotatePointAround(point, {}, Radians(view.Turn));
            point.y = float(point.y * std::cos(tilt) + point.z * std::sin(tilt));
        }
    return rows;
}

}  // namespace

void DrawControlPointMarks(const TControlRows& rows)
{
    for (const auto& row : rows)
        for (const auto& point : row) DrawControlPointMark(point);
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
        std::vector<TPixel> line;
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
    const auto before = GetParam(ReliefPathBlock);
    TViewAngles view{before.Turn, before.Tilt};
    if (View3DDialog(view) == ViewCancelled) return;
    auto stored = GetParam(ReliefPathBlock);
    stored.Turn = view.turn;
    stored.Tilt = view.tilt;
    PutParam(ReliefPathBlock, stored);
}

void DrawRowProfile(const TControlRows& rows, size_t row, bool spline)
{
    constexpr int height = 48, margin = 3;
    const bool rowIsHigh = WorldToScreenY(rows[row].front().y) < (WorkTop + WorkBottom) / 2;
    const int top = rowIsHigh ? WorkBottom - height : WorkTop, bottom = top + height;
    const auto box = BoxOfPoints(rows);
    const float range = box.max.z - box.min.z, scale = range > 0 ? (height - 2 * margin) / range : 1;
    std::vector<TPixel> line;
    for (const auto& p : spline ? SmoothPolyline(rows[row], SplineSteps) : rows[row])
        line.push_back({std::clamp(WorldToScreenX(p.x), WorkLeft, WorkRight), NearestWithin(float(bottom - margin) - (p.z - box.min.z) * scale, top, bottom)});
    HideSoftCursor();
    FillRectRGB(WorkLeft, top, WorkRight, bottom, ColorOfIndex(ColorWhite));
    DrawSunkenFrame(WorkLeft, top, WorkRight, bottom);
    SetDrawMode(CopyMode, ColorRed);
    ScreenPolyline(line);
}
