#include "paths/spirals.h"

#include <algorithm>
#include <cmath>

#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "store/plane_geometry.h"

namespace {

constexpr double FullTurn = 2 * Pi;
constexpr float SmallestPitch = 0.009f, SmallestAngleStep = float(Pi / 2000);

// Points around a centre, in polar coordinates.
class TRoundPath {
public:
    TRoundPath(TVectorArray& output, float centreX, float centreY, int pointKind) : path(output), x(centreX), y(centreY), kind(pointKind) {}

    void start(double radius, double angle) { path.push_back(at(KindContour, radius, angle, 0)); }
    void lineTo(double radius, double angle, double depth)
    {
        const auto point = at(kind, radius, angle, kind == KindLine ? depth : 0);
        const bool repeated = !path.empty() && (path.back().kind == kind || kind == KindPoint) && PointDistance3D(path.back(), point) < SamePointDistance;
        if (!repeated) path.push_back(point);
    }
    void circle(double radius, double from, double step, double depth)         // ends where it begins
    {
        const int points = int(std::ceil(FullTurn / std::abs(step) - 1e-6));
        for (int i = 1; i < points; i++) lineTo(radius, from + i * step, depth);
        lineTo(radius, from, depth);
    }

private:
    TVectorRecord at(int recordKind, double radius, double angle, double depth) const
    {
        return {uint8_t(recordKind), float(x + radius * std::cos(angle)), float(y + radius * std::sin(angle)), float(depth)};
    }

    TVectorArray& path;
    double x, y;
    int kind;
};

// As few points as the eye allows: the lines are at least 0.025 mm long.
double CircleStep(double wanted, double radius)
{
    const double smallest = std::max(0.005, 0.025 / radius);
    return std::abs(wanted) >= smallest ? wanted : std::copysign(FullTurn / std::max(std::floor(FullTurn / smallest), 3.0), wanted);
}

}  // namespace

bool RoomForPoints(double count)
{
    constexpr double mostPoints = 1e7;
    return count <= mostPoints || Fail(ErrorPathTooLong);
}

bool AppendSpiral(TVectorArray& path, const TSpiral& spiral)
{
    const double startRadius = std::max(spiral.startRadius, 0.0f), endRadius = std::max(spiral.endRadius, 0.0f);
    const double pitch = std::abs(spiral.radialPitch), sinking = std::abs(spiral.depthPitch), step = spiral.angleStep;
    const bool turnsInPlace = startRadius == endRadius && (sinking <= 0 || startRadius <= SmallestPitch);
    if (turnsInPlace || std::abs(step) <= SmallestAngleStep || (pitch <= SmallestPitch && sinking <= SmallestPitch)) return false;

    // The spiral ends at the radius or at the depth, whichever comes first, and exactly there.
    double turns = 1e30;
    if (startRadius != endRadius && pitch > 0) turns = std::abs(endRadius - startRadius) / pitch;
    if (sinking > 0) turns = std::min(turns, std::max(double(spiral.finalDepth) - spiral.startDepth, 0.0) / sinking);
    const double whole = turns * FullTurn, direction = endRadius < startRadius ? -1 : startRadius == endRadius ? 0 : 1;
    const bool inwards = direction < 0;
    if (!RoomForPoints(double(path.size()) + whole / std::abs(step))) return false;

    TRoundPath round(path, spiral.centreX, spiral.centreY, sinking > 0 ? KindLine : KindPoint);
    if (spiral.startDepth == 0) round.start(startRadius, spiral.startAngle);
    else round.lineTo(startRadius, spiral.startAngle, spiral.startDepth);
    constexpr double smallestCircle = 0.1;
    const auto circleAt = [&](double angle, double radius, double depth) {
        if (radius >= smallestCircle) round.circle(radius, angle, step, depth);
    };
    if (spiral.circles == 'K' || spiral.circles == (inwards ? 'J' : 'E')) circleAt(spiral.startAngle, startRadius, spiral.startDepth);
    double angle = 0, radius = startRadius, depth = spiral.startDepth;
    for (int i = 1; angle < whole; i++) {
        angle = std::min(i * std::abs(step), whole);
        radius = startRadius + direction * pitch * angle / FullTurn;
        depth = spiral.startDepth + sinking * angle / FullTurn;
        round.lineTo(radius, spiral.startAngle + std::copysign(angle, step), depth);
    }
    if (spiral.circles == 'K' || spiral.circles == (inwards ? 'E' : 'J')) circleAt(spiral.startAngle + std::copysign(angle, step), radius, depth);
    return true;
}

bool AppendCircleClearing(TVectorArray& path, const TCircleClearing& circles)
{
    const double startRadius = std::max(circles.startRadius, 0.0f), endRadius = std::max(circles.endRadius, 0.0f), wanted = std::abs(circles.radialStep);
    if (startRadius == endRadius || wanted <= SmallestPitch) return false;

    // Near the centre half a step is enough.
    const double outermost = std::max(startRadius, endRadius), smallest = std::min(wanted / 2, outermost);
    const double first = std::max(startRadius, smallest), last = std::max(endRadius, smallest);
    const int gaps = int(std::ceil(std::abs(last - first) / wanted - 1e-6));
    const double radialStep = gaps > 0 ? (last - first) / gaps : 0,
        depthStep = gaps > 0 ? (double(circles.endDepth) - circles.startDepth) / gaps : 0;

    if (!RoomForPoints(double(path.size()) + gaps * FullTurn / std::abs(CircleStep(circles.angleStep, outermost)))) return false;
    TRoundPath round(path, circles.centreX, circles.centreY, circles.threeDimensional ? KindLine : KindPoint);
    if (circles.mode == TCircleClearing::FromCentre) round.start(0, 0);
    if (circles.mode == TCircleClearing::Joined) round.start(first, 0);
    if (circles.mode == TCircleClearing::Continued && circles.rampWidth > 0) {
        const double way = std::min(std::tan(circles.rampFromVertical * Degree) * circles.rampWidth / 2, first);
        round.lineTo(first - way, 0, circles.endDepth - circles.rampWidth);
    }
    for (int i = 0; i <= gaps; i++) {
        const double radius = first + i * radialStep, depth = circles.startDepth + i * depthStep;
        if (circles.mode == TCircleClearing::Separate) round.start(radius, 0);
        round.lineTo(radius, 0, depth);
        round.circle(radius, 0, CircleStep(circles.angleStep, radius), depth);
    }
    return true;
}

bool AppendRadialClearing(TVectorArray& path, const TRadialClearing& lines)
{
    const double spacing = std::abs(lines.spacing);
    if (lines.firstRadius == lines.secondRadius || spacing <= SmallestPitch) return false;
    const int count = std::max(int(std::nearbyint(lines.secondRadius * FullTurn / spacing)), 1);
    if (!RoomForPoints(double(path.size()) + 2.0 * count)) return false;
    TRoundPath round(path, lines.centreX, lines.centreY, lines.threeDimensional ? KindLine : KindPoint);
    for (int i = 0; i < count; i++) {
        const double angle = i * FullTurn / count;
        const bool outwards = i % 2 == 0;
        const struct { double radius, depth; } inner{lines.firstRadius, lines.firstDepth}, outer{lines.secondRadius, lines.secondDepth};
        const auto from = outwards ? inner : outer, to = outwards ? outer : inner;
        if (i == 0 || lines.separateLines) round.start(from.radius, angle);
        round.lineTo(from.radius, angle, from.depth);
        round.lineTo(to.radius, angle, to.depth);
    }
    return true;
}
