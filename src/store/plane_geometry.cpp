#include "store/plane_geometry.h"

#include <algorithm>
#include <cmath>

namespace {

// Where the lines cross, as a share of each segment.
struct TCrossing { double onA, onB; };
std::optional<TCrossing> CrossLines(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2)
{
    const auto a = Way(a1, a2), b = Way(b1, b2), between = Way(a1, b1);
    const double det = Cross(a, b);
    if (det == 0) return {};
    return TCrossing{Cross(between, b) / det, Cross(between, a) / det};
}

}  // namespace

TPlanePoint TPlaneMap::operator()(TPlanePoint p) const
{
    const auto way = p - from;
    return {to.x + xx * way.x + xy * way.y, to.y + yx * way.x + yy * way.y};
}

void TPlaneMap::apply(TVectorRecord& r) const
{
    const auto place = (*this)(PlaceOf(r));
    r.x = float(place.x);
    r.y = float(place.y);
}

TPlaneMap TPlaneMap::then(const TPlaneMap& next) const
{
    return {next.xx * xx + next.xy * yx, next.xx * xy + next.xy * yy, next.yx * xx + next.yy * yx, next.yx * xy + next.yy * yy, next(to), from};
}

TVectorRecord TPlaneMap::landed(double angle) const
{
    const double x = std::cos(angle), y = std::sin(angle);
    return RecordAt({xx * x + xy * y, yx * x + yy * y});
}

float TPlaneMap::turned(float degrees) const
{
    const auto way = landed(degrees * Degree);
    return onlyMoves() ? degrees : float(std::atan2(+way.y, +way.x) / Degree);
}

// Three points that span a triangle tell. Points in a line were turned and scaled, a single one was moved.
TPlaneMap MapBetween(std::span<const TVectorRecord> before, std::span<const TVectorRecord> now)
{
    const auto farthest = [&](auto distance) { return size_t(std::ranges::max_element(before, {}, distance) - before.begin()); };
    TPlaneMap map{.to = PlaceOf(now[0]), .from = PlaceOf(before[0])};
    const size_t b = farthest([&](const TVectorRecord& r) { return PointDistance(before[0], r); });
    const auto u = Way(before[0], before[b]), uNow = Way(now[0], now[b]);
    const size_t c = farthest([&](const TVectorRecord& r) { return std::abs(Cross(u, Way(before[0], r))); });
    auto v = Way(before[0], before[c]), vNow = Way(now[0], now[c]);
    if (std::abs(Cross(u, v)) < SamePointDistance) v = LeftOf(u), vNow = LeftOf(uNow);
    const double area = Cross(u, v);
    if (std::abs(area) < SamePointDistance) return map;
    map.xx = (uNow.x * v.y - vNow.x * u.y) / area, map.xy = (vNow.x * u.x - uNow.x * v.x) / area;
    map.yx = (uNow.y * v.y - vNow.y * u.y) / area, map.yy = (vNow.y * u.x - uNow.y * v.x) / area;
    return map;
}

float PointDistance(const TVectorRecord& a, const TVectorRecord& b) { return float(Length(Way(a, b))); }
float PointDistance3D(const TVectorRecord& a, const TVectorRecord& b) { return float(std::hypot(Length(Way(a, b)), double(b.z) - a.z)); }
bool SamePoint(const TVectorRecord& a, const TVectorRecord& b) { return PointDistance(a, b) < SamePointDistance; }
TVectorRecord PointAlong(const TVectorRecord& from, const TVectorRecord& to, double share) { return RecordAt(PlaceOf(from) + Way(from, to) * share); }
TVectorRecord MidpointRecord(const TVectorRecord& a, const TVectorRecord& b) { return PointAlong(a, b, 0.5); }

TCircleRecord CircleThrough3Points(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)
{
    const auto ab = Way(a, b), ac = Way(a, c);
    const double det = 2 * Cross(ab, ac);
    if (det == 0) return {KindEmpty, 0, 0, 9999.999f};
    const double x = (ac.y * Dot(ab, ab) - ab.y * Dot(ac, ac)) / det;
    const double y = (ab.x * Dot(ac, ac) - ac.x * Dot(ab, ab)) / det;
    return {KindPoint, float(a.x + x), float(a.y + y), float(std::hypot(x, y))};
}

float DistanceFromCircle(const TCircleRecord& circle, const TVectorRecord& point) { return std::abs(circle.z - PointDistance(circle, point)); }

double AngleOnCircle(const TVectorRecord& point, const TVectorRecord& centre)
{
    const double angle = Direction(Way(centre, point));
    return angle < 0 ? angle + 2 * Pi : angle;
}

std::optional<float> PointSegmentDistanceSq(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point)
{
    const auto way = Way(start, end), toPoint = Way(start, point);
    const double lengthSq = Dot(way, way), share = Dot(toPoint, way);
    if (lengthSq == 0 || share < 0 || share > lengthSq) return {};
    const double cross = Cross(way, toPoint);
    return float(cross * cross / lengthSq);
}

std::optional<TVectorRecord> NearestPointOnSegment(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point)
{
    const auto way = Way(start, end);
    const double lengthSq = Dot(way, way);
    if (lengthSq == 0) return {};
    return PointAlong(start, end, std::clamp(Dot(Way(start, point), way) / lengthSq, 0.0, 1.0));
}

float SegmentDistance(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point)
{
    const double toStart = Length(Way(point, start)), toEnd = Length(Way(point, end)), length = Length(Way(start, end));
    if (toStart > length || toEnd > length || length == 0) return float(std::min(toStart, toEnd));
    return float(std::abs(Cross(Way(point, start), Way(start, end))) / length);
}

TVectorRecord SegmentNormal(const TVectorRecord& start, const TVectorRecord& end, float length)
{
    const auto way = Way(start, end);
    const double own = Length(way);
    return own == 0 ? RecordAt({}) : RecordAt({-way.y * length / own, way.x * length / own});
}

std::optional<TVectorRecord> IntersectSegments(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2)
{
    const auto crossing = CrossLines(a1, a2, b1, b2);
    if (!crossing || crossing->onA < 0 || crossing->onA > 1 || crossing->onB < 0 || crossing->onB > 1) return {};
    return PointAlong(a1, a2, crossing->onA);
}

std::optional<TVectorRecord> LineCrossing(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2)
{
    const auto crossing = CrossLines(a1, a2, b1, b2);
    if (!crossing) return {};
    return PointAlong(a1, a2, crossing->onA);
}

bool TurnsLeft(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c) { return Cross(Way(a, b), Way(a, c)) > 0; }

bool ContourIsCounterClockwise(std::span<const TVectorRecord> contour)
{
    if (contour.size() < 4) return false;
    double twiceArea = 0;
    for (size_t i = 2; i < contour.size(); i++)
        twiceArea += Cross(Way(contour[0], contour[i - 1]), Way(contour[0], contour[i]));
    return twiceArea > 0;
}

// Two unit directions that differ by the angle add up to a vector of this squared length.
float CornerThreshold(float degrees)
{
    const double sum = 2 * std::sin((Pi - degrees * Degree) / 2);
    return float(sum * sum);
}

bool IsCorner(const TVectorRecord& previous, const TVectorRecord& point, const TVectorRecord& next, float threshold)
{
    const auto in = Way(previous, point), out = Way(point, next);
    const double lengthIn = Length(in), lengthOut = Length(out);
    if (!(lengthIn > 0) || !(lengthOut > 0)) return false;
    if (std::max(lengthIn, lengthOut) > 10 * std::min(lengthIn, lengthOut)) return true;
    const TPlanePoint sum{in.x / lengthIn + out.x / lengthOut, in.y / lengthIn + out.y / lengthOut};
    return Dot(sum, sum) < threshold;
}

TVectorRecord RotatePointAround(TVectorRecord point, const TVectorRecord& centre, float angle)
{
    const auto way = Way(centre, point);
    const double sine = std::sin(double(angle)), cosine = std::cos(double(angle));
    point.x = float(centre.x + way.x * cosine - way.y * sine);
    point.y = float(centre.y + way.x * sine + way.y * cosine);
    return point;
}

// From the tip upwards: a flat or sharp tip, the part of the ball that the flank leaves free, the flank, the shank.
float CuttingWidthAtDepth(TToolRecord& tool)
{
    tool.WidthClamped = 0;
    if (tool.FEt < 0) tool.FEt = 0;
    double width = tool.FrS, ballHeight = 0;
    if (tool.FrK > 0) {
        const double room = (double(tool.SnR) - tool.FrS) / tool.FrK;
        double free = (90 - double(tool.FWi)) * Degree;
        if (room < 1) free = std::min(free, std::asin(std::max(room, 0.0)));
        ballHeight = (1 - std::cos(free)) * tool.FrK;
        if (ballHeight > tool.FEt) {
            const double above = double(tool.FrK) - tool.FEt;
            return float(std::min<double>(tool.SnR, tool.FrS + std::sqrt(double(tool.FrK) * tool.FrK - above * above)));
        }
        width += std::sin(free) * tool.FrK;
    }
    if (tool.FWi > 0) width += std::tan(tool.FWi * Degree) * (tool.FEt - ballHeight);
    if (width > tool.SnR) {
        width = tool.SnR;
        tool.WidthClamped = 1;
    }
    return float(width);
}

float CuttingRadius(const TToolRecord& tool)
{
    auto measured = tool;
    return CuttingWidthAtDepth(measured);
}

float RoundToDecimals(float value, int decimals)
{
    constexpr double factors[] = {1, 10, 100, 1000, 10000, 100000};
    const double factor = decimals >= 0 && decimals <= 5 ? factors[decimals] : 1;
    return float(std::nearbyint(value * factor) / factor);
}
