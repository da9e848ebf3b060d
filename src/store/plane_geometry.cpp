#include "store/plane_geometry.h"

#include <algorithm>
#include <cmath>

namespace {


// Differences of stored coordinates, taken before anything is rounded.
struct TVector { double x, y; };
TVector operator-(const TVectorRecord& a, const TVectorRecord& b) { return {double(a.x) - b.x, double(a.y) - b.y}; }
double Cross(TVector a, TVector b) { return a.x * b.y - a.y * b.x; }
double Dot(TVector a, TVector b) { return a.x * b.x + a.y * b.y; }
double Length(TVector a) { return std::hypot(a.x, a.y); }
TVectorRecord PointAt(double x, double y) { return {KindPoint, float(x), float(y), 0}; }

// Where the lines cross, as a share of each segment.
struct TCrossing { double onA, onB; };
std::optional<TCrossing> CrossLines(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2)
{
    const auto a = a2 - a1, b = b2 - b1, between = b1 - a1;
    const double det = Cross(a, b);
    if (det == 0) return {};
    return TCrossing{Cross(between, b) / det, Cross(between, a) / det};
}

TVectorRecord PointAlong(const TVectorRecord& start, const TVectorRecord& end, double share)
{
    const auto way = end - start;
    return PointAt(start.x + way.x * share, start.y + way.y * share);
}

}  // namespace

float PointDistance(const TVectorRecord& a, const TVectorRecord& b) { return float(Length(b - a)); }
float PointDistance3D(const TVectorRecord& a, const TVectorRecord& b) { return float(std::hypot(Length(b - a), double(b.z) - a.z)); }
bool SamePoint(const TVectorRecord& a, const TVectorRecord& b) { return PointDistance(a, b) < SamePointDistance; }
TVectorRecord MidpointRecord(const TVectorRecord& a, const TVectorRecord& b) { return PointAlong(a, b, 0.5); }

TCircleRecord CircleThrough3Points(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)
{
    const auto ab = b - a, ac = c - a;
    const double det = 2 * Cross(ab, ac);
    if (det == 0) return {KindEmpty, 0, 0, 9999.999f};
    const double x = (ac.y * Dot(ab, ab) - ab.y * Dot(ac, ac)) / det;
    const double y = (ab.x * Dot(ac, ac) - ac.x * Dot(ab, ab)) / det;
    return {KindPoint, float(a.x + x), float(a.y + y), float(std::hypot(x, y))};
}

float DistanceFromCircle(const TCircleRecord& circle, const TVectorRecord& point) { return std::abs(circle.z - PointDistance(circle, point)); }

double AngleOnCircle(const TVectorRecord& point, const TVectorRecord& centre)
{
    const auto way = point - centre;
    const double angle = std::atan2(way.y, way.x);
    return angle < 0 ? angle + 2 * Pi : angle;
}

std::optional<float> PointSegmentDistanceSq(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point)
{
    const auto way = end - start, toPoint = point - start;
    const double lengthSq = Dot(way, way), share = Dot(toPoint, way);
    if (lengthSq == 0 || share < 0 || share > lengthSq) return {};
    const double cross = Cross(way, toPoint);
    return float(cross * cross / lengthSq);
}

std::optional<TVectorRecord> NearestPointOnSegment(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point)
{
    const auto way = end - start;
    const double lengthSq = Dot(way, way);
    if (lengthSq == 0) return {};
    return PointAlong(start, end, std::clamp(Dot(point - start, way) / lengthSq, 0.0, 1.0));
}

float SegmentDistance(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point)
{
    const double toStart = Length(start - point), toEnd = Length(end - point), length = Length(end - start);
    if (toStart > length || toEnd > length || length == 0) return float(std::min(toStart, toEnd));
    return float(std::abs(Cross(start - point, end - start)) / length);
}

TVectorRecord SegmentNormal(const TVectorRecord& start, const TVectorRecord& end, float length)
{
    const auto way = end - start;
    const double own = Length(way);
    return own == 0 ? PointAt(0, 0) : PointAt(-way.y * length / own, way.x * length / own);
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

bool TurnsLeft(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c) { return Cross(b - a, c - a) > 0; }

bool ContourIsCounterClockwise(std::span<const TVectorRecord> contour)
{
    if (contour.size() < 4) return false;
    double twiceArea = 0;
    for (size_t i = 2; i < contour.size(); i++)
        twiceArea += Cross(contour[i - 1] - contour[0], contour[i] - contour[0]);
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
    const auto in = point - previous, out = next - point;
    const double lengthIn = Length(in), lengthOut = Length(out);
    if (!(lengthIn > 0) || !(lengthOut > 0)) return false;
    if (std::max(lengthIn, lengthOut) > 10 * std::min(lengthIn, lengthOut)) return true;
    const TVector sum{in.x / lengthIn + out.x / lengthOut, in.y / lengthIn + out.y / lengthOut};
    return Dot(sum, sum) < threshold;
}

TVectorRecord RotatePointAround(TVectorRecord point, const TVectorRecord& centre, float angle)
{
    const auto way = point - centre;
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

float RoundToDecimals(float value, int decimals)
{
    constexpr double factors[] = {1, 10, 100, 1000, 10000, 100000};
    const double factor = decimals >= 0 && decimals <= 5 ? factors[decimals] : 1;
    return float(std::nearbyint(value * factor) / factor);
}
