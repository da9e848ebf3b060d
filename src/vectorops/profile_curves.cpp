#include "vectorops/profile_curves.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "shell/services/not_built.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"

namespace {

void AppendArc(TVectorArray& profile, double radius, double start, double sweep)
{
    constexpr int fineResolution = 160;
    const int before = std::exchange(ArcResolution, fineResolution);
    const auto from = profile.back();
    ArcToPoints(profile, {KindPoint, from.x, from.y, 0}, radius, radius, start, sweep);
    ArcResolution = before;
}

// A piece of a sphere: a hollow, or with a negative height a dome.
TVectorArray SphereSection(const TProfileToolParams& shape)
{
    const double radius = shape.segment[0], height = shape.segment[1], scale = shape.segment[2];
    const double angle = std::acos(std::clamp((radius - std::abs(height)) / radius, -1.0, 1.0));
    TVectorArray profile{{KindContour, 0, float(-height), 0}};
    if (height >= 0) AppendArc(profile, radius, -Pi / 2, angle);
    else AppendArc(profile, radius, Pi / 2, -angle);
    if (scale > 0)
        for (auto& r : profile) r.y = float(r.y * scale);
    return profile;
}

}  // namespace

TVectorArray EmitProfilePoints(const TProfileToolParams& shape, int steps)
{
    constexpr double steepest = 0.0005;
    const double angle = shape.angle * Pi / 180;
    const float height = shape.height, x = shape.flatStart, end = x + shape.width;
    const auto point = [](float px, float py) { return TVectorRecord{KindPoint, px, py, 0}; };
    TVectorArray profile{{KindContour, 0, height, 0}};
    if (x > 0) profile.push_back(point(x, height));
    const auto from = profile.back();
    bool inverted = shape.inverted, foot = shape.flatEnd > 0;
    switch (shape.kind) {
        case ProfileNone:
            profile.push_back(point(from.x + shape.flatEnd, height));
            inverted = foot = false;
            break;
        case ProfileSlope: profile.push_back(point(float(x + std::tan(angle) * height), 0)); break;
        case ProfileCircle: AppendArc(profile, height / std::max(1 - std::sin(angle), steepest), angle + Pi, Pi / 2 - angle); break;
        case ProfileCircleEnd: AppendArc(profile, height / std::max(std::cos(angle), steepest), Pi / 2 - angle, angle - Pi / 2); break;
        case ProfileParabola: {
            const TVectorRecord controls[] = {from, point(x + shape.parabolaX, shape.parabolaY), point(end, 0)};
            BezierToPoints(profile, controls, steps);
            break;
        }
        case ProfileBezier: {
            const TVectorRecord controls[] = {from, point(x + shape.bezierX1, shape.bezierY1), point(x + shape.bezierX2, shape.bezierY2), point(end, 0)};
            BezierToPoints(profile, controls, steps);
            break;
        }
        case ProfileCircleSegment: profile = SphereSection(shape); break;
        default: foot = false;
    }
    if (foot) profile.push_back(point(profile.back().x + shape.flatEnd, 0));
    if (inverted)
        for (auto& r : profile) r.y = height - r.y;
    return profile;
}

std::string ResolveBuiltinProfile(std::string_view name, int) { NotBuilt("ResolveBuiltinProfile"); return std::string(name); }
bool WriteProfileFile(int, std::string_view, float, float) { NotBuilt("WriteProfileFile"); return false; }
