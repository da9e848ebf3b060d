#include "vectorops/profiles/profile_curves.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/possible_points.h"
#include "ui/widgets/fields.h"

// --- tables --------------------------------------------------------------------------------------

TVectorArray ReadProfileFile(std::string_view name)
{
    const auto extension = UpperCaseGerman(ExtractFilePart(name, 'E'));
    if (extension != ".LG1" && extension != ".TMP" && extension != ".H2R" && extension != ".PLI") return {};
    auto points = ReadVectors(name).value_or(TVectorArray());
    std::erase_if(points, [](const TVectorRecord& r) { return IsProfileSkipType(r.kind) || !IsPossiblePoint(r); });
    return points;
}

TProfileTable ResampleProfile(std::span<const TVectorRecord> points, float xFactor, float heightFactor)
{
    TProfileTable table;
    if (points.empty()) return table;
    const float length = points.back().x, step = length / (ProfileSamples - 1);
    size_t next = 1;
    for (size_t sample = 1; sample < table.samples.size(); sample++) {
        const float x = std::min(step * float(sample), length);
        while (next < points.size() && x > points[next].x) next++;
        float height = points.back().y;
        if (next < points.size()) {
            const auto &from = points[next - 1], &to = points[next];
            height = to.x > from.x ? to.y - (to.y - from.y) * (to.x - x) / (to.x - from.x) : to.y;
        }
        table.samples[sample] = height * heightFactor;
    }
    table.samples[0] = table.samples[1];
    table.step = step * xFactor;
    table.length = table.step == 0 ? 0 : length * xFactor;         // whoever looks within its length divides by the step
    table.endHeight = std::max(+points.back().y, table.endHeight) * heightFactor;
    return table;
}

TProfileTable LoadProfileTable(std::string_view name, float xFactor, float heightFactor)
{
    return ResampleProfile(ReadProfileFile(name), xFactor, heightFactor);
}

float ProfileMaximum(const TProfileTable& table) { return std::ranges::max(table.samples); }
bool ProfileIsNotFlat(const TProfileTable& table) { return ProfileMaximum(table) > table.samples[0] + 0.002f; }

// --- shapes --------------------------------------------------------------------------------------

namespace {

struct TNumberedShape {
    int number;
    TProfileKind kind;
    bool inverted = false;
    float parabolaX = 0, parabolaY = 0;       // shares of the height
};
constexpr TNumberedShape NumberedShapes[] = {
    {ShapeLevel, ProfileNone},
    {ShapeRisingSlope, ProfileSlope, true},
    {ShapeRisingArc, ProfileCircle, true},
    {ShapeFallingArcThenLevel, ProfileCircleEnd},
    {ShapeRisingParabola, ProfileParabola, true, 0.5f, 0},
    {ShapeRisingBezier, ProfileBezier, true},
    {6, ProfileCircleEnd},
    {ShapeRisingSteeply, ProfileParabola, true},
    {ShapeLevelFirst, ProfileNone},
    {ShapeFallingSlope, ProfileSlope},
    {ShapeFallingArc, ProfileCircleEnd},
    {ShapeFallingParabola, ProfileParabola, false, 0.5f, 1},
    {ShapeFallingBezier, ProfileBezier},
    {ShapeFallingSteeply, ProfileParabola},
};

struct TBuiltinProfile { std::string_view name; TProfileKind kind; bool inverted; float height; float angle = 0; };
constexpr TBuiltinProfile BuiltinProfiles[] = {
    {"#Rad001.000", ProfileCircle, true, 1},
    {"#Rad002.000", ProfileCircleEnd, true, 1},
    {"#Rad003.000", ProfileCircleEnd, false, 1},
    {"#Rad004.000", ProfileCircleEnd, false, 0.2f},
    {"#Rad005.000", ProfileSlope, true, 10, 45},
};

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
    const double angle = shape.angle * Degree;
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

TVectorArray GenerateShapeProfile(int shape, float height, float run)
{
    constexpr int bezierSteps = 50;
    const auto found = std::ranges::find(NumberedShapes, shape, &TNumberedShape::number);
    if (found == std::end(NumberedShapes)) return {};
    TProfileToolParams params;
    params.kind = found->kind;
    params.inverted = found->inverted;
    params.height = params.width = height;
    if (found->kind == ProfileNone) params.flatEnd = height;
    else if (shape >= ShapeLevelFirst) params.flatStart = run;
    else params.flatEnd = run;
    if (found->kind == ProfileSlope) params.angle = 45;
    params.parabolaX = found->parabolaX * height, params.parabolaY = found->parabolaY * height;
    params.bezierX1 = 0.55f * height, params.bezierY1 = height;
    params.bezierX2 = 0.6f * height;
    return EmitProfilePoints(params, bezierSteps);
}

TProfileTable BuildShapeProfileTable(int shape, float height, float run, float xFactor, float heightFactor)
{
    return ResampleProfile(GenerateShapeProfile(shape, height, run), xFactor, heightFactor);
}

bool WriteProfileFile(int shape, std::string_view file, float height, float run)
{
    return WriteVectorFile(file, GenerateShapeProfile(shape, height, run));
}

std::string ResolveBuiltinProfile(std::string_view name, int steps)
{
    constexpr std::string_view file = "Standard.LG1";
    const auto found = std::ranges::find(BuiltinProfiles, name.empty() ? BuiltinProfiles[0].name : name, &TBuiltinProfile::name);
    if (found == std::end(BuiltinProfiles)) return std::string(name);
    TProfileToolParams params;
    params.kind = found->kind;
    params.inverted = found->inverted;
    params.height = found->height;
    params.angle = found->angle;
    WriteVectorFile(file, EmitProfilePoints(params, steps));
    return std::string(file);
}

// --- points along a path -------------------------------------------------------------------------

bool WalkPathPoints(std::vector<TWalkedPoint>& points, std::span<const TVectorRecord> path, float step, float factor)
{
    constexpr double mostPoints = 2e7;
    constexpr int stopped = 1, tooMany = 4;
    IoErrorCode = 0;
    factor = std::max(factor, 0.01f);
    for (size_t i = 1; i < path.size() && IoErrorCode == 0; i++) {
        const auto &from = path[i - 1], &to = path[i];
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y;
        if (!DrawsLine(to) || (dx == 0 && dy == 0)) continue;
        const double steps = std::trunc(std::max(std::abs(dx), std::abs(dy)) / step) + 1;
        if (!(double(points.size()) + steps <= mostPoints)) IoErrorCode = tooMany;
        else if (i % 256 == 0 && EscPressed()) IoErrorCode = stopped;
        else for (int k = 1; k <= steps; k++) points.push_back({float(from.x + dx * k / steps), float(from.y + dy * k / steps), factor});
    }
    return IoErrorCode == 0;
}
