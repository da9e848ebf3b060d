#include "pictures/tracing/point_stages.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

constexpr double Negligible = 0.001;

double Turn(const TTracedPoint& a, const TTracedPoint& b, const TTracedPoint& c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

// The tip of a spike lies on one line with its neighbours, too, but must stay.
bool RunsStraight(const TTracedPoint& a, const TTracedPoint& b, const TTracedPoint& c)
{
    return std::abs(Turn(a, b, c)) < Negligible && (b.x - a.x) * (c.x - b.x) + (b.y - a.y) * (c.y - b.y) >= 0;
}

// --- offsets -------------------------------------------------------------------------------------

struct TDirection {
    double x, y;
    TDirection(const TTracedPoint& from, const TTracedPoint& to)
    {
        const double length = std::hypot(to.x - from.x, to.y - from.y);
        x = (to.x - from.x) / length;
        y = (to.y - from.y) / length;
    }
};

void AppendCorner(TTracedLine& out, const TTracedPoint& before, const TTracedPoint& pixel, const TTracedPoint& behind, double distance)
{
    const TDirection in(before, pixel), on(pixel, behind);
    const auto add = [&](double ahead, double left) { out.push_back({pixel.x + in.x * ahead - in.y * left, pixel.y + in.y * ahead + in.x * left}); };
    const double cosine = in.x * on.x + in.y * on.y, sine = in.x * on.y - in.y * on.x;
    if (cosine < Negligible - 1) {            // the end of a stroke: around its last pixel
        add(distance, distance);
        add(distance, -distance);
    } else {
        add(-distance * sine / (1 + cosine), distance);
    }
}

// --- fewer points --------------------------------------------------------------------------------

TTracedLine WithoutCollinearPoints(const TTracedLine& line)
{
    if (line.size() < 3) return line;
    TTracedLine kept{line.front()};
    for (size_t i = 1; i + 1 < line.size(); i++)
        if (!RunsStraight(kept.back(), line[i], line[i + 1])) kept.push_back(line[i]);
    kept.push_back(line.back());
    return kept;
}

// The first point that is as far from the window's chord as the tolerance. Its last one, when none is farther than that.
size_t FirstStray(std::span<const TTracedPoint> window, double tolerance)
{
    const auto &from = window.front(), &to = window.back();
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    if (length < Negligible) return 1;
    const auto excess = [&](const TTracedPoint& point) { return std::abs(Turn(from, to, point)) - tolerance * length; };
    if (std::ranges::all_of(window, [&](const auto& point) { return excess(point) <= Negligible; })) return window.size() - 1;
    return std::ranges::find_if(window.subspan(1), [&](const auto& point) { return excess(point) >= 0; }) - window.begin();
}

class TReduction {
public:
    TReduction(const TTracedLine& line, const TPointReduction& settings) : points(line), how(settings) {}

    TTracedLine Run()
    {
        constexpr size_t longestWindow = 127;
        Keep(0);
        for (size_t next = 2; next < points.size(); next++) {
            if (next - anchor >= longestWindow) Keep(next - 1);
            else if (const size_t stray = StrayBefore(next); stray < next) CutWindow(stray, next);
        }
        const size_t last = points.size() - 1;
        if (how.rule != KeepFirstStray) Keep(last - 1);
        while (anchor < last) Keep(how.rule == KeepFirstStray ? StrayBefore(last) : last);
        return kept;
    }

private:
    size_t StrayBefore(size_t end) const { return anchor + FirstStray(std::span(points).subspan(anchor, end - anchor + 1), how.tolerance); }

    void Keep(size_t point)
    {
        if (point <= anchor && !kept.empty()) return;
        anchor = point;
        kept.push_back(points[point]);
    }

    void CutWindow(size_t stray, size_t next)
    {
        const size_t count = next - anchor;
        if (how.rule == KeepFirstStray) return Keep(stray);
        Keep(anchor + (how.rule == KeepMiddleAndEnd ? count / 2 : 1));
        Keep(how.rule == KeepBothEnds && count > 3 ? next - 2 : next - 1);
    }

    const TTracedLine& points;
    const TPointReduction how;
    TTracedLine kept;
    size_t anchor = 0;                        // kept last
};

}  // namespace

TTracedLine OffsetOutline(const TTracedLine& outline, double toTheLeft)
{
    if (outline.size() < 3 || toTheLeft <= 0) return outline;
    const size_t count = outline.size() - 1;
    TTracedLine moved;
    moved.reserve(outline.size());
    for (size_t i = 0; i < count; i++) AppendCorner(moved, outline[(i + count - 1) % count], outline[i], outline[i + 1], toTheLeft);
    moved.push_back(moved.front());
    return moved;
}

TTracedLine ReducedPoints(const TTracedLine& line, const TPointReduction& how)
{
    const auto points = how.rule == KeepBothEnds ? WithoutCollinearPoints(line) : line;
    return points.size() < 3 ? points : TReduction(points, how).Run();
}
