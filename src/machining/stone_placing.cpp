#include "machining/stone_placing.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "paths/contours.h"
#include "paths/hatch_fill.h"
#include "paths/offset_clearing.h"
#include "paths/orientation.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "store/contour_preparation.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "vectorops/merging.h"

namespace {

constexpr double ShortestPath = 0.01, SmallestStepShare = 0.01;

bool Add(TStones& stones, const TVectorRecord& place)
{
    stones.tooMany |= stones.places.size() == MostStones;
    if (!stones.tooMany) stones.places.push_back({KindPoint, place.x, place.y});
    return !stones.tooMany;
}

double HeldStep(TStones& stones, double step, double first)
{
    stones.stepHeld |= step < first * SmallestStepShare;
    return std::max(step, first * SmallestStepShare);
}

TStones WithoutCrowdedStones(TStones stones, float leastDistance)
{
    TPointGrid later(stones.places);
    TVectorArray kept;
    for (int i = 0; i < int(stones.places.size()); i++) {
        later.remove(i);
        const auto& stone = stones.places[i];
        const int nearest = later.nearest(stone, leastDistance);
        if (nearest < 0 || PointDistance(stone, stones.places[nearest]) >= leastDistance) kept.push_back(stone);
    }
    stones.places = std::move(kept);
    return stones;
}

// --- along paths ---------------------------------------------------------------------------------

double FittedStep(double length, double step, int spacing)
{
    constexpr double barelyMore = 0.05, rounding = 1e-5;
    const double steps = length / step;
    switch (spacing) {
    case SpacingNearest: return length / std::max(std::round(steps), 1.0);
    case SpacingWider: return length / std::max(std::floor(steps + rounding), 1.0);
    case SpacingCloser: return length / std::max(std::ceil(steps - barelyMore), 1.0);
    default: return step;
    }
}

void DistributeAlongPolyline(TStones& stones, const TVectorArray& line, const TStoneSettings& settings, double growth)
{
    constexpr double reachesEnd = 0.002, noGrowth = 0.001;
    const auto [points, lengths] = RunAlong(line, HUGE_VAL);
    if (!(lengths.back() >= ShortestPath)) return;
    const bool grows = std::abs(growth - 1) > noGrowth;
    const size_t first = stones.places.size();
    double step = FittedStep(lengths.back(), settings.Step, grows ? int(SpacingExact) : settings.Spacing);
    size_t end = 1;
    for (double along = 0; along <= lengths.back() + reachesEnd;) {
        while (end + 1 < points.size() && lengths[end] < along) end++;
        const auto &from = points[end - 1], &to = points[end];
        const double length = lengths[end] - lengths[end - 1];
        const float share = length > 0 ? float(std::min((along - lengths[end - 1]) / length, 1.0)) : 1;
        if (!Add(stones, {KindPoint, std::lerp(+from.x, +to.x, share), std::lerp(+from.y, +to.y, share)})) return;
        along += step;
        if (grows) step = HeldStep(stones, step + growth - 1, settings.Step);
    }
    const bool cameRound = stones.places.size() > first + 1 && PointDistance(stones.places[first], stones.places.back()) <= ShortestPath;
    if (cameRound) stones.places.pop_back();
}

void AddAlong(TStones& stones, const TVectorArray& paths, const TStoneSettings& settings, double growth = 1)
{
    for (const auto& line : SplitContours(paths)) DistributeAlongPolyline(stones, line, settings, growth);
}

// The stones on the border come last, so they stay where it gets crowded.
TStones WithBorder(TStones stones, const TVectorArray& contours, const TStoneSettings& settings)
{
    if (settings.OnBorder == 'J') AddAlong(stones, contours, settings);
    return WithoutCrowdedStones(std::move(stones), settings.LeastDistance);
}

TStones OnLinesAndBorder(const TVectorArray& lines, const TVectorArray& contours, const TStoneSettings& settings)
{
    TStones stones;
    AddAlong(stones, lines, settings);
    return WithBorder(std::move(stones), contours, settings);
}

// --- areas ---------------------------------------------------------------------------------------

TVectorArray HatchOfInset(const TVectorArray& inset, const TStoneSettings& settings)
{
    return HatchLinesOf(inset, {.Spacing = settings.Step, .Clearance = std::max(settings.Step - settings.Inset, 0.01f), .Angle = Radians(settings.Angle)})
        .value_or(TVectorArray{});
}

TVectorArray FillLines(const TVectorArray& contours, const TStoneSettings& settings)
{
    constexpr float leastInset = 0.02f;
    const TCorrectionParams inwards{.RoundingAngle = settings.CornerAngle};
    const auto inset = OffsetWithParams(OrientedContours(PrepareContours(contours, {.tolerance = 0.0001f})), std::max(+settings.Inset, leastInset), inwards);
    if (inset.empty()) {
        if (ErrorCode == ErrorNoData) ErrorCode = 0;      // there is no room inside
        return {};
    }
    if (settings.Fill != FillWithContours) return HatchOfInset(inset, settings);
    return ConcentricOffsets(inset, {}, {.pitch = settings.Step}, inwards).value_or(TVectorArray{});
}

// --- grids and patterns --------------------------------------------------------------------------

struct TBoxOfPoints {
    double left = HUGE_VAL, bottom = HUGE_VAL, right = -HUGE_VAL, top = -HUGE_VAL;

    explicit TBoxOfPoints(const TVectorArray& records)
    {
        for (const auto& r : records) {
            left = std::min<double>(left, +r.x);
            right = std::max<double>(right, +r.x);
            bottom = std::min<double>(bottom, +r.y);
            top = std::max<double>(top, +r.y);
        }
    }
    TVectorRecord Centre() const { return {KindPoint, float((left + right) / 2), float((bottom + top) / 2)}; }
};

// Row by row from the top, over the box of the contours as they lie when the rows are level.
void GenerateStoneGrid(TStones& stones, TVectorArray contours, const TStoneSettings& settings)
{
    constexpr int64_t mostPlaces = 100 * MostStones;      // most of them may lie outside
    const TOutline outline(contours);
    const auto centre = TBoxOfPoints(contours).Centre();
    const auto angle = Radians(settings.Angle);
    RotateRecords(contours, centre.x, centre.y, -angle);
    const TBoxOfPoints box(contours);

    const bool scatters = settings.Seed != 0;
    std::mt19937 random(uint32_t(settings.Seed));
    const auto scattered = [&](double growth) { return (1 - growth) * (double(random()) / std::mt19937::max() - 0.5); };
    int64_t places = 0;
    double rowDistance = settings.Distance;
    for (double y = box.top - rowDistance / 2; y >= box.bottom - (scatters ? rowDistance : 0);) {
        double step = settings.Step;
        for (double x = box.left + step / 2; x <= box.right;) {
            const double shift = scatters ? (1 + scattered(settings.RowGrowth)) * settings.Distance : 0;
            const auto place = RotatePointAround({KindPoint, float(x), float(y + shift)}, centre, angle);
            if (outline.contains(place.x, place.y)) Add(stones, place);
            stones.tooMany |= ++places > mostPlaces;
            if (stones.tooMany) return;
            x += step;
            step = HeldStep(stones, scatters ? (1 + scattered(settings.StepGrowth)) * settings.Step : step * settings.StepGrowth, settings.Step);
        }
        y -= rowDistance;
        if (!scatters) rowDistance = HeldStep(stones, rowDistance * settings.RowGrowth, settings.Distance);
    }
}

// The pattern reaches every corner of the box.
TVectorArray PatternOver(const TBoxOfPoints& box, const TStoneSettings& settings)
{
    const auto centre = settings.Centred ? box.Centre() : TVectorRecord{KindPoint, settings.CentreX, settings.CentreY};
    const double across = std::max(centre.x - box.left, box.right - centre.x), up = std::max(centre.y - box.bottom, box.top - centre.y);
    const float reach = float(std::sqrt(2) * std::max(across, up) + 0.5), distance = settings.Distance;
    TVectorArray lines;
    if (!(reach / distance < MostStones / 10)) {
        Fail(ErrorTooManyPoints);
    } else if (settings.Pattern == PatternCircles) {
        const float outermost = (std::ceil(reach / distance) + 0.5f) * distance;          // or they would move closer to fit
        AppendCircleClearing(lines, {.mode = TCircleClearing::Separate, .centreX = centre.x, .centreY = centre.y,
                                     .endRadius = outermost, .radialStep = distance * 1.00001f});
    } else if (settings.Pattern == PatternRays) {
        AppendRadialClearing(lines, {.centreX = centre.x, .centreY = centre.y, .secondRadius = reach, .spacing = distance, .separateLines = true});
    } else {
        AppendSpiral(lines, {.centreX = centre.x, .centreY = centre.y, .endRadius = reach, .radialPitch = distance});
    }
    return lines;
}

}  // namespace

TStones PlaceStonesAlongPaths(const TVectorArray& paths, const TStoneSettings& settings)
{
    TStones stones;
    AddAlong(stones, paths, settings, settings.StepGrowth);
    return WithoutCrowdedStones(std::move(stones), settings.LeastDistance);
}

TStones FillAreaWithStones(const TVectorArray& contours, const TStoneSettings& settings)
{
    return OnLinesAndBorder(FillLines(contours, settings), contours, settings);
}

TStones PlaceStonesOnGrid(const TVectorArray& contours, const TStoneSettings& settings)
{
    TStones stones;
    const auto lines = JoinContours(SplitContours(contours));
    if (!lines.empty()) GenerateStoneGrid(stones, lines, settings);
    return WithBorder(std::move(stones), contours, settings);
}

TStones PlaceStonesOnPattern(const TVectorArray& contours, const TStoneSettings& settings)
{
    const auto lines = JoinContours(SplitContours(contours));
    if (lines.empty()) return {};
    const auto inside = ClipToOutline(PatternOver(TBoxOfPoints(lines), settings), TOutline(lines));
    if (!inside) Fail(ErrorAborted);
    return OnLinesAndBorder(inside.value_or(TVectorArray()), contours, settings);
}
