#include "store/curve_points.h"

#include <algorithm>
#include <cmath>

#include "store/plane_geometry.h"

namespace {

constexpr float StraightRadius = 9999.999f;   // what three points in a line have for a circle
constexpr double LongestRadius = 99999.999;
constexpr double MostPoints = 1000;           // an arc from a damaged file may claim any number of turns

// Lines for each radian, so that small circles stay round and large ones don't fill the file.
double ArcDensity(double radiusX, double radiusY)
{
    constexpr double least = 12 / Pi, most = 80, mostOnLarge = 159;
    const double size = std::abs(radiusX) + std::abs(radiusY), density = size / 8 * ArcResolution;
    if (density > most) return size > 500 ? mostOnLarge : most;
    return std::max(density, least);
}

struct TEllipse {
    double x, y, radiusX, radiusY;
    float z;
    TEllipse(const TVectorRecord& from, double rx, double ry, double start)
        : x(from.x - rx * std::cos(start)), y(from.y - ry * std::sin(start)), radiusX(rx), radiusY(ry), z(from.z) {}
    TVectorRecord at(double angle) const
    {
        return {KindPoint, float(x + radiusX * std::cos(angle)), float(y + radiusY * std::sin(angle)), z};
    }
};

TArc ArcAround(const TVectorRecord& from, const TVectorRecord& to, const TVectorRecord& centre, double radius, bool counterClockwise)
{
    if (radius > LongestRadius) return {100000, 0, 0};
    const double start = AngleOnCircle(from, centre);
    double sweep = AngleOnCircle(to, centre) - start;
    if (counterClockwise && sweep <= 0) sweep += 2 * Pi;
    if (!counterClockwise && sweep >= 0) sweep -= 2 * Pi;
    return {radius, start, sweep};
}

struct TPoint3 { double x, y, z; };
TPoint3 operator+(TPoint3 a, TPoint3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
TPoint3 operator-(TPoint3 a, TPoint3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
TPoint3 operator*(TPoint3 a, double f) { return {a.x * f, a.y * f, a.z * f}; }
TPoint3 PointOf(const TVectorRecord& r) { return {r.x, r.y, r.z}; }
TVectorRecord RecordOf(TPoint3 p) { return {KindPoint, float(p.x), float(p.y), float(p.z)}; }

TPoint3 BezierAt(std::span<const TVectorRecord> controls, double t)
{
    std::vector<TPoint3> points(controls.size());
    std::transform(controls.begin(), controls.end(), points.begin(), PointOf);
    for (size_t left = points.size() - 1; left > 0; left--)
        for (size_t i = 0; i < left; i++) points[i] = points[i] * (1 - t) + points[i + 1] * t;
    return points[0];
}

// de Boor's rule on a spline that begins and ends on its outer control points, with knots 1 apart between.
TPoint3 SplineAt(const std::vector<TPoint3>& controls, int order, int piece, double t)
{
    const int pieces = int(controls.size()) - order + 1;
    const auto knot = [&](int i) { return double(std::clamp(i - order + 1, 0, pieces)); };
    const int span = piece + order - 1;
    std::vector<TPoint3> points(controls.begin() + piece, controls.begin() + piece + order);
    for (int level = 1; level < order; level++)
        for (int i = order - 1; i >= level; i--) {
            const double low = knot(piece + i), high = knot(span + i - level + 1);
            const double share = (t - low) / (high - low);
            points[i] = points[i - 1] * (1 - share) + points[i] * share;
        }
    return points.back();
}

}  // namespace

TArc ArcThrough3Points(const TVectorRecord& from, const TVectorRecord& by, const TVectorRecord& to)
{
    const auto circle = CircleThrough3Points(from, by, to);
    if (circle.kind == KindEmpty) return {StraightRadius, 0, 0};
    return ArcAround(from, to, circle, circle.z, TurnsLeft(from, by, to));
}

TArc ArcFromCentre(const TVectorRecord& from, const TVectorRecord& to, const TVectorRecord& centre)
{
    return ArcAround(from, to, centre, PointDistance(centre, from), !TurnsLeft(from, centre, to));
}

TVectorRecord ArcEndPoint(const TVectorRecord& from, const TArc& arc)
{
    return TEllipse(from, arc.radius, arc.radius, arc.start).at(arc.start + arc.sweep);
}

TVectorRecord ArcExtensionPoint(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c, bool atStart)
{
    constexpr double nearest = 0.02;          // closer points give no direction
    const auto& end = atStart ? a : c;
    const auto& neighbour = atStart ? b : c;
    const auto arc = ArcThrough3Points(a, b, c);
    double x = double(end.x) - (atStart ? neighbour.x : b.x), y = double(end.y) - (atStart ? neighbour.y : b.y);
    if (arc.sweep != 0) {
        const double angle = atStart ? arc.start : arc.start + arc.sweep;
        const double step = Degree * ((arc.sweep > 0) == atStart ? -1 : 1);
        x = arc.radius * (std::cos(angle + step) - std::cos(angle));
        y = arc.radius * (std::sin(angle + step) - std::sin(angle));
    }
    const double size = std::max(std::abs(x), std::abs(y));
    const double factor = arc.sweep == 0 || size < nearest ? nearest / size : 1;
    return {KindPoint, float(end.x + x * factor), float(end.y + y * factor), 0};
}

void ArcToPoints(TVectorArray& out, const TVectorRecord& from, double radiusX, double radiusY, double start, double sweep)
{
    const TEllipse ellipse(from, radiusX, radiusY, start);
    const double density = ArcDensity(radiusX, radiusY), lines = std::abs(sweep) * density;
    if (lines > MostPoints) {
        for (int i = 1; i < int(MostPoints); i++) out.push_back(ellipse.at(start + sweep * i / MostPoints));
    } else if (lines > 2) {
        const double step = sweep < 0 ? -1 / density : 1 / density;
        const int count = int(std::nearbyint(lines));
        for (int i = 1; i < count; i++) out.push_back(ellipse.at(start + i * step));
    } else if (lines > 1.5) {
        out.push_back(ellipse.at(start + sweep / 2));
    }
    out.push_back(ellipse.at(start + sweep));
}

void ArcToPoints(TVectorArray& out, const TVectorRecord& from, const TArc& arc)
{
    ArcToPoints(out, from, arc.radius, arc.radius, arc.start, arc.sweep);
}

void ArcToPointsDistinct(TVectorArray& out, const TVectorRecord& from, double radiusX, double radiusY, double start, double sweep)
{
    const TEllipse ellipse(from, radiusX, radiusY, start);
    const double lines = std::clamp(std::nearbyint(std::abs(sweep) * ArcDensity(radiusX, radiusY)), 10.0, MostPoints);
    auto last = from;
    for (int i = 1; i < int(lines) && sweep != 0; i++) {
        const auto point = ellipse.at(start + sweep * i / lines);
        if (SamePoint(point, last)) continue;
        out.push_back(point);
        last = point;
    }
    out.push_back(ellipse.at(start + sweep));
}

TVectorArray EllipseInBoxToPoints(const TExtentsRecord& box)
{
    const double radiusX = (double(box.max.x) - box.min.x) / 2, radiusY = (double(box.max.y) - box.min.y) / 2;
    TVectorArray contour{{KindContour, box.max.x, float(box.min.y + radiusY), 0}};
    ArcToPoints(contour, contour.front(), radiusX, radiusY, 0, 2 * Pi);
    contour.back() = contour.front();         // closed to the last bit
    contour.back().kind = KindPoint;
    return contour;
}

void BezierToPoints(TVectorArray& out, std::span<const TVectorRecord> controls, int steps)
{
    for (int i = 1; i <= steps; i++) {
        auto point = RecordOf(BezierAt(controls, double(i) / steps));
        point.z = 0;
        out.push_back(point);
    }
}

void BezierToPoints3D(TVectorArray& out, std::span<const TVectorRecord> controls, int steps)
{
    for (int i = 1; i <= steps; i++) {
        auto point = RecordOf(BezierAt(controls, double(i) / steps));
        point.kind = KindLine;
        out.push_back(point);
    }
}

void SplineToPoints(TVectorArray& out, const TVectorRecord& from, std::span<const TVectorRecord> controls, const TVectorRecord& to, int steps)
{
    if (controls.empty()) {
        out.push_back({KindPoint, to.x, to.y, 0});
        return;
    }
    std::vector<TPoint3> points{PointOf(from)};
    std::transform(controls.begin(), controls.end(), std::back_inserter(points), PointOf);
    points.push_back(PointOf(to));
    const int order = std::clamp(int(controls.size()), 3, 8), pieces = int(points.size()) - order + 1;
    for (int piece = 0; piece < pieces; piece++)
        for (int i = 1; i <= steps; i++) {
            const auto point = SplineAt(points, order, piece, piece + double(i) / steps);
            out.push_back({KindPoint, float(point.x), float(point.y), 0});
        }
}

// Akima's rule: at each point the direction follows the neighbouring chords, more the one that bends less.
void CurveThroughPoints(TVectorArray& out, const TVectorRecord& before, std::span<const TVectorRecord> points, const TVectorRecord& after, int steps)
{
    if (points.size() < 2) return;
    std::vector<TPoint3> all{PointOf(before)};
    std::transform(points.begin(), points.end(), std::back_inserter(all), PointOf);
    all.push_back(PointOf(after));

    std::vector<double> lengths;
    std::vector<TPoint3> chords;              // chords[i] leads from all[i] to all[i + 1]
    for (size_t i = 0; i + 1 < all.size(); i++) {
        const auto way = all[i + 1] - all[i];
        lengths.push_back(std::max(std::hypot(way.x, way.y, way.z), 0.00001));
        chords.push_back(way * (1 / lengths.back()));
    }
    const auto blend = [](double d0, double d1, double d2, double d3) {
        const double first = std::abs(d3 - d2), second = std::abs(d1 - d0);
        return first + second < 0.00001 ? (d1 + d2) / 2 : (first * d1 + second * d2) / (first + second);
    };
    const auto tangent = [&](size_t i) {      // at all[i]
        if (i == 1) return chords.front();
        if (i == all.size() - 2) return chords.back();
        const auto d0 = chords[i - 2], d1 = chords[i - 1], d2 = chords[i], d3 = chords[i + 1];
        return TPoint3{blend(d0.x, d1.x, d2.x, d3.x), blend(d0.y, d1.y, d2.y, d3.y), blend(d0.z, d1.z, d2.z, d3.z)};
    };
    for (size_t i = 1; i + 2 < all.size(); i++) {
        const double length = lengths[i];
        const auto from = tangent(i), to = tangent(i + 1), chord = (all[i + 1] - all[i]) * (1 / length);
        const auto a2 = (chord * 3 - from * 2 - to) * (1 / length);
        const auto a3 = (from + to - chord * 2) * (1 / (length * length));
        for (int k = 1; k <= steps; k++) {
            const double s = length * k / steps;
            out.push_back(RecordOf(all[i] + (from + (a2 + a3 * s) * s) * s));
        }
    }
}
