#include "machining/plate_patterns.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paths/offset_cells.h"
#include "paths/orientation.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"

namespace {

constexpr double Rounding = 1e-4, MostRows = 10000;

struct TSweep {                               // the box that is left, and the way so far
    double x1, y1, x2, y2;
    TVectorArray path = {};

    TSweep(const TExtentsRecord& box, bool transposed) : x1(box.min.x), y1(box.min.y), x2(box.max.x), y2(box.max.y)
    {
        if (transposed) std::swap(x1, y1), std::swap(x2, y2);
    }
    double width() const { return x2 - x1; }
    double height() const { return y2 - y1; }
    bool hasRoom() const { return width() > 0 && height() > 0; }
    void to(double x, double y)
    {
        const TVectorRecord point{path.empty() ? KindContour : KindPoint, float(x), float(y), 0};
        if (path.empty() || !SamePoint(path.back(), point)) path.push_back(point);
    }
};

TVectorArray Transposed(TVectorArray path, bool transposed)
{
    if (transposed)
        for (auto& r : path) r = {r.kind, r.y, r.x, 0};
    return path;
}

// A quarter circle to the left; the first is the one at the lower right corner.
TVectorArray Corner(double x, double y, double radius, int quarter)
{
    TVectorArray arc{{KindPoint, float(x), float(y), 0}};
    if (radius > 0) ArcToPoints(arc, TVectorRecord(arc[0]), radius, radius, (quarter - 1) * Pi / 2, Pi / 2);
    return arc;
}

void SpiralInwards(TSweep& s, double spacing, double radius)
{
    const auto round = [&](double x, double y, int quarter) {
        for (const auto& r : Corner(x, y, radius, quarter)) s.to(r.x, r.y);
    };
    for (const auto& r : Corner(s.x1 - spacing, s.y1 + radius, radius, 3))
        if (r.x >= s.x1) s.to(r.x, r.y);
    if (s.path.empty()) s.to(s.x1, s.y1);
    while (s.width() >= spacing / 2) {
        if (s.height() < spacing / 2) return s.to(s.x2, s.y1);
        round(s.x2 - radius, s.y1, 0);
        round(s.x2, s.y2 - radius, 1);
        round(s.x1 + radius, s.y2, 2);
        s.y1 += spacing;
        if (s.height() < spacing / 2) return;
        s.y2 -= spacing;
        radius = std::clamp(s.height() / 2, 0.0, radius);
        round(s.x1, s.y1 + radius, 3);
        s.x1 += spacing, s.x2 -= spacing;
        radius = std::clamp(s.width() / 2, 0.0, radius);
    }
    if (s.width() <= -spacing + Rounding || s.height() <= 0) return;
    const double middle = (s.x1 + s.x2) / 2;  // the sides of the last ring lie more than the spacing apart
    s.to(middle, s.y1);
    s.to(middle, s.y2);
}

// --- the smooth spiral ----------------------------------------------------------------------------

std::vector<TPlanePoint> SpiralCorners(const TSweep& box, bool outwards, double spacing)
{
    const double x = (box.x1 + box.x2) / 2, y = (box.y1 + box.y2) / 2, rings = std::max(box.width(), box.height()) / 2 / spacing;
    const auto at = [&](double across, double up) {              // in rings from the centre
        return TPlanePoint{x + std::clamp(across / rings, -1.0, 1.0) * box.width() / 2, y + std::clamp(up / rings, -1.0, 1.0) * box.height() / 2};
    };
    const int count = int(std::ceil(rings - Rounding));
    std::vector<TPlanePoint> corners{outwards ? at(0, 0) : TPlanePoint{box.x1, box.y1 - box.height() / 2 / rings}};
    for (int i = 1; i <= count; i++) {
        const double n = outwards ? i : rings - (i - 1), inner = std::max(n - 1, 0.0);
        if (outwards) corners.insert(corners.end(), {at(-inner, -n), at(n, -n), at(n, n), at(-n, n)});
        else corners.insert(corners.end(), {at(-n, n), at(n, n), at(n, -n), at(-inner, -n)});
    }
    corners.push_back(outwards ? TPlanePoint{box.x1, box.y1} : at(0, 0));
    return corners;
}

void RoundSpiralCorner(TSweep& s, TPlanePoint before, TPlanePoint corner, TPlanePoint after, double spacing)
{
    const double roomX = std::min(corner.x - s.x1, s.x2 - corner.x), roomY = std::min(corner.y - s.y1, s.y2 - corner.y);
    if (std::min(roomX, roomY) < spacing / 2) return s.to(corner.x, corner.y);
    double longest = 0;
    const auto towards = [&](TPlanePoint other) {
        const double dx = other.x - corner.x, dy = other.y - corner.y, length = Length(dx, dy);
        const double way = std::min(std::abs(dx) > std::abs(dy) ? roomX : roomY, length / 2), share = length > 0 ? way / length : 0;
        longest = std::max(longest, way);
        return TVectorRecord{KindPoint, float(corner.x + dx * share), float(corner.y + dy * share), 0};
    };
    const TVectorRecord controls[] = {towards(before), {KindPoint, float(corner.x), float(corner.y), 0}, towards(after)};
    TVectorArray curve{controls[0]};
    BezierToPoints(curve, controls, std::clamp(int(std::lround(longest / spacing)), 2, 100));
    for (const auto& r : curve) s.to(r.x, r.y);
}

}  // namespace

TVectorArray ZigzagOver(const TExtentsRecord& box, char strategy, float spacing, bool closingPass)
{
    const bool upright = strategy == SweepUpright;
    TSweep s(box, upright);
    if (!s.hasRoom() || !(s.height() / spacing < MostRows)) return {};
    const double first = closingPass ? s.y1 + spacing : s.y1, last = closingPass ? s.y2 - (upright ? 0.1 : 0.0005) : s.y2;
    double from = s.x1, to = s.x2;
    const double beyond = upright ? Rounding : spacing / 2;       // a level row that far out is drawn onto the edge
    for (int row = 0; s.height() >= spacing && first + row * double(spacing) <= last + beyond; row++) {
        const double y = std::min(first + row * double(spacing), last);
        s.to(from, y);
        s.to(to, y);
        std::swap(from, to);
    }
    if (closingPass)
        for (const auto [x, y] : {TPlanePoint{from, s.y2}, {to, s.y2}, {to, s.y1}, {from, s.y1}, {from, s.y2}}) s.to(x, y);
    return Transposed(s.path, upright);
}

TVectorArray RectSpiralOver(const TExtentsRecord& box, char strategy, float spacing, float cornerRadius)
{
    const bool transposed = strategy == SweepInwardsRight || strategy == SweepOutwardsLeft;
    TSweep s(box, transposed);
    if (!s.hasRoom() || !(spacing > 0)) return {};
    SpiralInwards(s, spacing, std::min({double(cornerRadius), s.width() / 2, s.height() / 2}));
    if (s.path.size() < 2) return {};
    const auto path = Transposed(s.path, transposed);
    return strategy == SweepOutwardsRight || strategy == SweepOutwardsLeft ? ReversedContours(path) : path;
}

TVectorArray SmoothSpiralOver(const TExtentsRecord& box, char strategy, float spacing)
{
    TSweep s(box, false);
    if (!s.hasRoom() || !(spacing > 0)) return {};
    const auto corners = SpiralCorners(s, strategy == SweepOutwardsLeft, spacing);
    s.to(corners[0].x, corners[0].y);
    for (size_t i = 1; i + 1 < corners.size(); i++) RoundSpiralCorner(s, corners[i - 1], corners[i], corners[i + 1], spacing);
    s.to(corners.back().x, corners.back().y);
    return s.path;
}
