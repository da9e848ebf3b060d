#include "reliefmachining/strategies/rounded_spirals.h"

#include <algorithm>
#include <cmath>

#include "store/plane_geometry.h"

namespace {

struct TCorner { double x, y; };

// --- blended corners ---

// Both directions reach the middle after the same number of turns.
TCorner StepsOf(const TPatternBox& box, double step)
{
    const double larger = std::max(box.width(), box.height());
    return {step * box.width() / larger, step * box.height() / larger};
}

int TurnsOf(const TPatternBox& box, double step) { return int(std::max(box.width(), box.height()) / 2 / step) + 1; }

std::vector<TCorner> CornersInwards(const TPatternBox& box, double step)
{
    const auto by = StepsOf(box, step);
    std::vector<TCorner> corners{{box.left, box.bottom}};
    for (int turn = 0; turn <= TurnsOf(box, step); turn++) {
        const auto inside = [&](int turns) { return box.inset(std::min(turns * by.x, box.width() / 2), std::min(turns * by.y, box.height() / 2)); };
        const auto ring = inside(turn);
        corners.insert(corners.end(), {{ring.left, ring.top}, {ring.right, ring.top}, {ring.right, ring.bottom}, {inside(turn + 1).left, ring.bottom}});
    }
    return corners;
}

std::vector<TCorner> CornersOutwards(const TPatternBox& box, double step)
{
    const auto by = StepsOf(box, step);
    const auto around = [&](int turns) {
        return box.inset(std::max(box.width() / 2 - turns * by.x, 0.0), std::max(box.height() / 2 - turns * by.y, 0.0));
    };
    std::vector<TCorner> corners{{box.centreX(), box.centreY()}, {box.centreX(), around(1).bottom}};
    for (int turn = 1; turn <= TurnsOf(box, step); turn++) {
        const auto ring = around(turn);
        corners.insert(corners.end(), {{ring.right, ring.bottom}, {ring.right, ring.top}, {ring.left, ring.top}, {ring.left, around(turn + 1).bottom}});
    }
    return corners;
}

void AppendDistinct(TStrokes& path, TCorner point)
{
    if (path.records.empty() || !SamePoint(path.records.back(), {KindPoint, float(point.x), float(point.y)})) path.to(point.x, point.y);
}

struct TBlendEnd { TCorner at; int lines; };

// So far from the corner along a leg, but no farther than its middle.
TBlendEnd BlendEnd(TCorner corner, TCorner other, double room, double step)
{
    const double leg = std::hypot(other.x - corner.x, other.y - corner.y), length = std::min(room, leg / 2), share = leg > 0 ? length / leg : 0;
    return {{std::lerp(corner.x, other.x, share), std::lerp(corner.y, other.y, share)}, int(std::nearbyint(length / step))};
}

// A blend is as long as the corner is away from the sides of the box: the outermost turn stays sharp.
void AppendCorner(TStrokes& path, TCorner before, TCorner corner, TCorner after, const TPatternBox& box, double step)
{
    double roomBefore = std::min(corner.x - box.left, box.right - corner.x), roomAfter = std::min(corner.y - box.bottom, box.top - corner.y);
    if (std::abs(corner.x - before.x) <= std::abs(corner.y - before.y)) std::swap(roomBefore, roomAfter);
    if (std::min(roomBefore, roomAfter) < step / 2) return AppendDistinct(path, corner);
    const auto entry = BlendEnd(corner, before, roomBefore, step), exit = BlendEnd(corner, after, roomAfter, step);
    const int lines = std::clamp(std::max(entry.lines, exit.lines), 2, 100);
    for (int i = 0; i <= lines; i++) {
        const double t = double(i) / lines;
        const auto blend = [t](double a, double b, double c) { return std::lerp(std::lerp(a, b, t), std::lerp(b, c, t), t); };
        AppendDistinct(path, {blend(entry.at.x, corner.x, exit.at.x), blend(entry.at.y, corner.y, exit.at.y)});
    }
}

}  // namespace

TVectorArray BlendedRectSpiralPaths(const TPlanePattern& pattern, const TPatternBox& box)
{
    const double step = pattern.step;
    const auto corners = pattern.inwards ? CornersInwards(box, step) : CornersOutwards(box, step);
    TStrokes path;
    AppendDistinct(path, corners.front());
    for (size_t i = 1; i + 1 < corners.size(); i++) AppendCorner(path, corners[i - 1], corners[i], corners[i + 1], box, step);
    AppendDistinct(path, corners.back());
    return path.records;
}

// --- corners of one radius ---

// Clockwise from the angle on, its start included.
static std::vector<TCorner> QuarterCircle(double x, double y, double radius, double start)
{
    const double linesPerRadian = std::clamp(4 * radius, 12 / Pi, radius > 250 ? 115.0 : 80.0);
    const int lines = int(std::nearbyint(linesPerRadian * Pi / 2));
    std::vector<TCorner> points;
    for (int i = 0; i <= lines; i++) {
        const double angle = start - Pi / 2 * i / lines;
        points.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
    return points;
}

TVectorArray RoundedRectSpiralPaths(const TPlanePattern& pattern, TPatternBox box)
{
    const double step = pattern.step;
    double radius = std::min({std::max<double>(pattern.cornerRadius, 0), box.width() / 2, box.height() / 2});
    TStrokes path;
    const auto turn = [&](double x, double y, double start) {
        for (const auto point : QuarterCircle(x, y, radius, start)) AppendDistinct(path, point);
    };
    if (box.width() > step / 2)
        for (const auto point : QuarterCircle(box.left + radius, box.bottom - step + radius, radius, -Pi / 2))
            if (point.y >= box.bottom) AppendDistinct(path, point);
    if (path.records.empty()) path.start(box.left, box.bottom);
    while (box.height() >= step / 2 && box.width() >= step / 2) {
        turn(box.left + radius, box.top - radius, Pi);
        turn(box.right - radius, box.top - radius, Pi / 2);
        turn(box.right - radius, box.bottom + radius, 0);
        box = box.inset(step, 0);
        if (box.width() < step / 2) break;
        radius = std::min(radius, box.width() / 2);
        turn(box.left + radius, box.bottom + radius, -Pi / 2);
        box = box.inset(0, step);
        radius = std::min(radius, box.height() / 2);
    }
    if (box.width() > 0 && box.height() > 0) {
        AppendDistinct(path, {box.left, box.top});
        AppendDistinct(path, {box.right, box.top});
    }
    if (!pattern.inwards) {
        std::ranges::reverse(path.records);
        std::swap(path.records.front().kind, path.records.back().kind);
    }
    return path.records;
}
