#include "vectorops/rounding.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

#include "store/curve_points.h"
#include "store/elements.h"
#include "store/plane_geometry.h"

// --- corners -------------------------------------------------------------------------------------

namespace {

TVectorRecord Between(const TVectorRecord& a, const TVectorRecord& b, float share)
{
    return {b.kind, std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share), std::lerp(a.z, b.z, share)};
}

struct TCurveEnd { TVectorRecord point; int lines; };
TCurveEnd CurveEndTowards(const TVectorRecord& corner, const TVectorRecord& neighbour, float distance)
{
    const float length = PointDistance3D(corner, neighbour);
    if (length >= 2 * distance) return {Between(corner, neighbour, length > 0 ? distance / length : 0), 4};
    return {Between(corner, neighbour, 0.5f), 3 * int(std::nearbyint(length / distance))};
}

// Flat points lie at their tool's depth meanwhile, so that they go together with those that have a depth of their own.
class TCornerRounder {
public:
    explicit TCornerRounder(const TCornerRounding& rounding) : how(rounding) {}

    void take(TVectorRecord r)
    {
        if (r.kind == KindToolDepths) toolDepth = r.y;
        if (r.kind == KindContour || StartsGroupShape(r)) {
            endContour();
            records.push_back({r.kind, r.x, r.y, r.kind == KindContour ? 0 : r.z});
            pending = {KindContour, r.x, r.y, toolDepth};
        } else if (r.kind == KindPoint || r.kind == KindLine || r.kind == KindCurvePoint) {
            if (r.kind == KindPoint) r.z = toolDepth;
            goOnTo(r);
        } else {
            if (r.kind != KindToolDepths) endContour();
            records.push_back(r);
        }
    }
    TVectorArray finish()
    {
        endContour();
        return std::move(records);
    }

private:
    void goOnTo(const TVectorRecord& next)
    {
        const bool rounds = previous && (previous->kind != KindContour || (how.firstCornerToo && next.kind == KindPoint));
        if (rounds) round(*previous, *pending, next);
        else if (pending) write(*pending);
        previous = pending;
        pending = next;
    }
    void endContour()
    {
        if (pending) write(*pending);
        previous = pending = std::nullopt;
    }
    void round(const TVectorRecord& before, const TVectorRecord& corner, const TVectorRecord& after)
    {
        constexpr int mostLines = 8;
        const auto from = CurveEndTowards(corner, before, how.distance), to = CurveEndTowards(corner, after, how.distance);
        const int lines = how.mode < 0 ? 2 : how.mode < 2 ? std::max({from.lines, to.lines, 2}) : std::min(how.mode, mostLines);
        for (int i = 0; i <= lines; i++) {
            const float share = float(i) / float(lines);
            auto point = Between(Between(from.point, corner, share), Between(corner, to.point, share), share);
            point.kind = before.kind == KindLine || corner.kind == KindLine || after.kind == KindLine ? KindLine : KindPoint;
            write(point);
        }
    }
    void write(TVectorRecord point)
    {
        if (point.kind == KindContour) return;            // written when it came
        if (point.kind == KindPoint) point.z = 0;
        const bool repeated = !records.empty() && records.back().kind == point.kind && PointDistance3D(records.back(), point) < SamePointDistance;
        if (!repeated) records.push_back(point);
    }

    TCornerRounding how;
    TVectorArray records;
    std::optional<TVectorRecord> previous, pending;       // the corner is the pending one
    float toolDepth = 0;
};

}  // namespace

TVectorArray RoundedCorners(const TVectorArray& records, const TCornerRounding& how)
{
    TCornerRounder rounder(how);
    for (const auto& r : records) rounder.take(r);
    return rounder.finish();
}

// --- arcs ----------------------------------------------------------------------------------------

namespace {

TArc ArcOf(const TVectorRecord& r) { return {r.x, r.y, r.z}; }

TVectorRecord CentreOfArc(const TVectorRecord& start, const TArc& arc)
{
    return {KindPoint, float(start.x - arc.radius * std::cos(arc.start)), float(start.y - arc.radius * std::sin(arc.start)), 0};
}

std::optional<TVectorArray> AsFullCircle(std::span<const TVectorRecord> contour, float tolerance)
{
    constexpr size_t mostRecords = 8;
    if (contour.size() > mostRecords || contour[0].kind != KindContour || !SamePoint(contour.front(), contour.back())) return {};
    std::vector<size_t> arcs;
    for (size_t i = 1; i < contour.size(); i++)
        if (contour[i].kind == KindArc) arcs.push_back(i);
    if (arcs.size() < 2) return {};

    TVectorRecord centre{KindPoint};
    float radius = 0;
    for (const size_t i : arcs) {
        const auto own = CentreOfArc(contour[i - 1], ArcOf(contour[i]));
        const float count = float(arcs.size());
        centre.x += own.x / count, centre.y += own.y / count;
        radius += contour[i].x / count;
    }
    const auto &start = contour[arcs[0] - 1], &firstArc = contour[arcs[0]];
    const auto isOnCircle = [&](const TVectorRecord& point) { return std::abs(PointDistance(point, centre) - radius) <= tolerance; };
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &from = contour[i - 1], &r = contour[i];
        const bool fits = r.kind == KindArc
            ? (r.z > 0) == (firstArc.z > 0) && PointDistance(CentreOfArc(from, ArcOf(r)), centre) <= tolerance && std::abs(r.x - radius) <= tolerance
            : from.kind == KindArc || (isOnCircle(r) && isOnCircle(MidpointRecord(from, r)));
        if (!fits) return {};
    }
    return TVectorArray{{KindContour, start.x, start.y, 0}, {KindArc, radius, firstArc.y, float(2 * Pi)}, {KindPoint, start.x, start.y, 0}};
}

void AppendBeziers(TVectorArray& out, const TVectorRecord& start, const TArc& arc)
{
    constexpr double largestSweep = 0.6108653, shortestCurve = 0.1;
    const auto centre = CentreOfArc(start, arc);
    const auto point = [&](uint8_t kind, double angle, double along) {         // along the tangent there
        const double c = std::cos(angle), s = std::sin(angle);
        return TVectorRecord{kind, float(centre.x + arc.radius * (c - along * s)), float(centre.y + arc.radius * (s + along * c)), 0};
    };
    if (std::abs(arc.radius * arc.sweep) <= shortestCurve) {
        out.insert(out.end(), {point(KindPoint, arc.start + arc.sweep / 2, 0), point(KindPoint, arc.start + arc.sweep, 0)});
        return;
    }
    const int pieces = int(std::abs(arc.sweep) / largestSweep) + 1;
    const double sweep = arc.sweep / pieces, handle = 4 * std::tan(sweep / 4) / 3;
    for (int i = 0; i < pieces; i++) {
        const double from = arc.start + i * sweep, to = from + sweep;
        out.insert(out.end(), {point(KindFirstControl, from, handle), point(KindSecondControl, to, -handle), point(KindBezierEnd, to, 0)});
    }
}

}  // namespace

TVectorArray MergeArcsIntoFullCircles(const TVectorArray& records, float tolerance)
{
    TVectorArray merged;
    for (auto first = records.begin(); first != records.end();) {
        const auto end = std::find_if_not(first + 1, records.end(), [](const TVectorRecord& r) { return DrawsLine(r) || r.kind == KindArc; });
        if (const auto circle = AsFullCircle({first, end}, tolerance)) Append(merged, *circle);
        else merged.insert(merged.end(), first, end);
        first = end;
    }
    return merged;
}

TVectorArray ConvertArcsToBeziers(const TVectorArray& records)
{
    TVectorArray out;
    TVectorRecord position;
    for (size_t i = 0; i < records.size(); i++) {
        if (records[i].kind == KindEmpty) continue;
        if (records[i].kind != KindArc) {
            out.push_back(records[i]);
        } else {
            AppendBeziers(out, position, ArcOf(records[i]));
            const bool endFollows = i + 1 < records.size() && records[i + 1].kind == KindPoint && !StartsGroupShape(records[i + 1]);
            if (endFollows) i++, out.back().x = records[i].x, out.back().y = records[i].y;
        }
        if (BeginsContour(out.back()) || DrawsLine(out.back()) || out.back().kind == KindBezierEnd) position = out.back();
    }
    return out;
}
