#include "reliefobjects/height_curves.h"

#include <cmath>

#include "edit/rubber_band.h"
#include "reliefobjects/point_tools.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/world_view.h"

namespace {

constexpr size_t CurveRecords = 5;
constexpr int TextDelete = 134, TextReallyDelete = 2565;
constexpr int ColorOfCurves = 13, ColorPicked = ColorRed;
constexpr float FirstHeight = 0.5f;

using TCurvePoints = std::span<const TVectorRecord>;

size_t StartOfCurve(size_t index) { return index - index % CurveRecords; }
TCurvePoints CurveAt(const TVectorArray& curves, size_t index) { return std::span(curves).subspan(StartOfCurve(index) + 1, CurveRecords - 1); }

void AppendCurve(TVectorArray& curves, TCurvePoints points)
{
    curves.push_back({KindContour, points[0].x, points[0].y, 0});
    for (const auto& point : points) curves.push_back({KindLine, point.x, point.y, point.z});
}

TVectorArray SampleHeightCurve(TCurvePoints points)
{
    TVectorArray line{{KindContour, points[0].x, points[0].y, points[0].z}};
    BezierToPoints3D(line, points, CurveDivisions);
    return line;
}

void DrawHeightMark(const TVectorRecord& point)
{
    constexpr int chords = 40;
    const float half = -point.z / 2;
    if (point.z < 0) DrawWorldRect({{KindBoxMin, point.x - half, point.y - half}, {KindBoxMax, point.x + half, point.y + half}});
    if (point.z <= 0) return;
    WorldMoveTo(point.x + point.z, point.y);
    for (int i = 1; i <= chords; i++) {
        const double angle = 2 * Pi * i / chords;
        WorldLineTo(float(point.x + point.z * std::cos(angle)), float(point.y + point.z * std::sin(angle)));
    }
}

void DrawHeightCurve(TCurvePoints points, int color)
{
    constexpr int markers[] = {1, 2, 2, 4};   // a square, two pluses, a triangle
    DrawVectors(SampleHeightCurve(points), color);
    SetDrawMode(CopyMode, color);
    SetLineStyle(4, DottedLine, 1);
    WorldMoveTo(points[0].x, points[0].y);
    for (const auto& point : points.subspan(1)) WorldLineTo(point.x, point.y);
    SetLineStyle(0, SolidLine, 1);
    for (size_t i = 0; i < points.size(); i++) {
        DrawPointMarker(markers[i], points[i].x, points[i].y);
        DrawHeightMark(points[i]);
    }
}

}  // namespace

TVectorArray WholeHeightCurves(std::span<const TVectorRecord> records)
{
    TVectorArray curves;
    for (; records.size() >= CurveRecords; records = records.subspan(CurveRecords)) AppendCurve(curves, records.subspan(1, CurveRecords - 1));
    return curves;
}

std::vector<TVectorArray> SampleHeightCurves(const TVectorArray& curves)
{
    std::vector<TVectorArray> lines;
    for (size_t i = 0; i < curves.size(); i += CurveRecords) lines.push_back(SampleHeightCurve(CurveAt(curves, i)));
    return lines;
}

void DrawHeightCurves(const TVectorArray& curves)
{
    for (size_t i = 0; i < curves.size(); i += CurveRecords) DrawHeightCurve(CurveAt(curves, i), ColorOfCurves);
}

void InputHeightCurves(TVectorArray& curves)
{
    while (auto points = InputBezierCurve()) {
        for (auto& point : *points) point.z = FirstHeight;
        AppendCurve(curves, *points);
        RefreshView();
    }
    RestoreButtonBar();
}

void MoveHeightCurvePoints(TVectorArray& curves)
{
    MoveHeightPoints({curves}, [](const TVectorArray& moved, size_t index) { return SampleHeightCurve(CurveAt(moved, index)); });
}

void DeleteHeightCurve(TVectorArray& curves)
{
    const auto index = PickHeightPoint({curves}, TextDelete);
    if (!index) return;
    DrawHeightCurve(CurveAt(curves, *index), ColorPicked);
    const auto start = curves.begin() + StartOfCurve(*index);
    if (AskYesNoText(TextReallyDelete)) curves.erase(start, start + CurveRecords);
}
