#include "paths/ramps_and_tabs.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paths/contours.h"
#include "paths/path_check.h"
#include "paths/spirals.h"
#include "paths/welding.h"
#include "store/extents.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"
#include "ui/widgets/fields.h"

namespace {

constexpr float SameDepth = 0.0002f, SmallestInfeed = 0.001f;

// --- ramps ----------------------------------------------------------------------------------------

TVectorArray RampAlongEnd(const TVectorArray& contour, const TEntryRamp& ramp)
{
    const TVectorArray backwards(contour.rbegin(), contour.rend());
    const auto run = RunAlong(backwards, 2 * std::max(ramp.length, 0.001f));
    const double whole = run.lengths.back();
    TVectorArray points;
    for (size_t i = run.points.size(); i-- > 0;) {
        const double share = whole > 0 ? run.lengths[i] / whole : 0;           // still to go
        auto point = run.points[i];
        if (std::abs(ramp.sideways) > 0.0005f && i > 0) {
            const auto beside = SegmentNormal(point, run.points[i - 1], ramp.sideways * float(share));
            point.x += beside.x, point.y += beside.y;
        }
        points.push_back({KindLine, point.x, point.y, ramp.depth * float(1 - share)});
    }
    points.back().z = ramp.endDepth;
    return points;
}

TVectorArray RampAlongStart(const TVectorArray& contour, const TEntryRamp& ramp)
{
    const auto run = ThereAndBack(contour, ramp.length);
    const double whole = run.lengths.back();
    TVectorArray points;
    for (size_t i = 0; i < run.points.size(); i++)
        points.push_back({KindLine, run.points[i].x, run.points[i].y, whole > 0 ? float(ramp.depth * run.lengths[i] / whole) : 0});
    points.back().z = ramp.depth;
    return points;
}

// --- holding tabs ---------------------------------------------------------------------------------

struct TTabs {
    double centreX = 0, centreY = 0, width = 0;
    std::vector<double> angles;               // bands that lead outwards from the centre
    double depth = 0;                         // the tool stays above it inside them
};

struct TBandPlace { double along, across; };
TBandPlace PlaceInBand(const TTabs& tabs, double angle, const TVectorRecord& p)
{
    const double x = p.x - tabs.centreX, y = p.y - tabs.centreY;
    return {x * std::cos(angle) + y * std::sin(angle), y * std::cos(angle) - x * std::sin(angle)};
}

bool IsInBand(const TTabs& tabs, const TVectorRecord& p)
{
    return std::ranges::any_of(tabs.angles, [&](double angle) {
        const auto place = PlaceInBand(tabs, angle, p);
        return place.along > 0 && std::abs(place.across) < tabs.width / 2;
    });
}

TVectorRecord PointBetween(const TVectorRecord& a, const TVectorRecord& b, double share)
{
    const float t = float(share);
    return {KindLine, std::lerp(+a.x, +b.x, t), std::lerp(+a.y, +b.y, t), std::lerp(+a.z, +b.z, t)};
}

// The shares of a line at which it meets the edges of the bands, from 0 to 1.
std::vector<double> CutsAtBands(const TTabs& tabs, const TVectorRecord& from, const TVectorRecord& to)
{
    std::vector<double> cuts{0, 1};
    const auto addWhere = [&](double a, double b) {          // the value turns 0
        if (a != b && a / (a - b) > 0 && a / (a - b) < 1) cuts.push_back(a / (a - b));
    };
    for (const double angle : tabs.angles) {
        const auto a = PlaceInBand(tabs, angle, from), b = PlaceInBand(tabs, angle, to);
        addWhere(a.along, b.along);
        addWhere(a.across - tabs.width / 2, b.across - tabs.width / 2);
        addWhere(a.across + tabs.width / 2, b.across + tabs.width / 2);
    }
    std::ranges::sort(cuts);
    return cuts;
}

// --- writing --------------------------------------------------------------------------------------

class TPassWriter {
public:
    TPassWriter(TVectorArray& output, TTabs bands) : path(output), tabs(std::move(bands)) {}
    bool isDown() const { return down; }
    const TVectorRecord& place() const { return path.back(); }

    void lift(const TVectorRecord& to)
    {
        path.push_back({KindContour, to.x, to.y, 0});
        wanted = 0;
        down = true;
    }
    void cut(const TVectorRecord& to, float depth)
    {
        const TVectorRecord from{KindLine, place().x, place().y, std::exchange(wanted, depth)}, end{KindLine, to.x, to.y, depth};
        if (tabs.angles.empty() || std::max(+from.z, depth) <= tabs.depth) return add(end);
        const auto cuts = CutsAtBands(tabs, from, end);
        for (size_t i = 1; i < cuts.size(); i++) {
            const bool held = IsInBand(tabs, PointBetween(from, end, (cuts[i - 1] + cuts[i]) / 2));
            for (const double share : {cuts[i - 1], cuts[i]}) {
                auto point = PointBetween(from, end, share);
                if (held) point.z = std::min(+point.z, float(tabs.depth));
                add(point);
            }
        }
    }

private:
    void add(const TVectorRecord& r)
    {
        const auto& last = path.back();
        if (last.x != r.x || last.y != r.y || last.z != r.z) path.push_back(r);
    }

    TVectorArray& path;
    TTabs tabs;
    float wanted = 0;                         // depth of the last record, which a tab may have kept higher
    bool down = false;                        // the path's last record is ours
};

// --- passes ---------------------------------------------------------------------------------------

// Straight on, without leaving what the closed contours hold.
bool LeadsThroughArea(const TVectorArray& closed, const TVectorRecord& from, const TVectorRecord& to)
{
    constexpr double atEnds = 0.001;
    const TPlaneLine way{from.x, from.y, to.x, to.y};
    const auto middle = MidpointRecord(from, to);
    bool inside = false;
    for (size_t i = 1; i < closed.size(); i++) {
        const auto &a = closed[i - 1], &b = closed[i];
        if (b.kind == KindContour) continue;
        const auto crossing = CrossingOf(way, {a.x, a.y, b.x, b.y});
        if (crossing && crossing->onFirst > atEnds && crossing->onFirst < 1 - atEnds && crossing->onSecond >= 0 && crossing->onSecond <= 1) return false;
        if ((a.y <= middle.y) != (b.y <= middle.y) && a.x + (double(middle.y) - a.y) / (double(b.y) - a.y) * (double(b.x) - a.x) < middle.x) inside = !inside;
    }
    return inside;
}

void Enter(TPassWriter& out, const TVectorArray& ramp, float depth, const TVectorArray& area)
{
    const bool there = out.isDown() && SamePoint(out.place(), ramp.front());
    if (out.isDown() && !there && SamePoint(out.place(), ramp.back()))
        for (size_t i = ramp.size(); i-- > 0;) out.cut(ramp[i], depth);        // back along what is cut already
    else if (!there && !(out.isDown() && LeadsThroughArea(area, out.place(), ramp.front()))) out.lift(ramp.front());
    for (const auto& point : ramp) out.cut(point, depth + point.z);
}

bool CutPasses(TPassWriter& out, const std::vector<TVectorArray>& contours, const TVectorArray& area, const TTabbedPasses& passes)
{
    const float slope = float(std::tan(std::clamp(+passes.rampFromVertical, 0.0f, 89.0f) * Degree));
    float depth = passes.startDepth;
    for (bool last = false; !last;) {
        const float rest = std::max(passes.finalDepth - depth, 0.0f);
        last = passes.infeed < SmallestInfeed || passes.infeed + SameDepth >= rest;
        const float infeed = last ? rest : passes.infeed;
        for (const auto& contour : contours) {
            Enter(out, BuildEntryRamp(contour, {.length = slope * infeed, .depth = infeed, .endDepth = infeed, .last = last}), depth, area);
            for (const auto& point : contour) out.cut(point, depth + infeed);
            if (EscPressed()) return false;
        }
        depth += infeed;
    }
    return true;
}

// --- finishing contours ---------------------------------------------------------------------------

struct TFoot {
    size_t line = 0;                          // its end's place among the records
    TVectorRecord place;
    float distance = 1e30f;
};
TFoot NearestFoot(const TVectorArray& contours, const TVectorRecord& to)
{
    TFoot nearest;
    for (size_t i = 1; i < contours.size(); i++) {
        if (contours[i].kind == KindContour) continue;
        const auto place = NearestPointOnSegment(contours[i - 1], contours[i], to);
        if (place && PointDistance(*place, to) < nearest.distance) nearest = {i, *place, PointDistance(*place, to)};
    }
    return nearest;
}

TVectorArray StartingNear(const TVectorArray& contour, const TVectorRecord& to)
{
    const auto foot = NearestFoot(contour, to);
    if (foot.line == 0 || !SamePoint(contour.front(), contour.back())) return contour;
    auto turned = contour;
    turned.insert(turned.begin() + foot.line, foot.place);
    return StartingAt(turned, foot.line);
}

// How far the way leads on without a corner, but no farther than the length. Near a corner other walls are near, too.
double LengthBeforeCorner(const TVectorArray& way, float length)
{
    const float corner = CornerThreshold(20);
    const auto run = RunAlong(way, length);
    for (size_t i = 1; i + 1 < run.points.size(); i++)
        if (IsCorner(run.points[i - 1], run.points[i], run.points[i + 1], corner)) return run.lengths[i] / 2;
    return run.lengths.back();
}

// From beside the contour into its start. The way is its last stretch, backwards; for the way out it is the first one.
TVectorArray ApproachCurve(const TVectorArray& way, const TVectorRecord& from, float size)
{
    constexpr int steps = 6;
    const double length = LengthBeforeCorner(way, size);
    const float aside = std::min(0.2f * float(length), 0.63f * PointDistance(from, way[0]));
    TVectorArray curve{way[0]};
    TVectorRecord before = way[0];
    float side = 0;
    for (int i = 1; i <= steps; i++) {
        const double share = double(i) / steps;
        auto point = RunAlong(way, length * share).points.back();
        if (i == 1) side = TurnsLeft(way[0], point, from) ? 1.0f : -1.0f;
        const auto beside = SegmentNormal(before, point, side * aside * float(share * share));
        before = point;
        point.x += beside.x, point.y += beside.y;
        curve.push_back(point);
    }
    std::ranges::reverse(curve);
    return curve;
}

// The largest curve that keeps off the walls, with the move to it; none where there is no room for any.
TVectorArray FreeCurve(const TVectorArray& way, const TVectorRecord& from, float size, const TFreeSide& free, bool leadsIn)
{
    for (const float share : {1.0f, 0.5f, 0.25f}) {
        auto curve = ApproachCurve(way, from, size * share);
        if (free.allows(curve) && (!leadsIn || free.allows({from, curve.front()}))) return curve;
    }
    return {};
}

void CutFinishing(TPassWriter& out, const TVectorArray& contours, const TVectorArray& roughed, const TTabbedPasses& passes)
{
    const auto box = VectorArrayExtents(roughed);
    const float size = std::min(std::min(box.max.x - box.min.x, box.max.y - box.min.y) / 3, 2.0f);
    const auto cut = [&](const TVectorArray& points) {
        for (const auto& point : points) out.cut(point, passes.finishingDepth);
    };
    const TFreeSide free(contours, {out.place().x, out.place().y});
    auto finishing = SplitContours(contours);
    std::ranges::sort(finishing, {}, [&, tool = TVectorRecord(out.place())](const auto& contour) { return NearestFoot(contour, tool).distance; });
    float allowance = -1;                     // between the contours, as the first one shows it
    for (auto& contour : finishing) {
        // Each contour is entered from where the passes were.
        const bool goesOn = allowance < 0;
        const TVectorRecord from = goesOn ? out.place() : NearestFoot(roughed, contour.front()).place;
        contour = StartingNear(contour, from);
        const float distance = PointDistance(from, contour.front());
        if (goesOn) allowance = distance;
        const bool beside = distance <= 1.5f * allowance + 0.01f && free.allows({from, contour.front()});
        if (!goesOn || !beside) out.lift(beside ? from : contour.front());
        const bool curved = passes.withApproach && beside && size > 0.001f && SamePoint(contour.front(), contour.back());
        if (curved) cut(FreeCurve({contour.rbegin(), contour.rend()}, from, size, free, true));
        cut(contour);
        if (!curved) continue;
        auto leaving = FreeCurve(contour, from, size, free, false);
        std::ranges::reverse(leaving);
        cut(leaving);
    }
}

TTabs TabsOf(const TVectorArray& contours, const TTabbedPasses& passes, bool finishes)
{
    const auto box = VectorArrayExtents(contours);
    const float depth = (finishes ? passes.finishingDepth : passes.finalDepth) - passes.tabHeight;
    TTabs tabs{(double(box.min.x) + box.max.x) / 2, (double(box.min.y) + box.max.y) / 2, passes.tabWidth, {}, depth};
    for (int i = 0; i < passes.tabCount; i++) tabs.angles.push_back((passes.tabAngle + i * 360.0 / passes.tabCount) * Degree);
    return tabs;
}

}  // namespace

TVectorArray BuildEntryRamp(const TVectorArray& contour, const TEntryRamp& ramp)
{
    if (contour.empty()) return {};
    return ramp.last && CanClose(contour) && SamePoint(contour.front(), contour.back()) ? RampAlongEnd(contour, ramp) : RampAlongStart(contour, ramp);
}

bool AppendDepthPasses(TVectorArray& path, const TVectorArray& contours, const TVectorArray& finishing, const TTabbedPasses& passes)
{
    const auto parts = SplitContours(contours);
    if (parts.empty()) return true;
    const size_t before = path.size();
    const double infeeds = passes.infeed < SmallestInfeed ? 1 : (double(passes.finalDepth) - passes.startDepth) / passes.infeed;
    if (!RoomForPoints(double(before) + double(contours.size()) * infeeds)) return false;
    TPassWriter out(path, TabsOf(contours, passes, !finishing.empty()));
    if (!CutPasses(out, parts, passes.crossesArea ? ClassifyContours(contours).closed : TVectorArray(), passes)) {
        path.resize(before);
        return false;
    }
    if (!finishing.empty()) CutFinishing(out, finishing, contours, passes);
    return true;
}
