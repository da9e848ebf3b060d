#include "edit/shaped_curve.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "store/plane_geometry.h"

namespace {

TVectorRecord Towards(const TVectorRecord& from, double x, double y)
{
    constexpr double handleLength = 2;        // millimetres
    const double length = std::hypot(x, y), factor = length > 0 ? handleLength / length : 0;
    return {KindPoint, float(from.x + x * factor), float(from.y + y * factor), from.z};
}

// Goes on beyond an end as the curve bends there.
TVectorRecord HandleAt(const TVectorRecord& end, const TVectorRecord& neighbour, const TVectorRecord& next)
{
    const double x = double(neighbour.x) - end.x, y = double(neighbour.y) - end.y;
    const double mirroredX = 2.0 * neighbour.x - next.x - end.x, mirroredY = 2.0 * neighbour.y - next.y - end.y;      // next, mirrored at the neighbour
    const double share = (mirroredX * x + mirroredY * y) / (x * x + y * y);
    if (share > 1) return Towards(end, double(next.x) - neighbour.x, double(next.y) - neighbour.y);
    const double footX = x * share, footY = y * share;
    return Towards(end, footX - (mirroredX - footX) / 4 - x, footY - (mirroredY - footY) / 4 - y);
}

}  // namespace

TCurve CurveThrough(TVectorArray points)
{
    const size_t n = points.size();
    TCurve curve{std::move(points)};
    const auto& p = curve.points;
    const auto away = [](const TVectorRecord& end, const TVectorRecord& other) { return Towards(end, double(other.x) - end.x, double(other.y) - end.y); };
    const bool closed = SamePoint(p[0], p[n - 1]);
    curve.before = closed ? away(p[0], p[n - 2]) : HandleAt(p[0], p[1], p[2]);
    curve.after = closed ? away(p[n - 1], p[1]) : HandleAt(p[n - 1], p[n - 2], p[n - 3]);
    return curve;
}

TVectorArray PointsOn(const TCurve& curve)
{
    const bool deep = std::ranges::all_of(curve.points, [](const TVectorRecord& point) { return point.kind == KindLine; });
    TVectorArray points{curve.points[0]};
    CurveThroughPoints(points, curve.before, curve.points, curve.after, curve.divisions);
    for (auto& point : std::span(points).subspan(1)) point = {deep ? KindLine : KindPoint, point.x, point.y, deep ? point.z : 0};
    for (size_t i = 1; i < curve.points.size(); i++) {     // to the last bit, or a curve that comes back to its start would count as open
        auto& end = points[i * curve.divisions];
        end.x = curve.points[i].x, end.y = curve.points[i].y;
    }
    return points;
}

TVectorArray WithCornersCut(const TVectorArray& points)
{
    const auto between = [](const TVectorRecord& a, const TVectorRecord& b, float share) {
        const bool deep = a.kind == KindLine && b.kind == KindLine;
        return TVectorRecord{deep ? KindLine : KindPoint, a.x + (b.x - a.x) * share, a.y + (b.y - a.y) * share,
            deep ? a.z + (b.z - a.z) * share : 0};
    };
    TVectorArray cut{points.front()};
    for (size_t i = 1; i < points.size(); i++) {
        if (i > 1) cut.push_back(between(points[i - 1], points[i], 1 / 3.0f));
        if (i + 1 < points.size()) cut.push_back(between(points[i - 1], points[i], 2 / 3.0f));
    }
    cut.push_back(points.back());
    return cut;
}

namespace {

double TwiceArea(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)
{
    return std::abs((double(b.x) - a.x) * (double(c.y) - a.y) - (double(c.x) - a.x) * (double(b.y) - a.y));
}

bool AddsNothing(const TVectorRecord& before, const TVectorRecord& point, const TVectorRecord& after, double tolerance)
{
    if (std::abs(point.x - after.x) < tolerance && std::abs(point.y - after.y) < tolerance) return true;
    const auto distanceSq = PointSegmentDistanceSq(before, after, point);
    return distanceSq && *distanceSq < tolerance * tolerance;
}

}  // namespace

// First what spans hardly any area with its neighbours goes, then what lies on the line between them. The third point
// and the last two always stay.
TVectorArray ThinnedOut(const TVectorArray& points, double tolerance)
{
    const double area = tolerance * tolerance;
    std::vector<bool> dropped(points.size());
    for (size_t anchor = 0, candidate = 1, test = 3; test + 1 < points.size(); candidate = test++) {
        const size_t middle = (anchor + test) / 2;
        if (TwiceArea(points[anchor], points[candidate], points[test]) > area) {
            anchor = candidate;
            continue;
        }
        dropped[candidate] = true;
        if (test - anchor > 2 && TwiceArea(points[anchor], points[middle], points[test]) > area) dropped[anchor = middle] = false;      // a slow bend
    }
    for (size_t kept = 0, candidate = 1, test = 3; test + 1 < points.size(); candidate = test++) {
        if (AddsNothing(points[kept], points[candidate], points[test], tolerance)) dropped[candidate] = true;
        else kept = candidate;
    }
    TVectorArray thin;
    for (size_t i = 0; i < points.size(); i++)
        if (!dropped[i]) thin.push_back(points[i]);
    return thin;
}
