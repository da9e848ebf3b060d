#include "edit/ellipses_and_splines.h"

#include <cmath>

#include "edit/arcs.h"
#include "edit/point_input.h"
#include "edit/shaped_curve.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"
#include "ui/world_view.h"

// --- ellipses ------------------------------------------------------------------------------------

static std::string RadiiText(const TEllipseShape& shape)
{
    return "RX=" + RealToText(0, 3, shape.radiusX) + "  RY=" + RealToText(0, 3, shape.radiusY);
}

static std::string RadiusText(const TEllipseShape& circle) { return "R=" + RealToText(0, 3, circle.radiusX); }

void DrawEllipseCentreRadii(TConstructionState& drawing)
{
    const auto centre = InputConstructionPoint(drawing, GetProgramText(PromptPoint));
    if (!centre) return;
    const auto through = [&](const TVectorRecord& corner) { return TEllipseShape{*centre, double(corner.x) - centre->x, double(corner.y) - centre->y}; };
    TPointInput input(drawing, GetProgramText(24));
    while (input.Waits()) {
        const auto ellipse = through(input.Cursor());
        input.Show(EllipseOutline(ellipse), RadiiText(ellipse));
    }
    if (!input.Given()) return;
    const auto typed = input.Typed();
    if (typed.Count == 2) AddEllipse(drawing, {*centre, typed.Points[0].x, typed.Points[0].y});
    else AddEllipse(drawing, through(input.Point()));
}

template <class F>
static void DrawBetweenTwoPoints(TConstructionState& drawing, std::string (*noticeOf)(const TEllipseShape&), F ellipseBetween)
{
    const auto first = InputConstructionPoint(drawing, GetProgramText(PromptFirstPoint));
    if (!first) return;
    TPointInput input(drawing, GetProgramText(PromptSecondPoint));
    while (input.Waits()) {
        const auto ellipse = ellipseBetween(*first, input.Cursor());
        input.Show(EllipseOutline(ellipse), noticeOf(ellipse));
    }
    if (input.Given()) AddEllipse(drawing, ellipseBetween(*first, input.Point()));
}

void DrawEllipseByDragging(TConstructionState& drawing)
{
    DrawBetweenTwoPoints(drawing, RadiiText, [](const TVectorRecord& a, const TVectorRecord& b) {
        return TEllipseShape{MidpointRecord(a, b), (double(b.x) - a.x) / 2, (double(b.y) - a.y) / 2};
    });
}

void DrawFullCircleByDragging(TConstructionState& drawing)
{
    DrawBetweenTwoPoints(drawing, RadiusText, [](const TVectorRecord& a, const TVectorRecord& b) {
        const double radius = PointDistance(a, b) / 2;
        return TEllipseShape{MidpointRecord(a, b), radius, radius};
    });
}

// --- curves through points -----------------------------------------------------------------------

namespace {

TVectorArray DrawnCurve(const TVectorArray& points)        // behind its first point
{
    const size_t n = points.size();
    if (n < 3) return {points.begin() + 1, points.end()};
    auto curve = PointsOn({points, ArcExtensionPoint(points[0], points[1], points[2], true),
                           ArcExtensionPoint(points[n - 3], points[n - 2], points[n - 1], false)});
    curve.erase(curve.begin());
    return curve;
}

TVectorArray CurveRecords(const TVectorArray& points)
{
    const auto &first = points[0], &second = points[1], &last = points.back(), &beforeLast = points[points.size() - 2];
    TVectorArray records{{KindCurveEnd, first.x + (second.x - first.x) / 3, first.y + (second.y - first.y) / 3, 0}};
    for (size_t i = 1; i < points.size(); i++) records.push_back({KindCurvePoint, points[i].x, points[i].y, 0});
    records.push_back({KindCurveEnd, last.x, last.y, 0});
    records.push_back({KindEmpty, beforeLast.x, beforeLast.y, 0});
    return records;
}

TVectorArray CurveBand(TVectorArray points, const TVectorRecord& cursor)
{
    const TVectorRecord start{KindContour, points[0].x, points[0].y, 0};
    if (PointsDiffer(points.back(), cursor)) points.push_back(cursor);
    auto band = DrawnCurve(points);
    band.insert(band.begin(), start);
    return band;
}

}  // namespace

// Until a point closes the contour, or is given with Ctrl held or with the right button; after Esc what was clicked stays.
// There is a curve only if two points after the start were there before the click or Esc that ends it.
void DrawSpline(TConstructionState& drawing)
{
    TVectorArray points{{KindPoint, drawing.lastPoint.x, drawing.lastPoint.y, 0}};
    bool isCurve = false;
    for (bool ended = false; !ended;) {
        isCurve = points.size() > 2;
        TPointInput input(drawing, GetProgramText(17));
        while (input.Waits()) input.Show(CurveBand(points, input.Cursor()));
        if (!input.Given() && !input.RightClicked()) break;
        const bool last = !input.Given() || !CtrlKeyUp();
        const auto point = input.Point();
        if (PointDistance(point, points.back()) > 2 / ScaleX) points.push_back(point);
        ended = last || (points.size() > 1 && !PointsDiffer(point, drawing.contourStart));
    }
    if (isCurve) AddToContour(drawing, DrawnCurve(points), drawing.keepsArcs ? CurveRecords(points) : TVectorArray{});
}
