#include "machines/drivers/arc_buffer.h"

#include <cmath>
#include <utility>

#include "paths/arc_fitting.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/plane_geometry.h"

namespace {

using TRun = std::span<const TVectorRecord>;

constexpr size_t LongestRun = 1000;
constexpr float CornerDegrees = 50;
constexpr double SmallestRadius = 0.017, LargestRadius = 9999, SmallestSweep = Degree;

// Where the run crosses the perpendicular through the middle of its chord.
TVectorRecord MiddleOf(TRun run)
{
    const auto middle = MidpointRecord(run.front(), run.back());
    const double dx = run.back().x - run.front().x, dy = run.back().y - run.front().y;
    const auto along = [&](const TVectorRecord& p) { return (p.x - middle.x) * dx + (p.y - middle.y) * dy; };
    for (size_t i = 1; i < run.size(); i++) {
        const double from = along(run[i - 1]), to = along(run[i]);
        if (from == to || from * to > 0) continue;
        const double share = from / (from - to);
        return {KindPoint, float(run[i - 1].x + (run[i].x - run[i - 1].x) * share), float(run[i - 1].y + (run[i].y - run[i - 1].y) * share), 0};
    }
    return run[run.size() / 2];
}

float Deviation(const TArcBuffer& buffer, const TCircleRecord& circle)
{
    const auto& run = buffer.points;
    const float leeway = buffer.test == TArcBuffer::LooserWhenFlat ? ArcToleranceFactor(circle.z) : 1;
    float deviation = 0;
    for (size_t i = 1; i < run.size(); i++) {
        if (run.size() > 3) deviation = std::max(deviation, DistanceFromCircle(circle, run[i]));
        deviation = std::max(deviation, DistanceFromCircle(circle, MidpointRecord(run[i - 1], run[i])) / leeway);
    }
    return deviation;
}

// The strict test wants the run to fit slightly flatter circles too, for as long as they fit better.
bool FitsCircle(const TArcBuffer& buffer)
{
    constexpr float pull = 0.6f;
    const int circles = buffer.test == TArcBuffer::Strict ? 3 : 1;
    auto middle = MiddleOf(buffer.points);
    float previous = buffer.tolerance;
    for (int i = 0; i < circles; i++) {
        const auto circle = CircleThrough3Points(buffer.points.front(), middle, buffer.points.back());
        if (circle.kind == KindEmpty) return false;
        const float deviation = Deviation(buffer, circle), share = pull * buffer.tolerance / circle.z;
        if (!(deviation < buffer.tolerance)) return false;
        if (deviation > std::exchange(previous, deviation)) break;
        middle.x += share * (circle.x - middle.x);
        middle.y += share * (circle.y - middle.y);
    }
    return true;
}

bool NewestPointContinues(TArcBuffer& buffer)
{
    const auto last = TRun(buffer.points).last(3);
    if (buffer.points.size() == LongestRun || IsCorner(last[0], last[1], last[2], CornerThreshold(CornerDegrees))) return false;
    const float chord = PointDistance(buffer.points.front(), last[1]);        // it shrinks beyond half a circle
    return chord >= std::exchange(buffer.previousChord, chord) && FitsCircle(buffer);
}

bool IsStraight(TRun run, float tolerance)
{
    return std::ranges::all_of(run.subspan(1, run.size() - 2), [&](const TVectorRecord& point) {
        return PointSegmentDistanceSq(run.front(), run.back(), point).value_or(INFINITY) < tolerance * tolerance;
    });
}

void EmitArcRun(TArcBuffer& buffer, const TMachineRecord& machine, TRun run)
{
    buffer.previousChord = 0;
    if (run.size() < 2) return;
    const auto arc = run.size() > 2 ? ArcThrough3Points(run.front(), MiddleOf(run), run.back()) : TArc{};
    const auto& end = run.back();
    if (arc.radius >= SmallestRadius && arc.radius < LargestRadius && std::abs(arc.sweep) > SmallestSweep)
        return buffer.arc(machine, arc, {end.x, end.y, end.z});
    const bool atOnce = arc.radius >= SmallestRadius && IsStraight(run, buffer.tolerance);
    for (const auto& point : atOnce ? run.last(1) : run.subspan(1)) buffer.straight(machine, WorkingMove, {point.x, point.y, point.z});
}

}  // namespace

void StartArcBuffer(TArcBuffer& buffer)
{
    buffer.tolerance = GetParam(GeneralBlock).ArcTolerance;
    buffer.points.clear();
    buffer.previousChord = 0;
}

void BufferArcMove(TArcBuffer& buffer, const TMachineRecord& machine, TMoveMode mode, TMachinePoint target)
{
    auto& points = buffer.points;
    const TVectorRecord point{KindLine, target.x, target.y, target.z};
    if (mode == RapidMove || points.empty() || points.back().z != point.z) {
        FlushArcBuffer(buffer, machine);
        buffer.straight(machine, mode, target);
        if (mode == WorkingMove && buffer.tolerance > 0) points = {point};
        return;
    }
    if (PointDistance(points.back(), point) == 0) return;     // it would hide a corner
    points.push_back(point);
    if (points.size() < 3 || NewestPointContinues(buffer)) return;
    EmitArcRun(buffer, machine, TRun(points).first(points.size() - 1));
    points.erase(points.begin(), points.end() - 2);
}

void FlushArcBuffer(TArcBuffer& buffer, const TMachineRecord& machine)
{
    EmitArcRun(buffer, machine, buffer.points);
    buffer.points.clear();
}
