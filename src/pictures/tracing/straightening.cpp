#include "pictures/tracing/straightening.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paths/arc_fitting.h"
#include "paths/contours.h"
#include "paths/duplicate_contours.h"
#include "paths/orientation.h"
#include "paths/path_optimisation.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/raw_curves.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "ui/widgets/parameter_dialog.h"
#include "vectorops/rounding.h"

namespace {

constexpr float CornerDegrees = 50;

struct TRule {                                // in pixels
    float shortestArm;                        // of a corner
    float reach;                              // how far around a short line the stairs are looked at
};
constexpr TRule Rules[HighestStraighteningRule + 1] = {{4, 0.5f}, {2, 3}, {2, 3}, {1, 3}};

enum TPointState { Untouched, Kept, Corner, Removed };

// A closed one ends on its first point, and walks along it go from there to the second.
class TStraightenedContour {
public:
    TStraightenedContour(const TVectorArray& contour, const TRule& rule, float pixel);
    bool RemoveStairs();                      // false: it is no more than a speck
    void AppendSmoothed(TVectorArray& out) const;

private:
    size_t Step(size_t point, int direction) const;
    std::optional<size_t> FirstBeyond(size_t point, int direction, float distance) const;
    bool TurnsAt(size_t point) const;
    void Settle(size_t point, size_t before, size_t after);
    bool MakesCorner(const TVectorRecord& before, const TVectorRecord& point, const TVectorRecord& after) const;
    void AppendStretch(TVectorArray& out, const TVectorArray& stretch) const;

    TVectorArray points;
    std::vector<TPointState> states;
    bool closed = false;
    float pixel, shortestArm, reach;
};

TStraightenedContour::TStraightenedContour(const TVectorArray& contour, const TRule& rule, float pixelSize)
    : pixel(pixelSize), shortestArm(rule.shortestArm * pixelSize), reach(rule.reach * pixelSize)
{
    for (const auto& r : contour)
        if (points.empty() || r.x != points.back().x || r.y != points.back().y) points.push_back({KindPoint, r.x, r.y, 0});
    states.resize(points.size(), Untouched);
    closed = points.size() > 2 && SamePoint(points.front(), points.back());
}

size_t TStraightenedContour::Step(size_t point, int direction) const
{
    const size_t last = points.size() - 1;
    if (direction > 0) return point < last ? point + 1 : closed ? 1 : last;
    return closed && point <= 1 ? last : std::max<size_t>(point, 1) - 1;
}

// An open contour's end counts as far enough. Nothing: the walk came round.
std::optional<size_t> TStraightenedContour::FirstBeyond(size_t point, int direction, float distance) const
{
    for (size_t at = point;;) {
        const size_t next = Step(at, direction);
        if (next == at) return at;
        if (next == point) return {};
        if (PointDistance(points[next], points[point]) > distance) return next;
        at = next;
    }
}

bool TStraightenedContour::TurnsAt(size_t point) const
{
    const auto before = FirstBeyond(point, -1, 2 * reach), after = FirstBeyond(point, 1, 2 * reach);
    return before && after && IsCorner(points[*before], points[point], points[*after], CornerThreshold(CornerDegrees));
}

// The lines that lead into the point's surroundings and out of them replace all between, when they meet near it.
void TStraightenedContour::Settle(size_t point, size_t before, size_t after)
{
    states[point] = Kept;
    if (after == point) return;
    const size_t first = Step(before, 1), last = Step(after, -1);
    const auto distanceTo = [&](const TVectorRecord& other) { return PointDistance(points[point], other); };
    if (first == point && last == point) {
        if (TurnsAt(point) && std::min(distanceTo(points[before]), distanceTo(points[after])) >= shortestArm) states[point] = Corner;
        return;
    }
    const auto meeting = LineCrossing(points[before], points[first], points[last], points[after]);
    if (!meeting || distanceTo(*meeting) >= reach) return;
    for (size_t i = first; i != after; i = Step(i, 1))
        if (i != point && states[i] != Corner) states[i] = Removed;
    if (!TurnsAt(point)) return;
    points[point] = *meeting;
    states[point] = Corner;
    if (closed) points.front() = points.back();
}

bool TStraightenedContour::RemoveStairs()
{
    std::vector<std::pair<float, size_t>> shortLines;     // with the point that ends each
    for (size_t i = 1; i < points.size(); i++) {
        constexpr float roundingOfPixels = 1.001f;
        const float length = PointDistance(points[i - 1], points[i]);
        if (length <= pixel * roundingOfPixels) shortLines.emplace_back(length, i);
    }
    std::ranges::sort(shortLines);
    for (const auto& [length, point] : shortLines) {
        if (states[point] != Untouched) continue;
        const auto before = FirstBeyond(point, -1, reach), after = FirstBeyond(point, 1, reach);
        if (!before || !after) return false;
        Settle(point, *before, *after);
    }
    return true;
}

bool TStraightenedContour::MakesCorner(const TVectorRecord& before, const TVectorRecord& point, const TVectorRecord& after) const
{
    constexpr float unequalArms = 10;
    const auto [shorter, longer] = std::minmax({PointDistance(before, point), PointDistance(point, after)});
    return shorter > shortestArm && (longer > unequalArms * shorter || IsCorner(before, point, after, CornerThreshold(CornerDegrees)));
}

// From behind its first point to its last: a quadratic B-spline, or a chamfer where there is only one point between them.
void TStraightenedContour::AppendStretch(TVectorArray& out, const TVectorArray& stretch) const
{
    constexpr int linesInSpan = 4;
    const size_t last = stretch.size() - 1;
    if (last > 2) {
        for (size_t i = 1; i < last; i++) {
            const TVectorRecord span[] = {i == 1 ? stretch[0] : MidpointRecord(stretch[i - 1], stretch[i]), stretch[i],
                                          i + 1 == last ? stretch[last] : MidpointRecord(stretch[i], stretch[i + 1])};
            BezierToPoints(out, span, linesInSpan);
        }
        return;
    }
    if (last == 2)
        for (const auto& end : {stretch[0], stretch[2]}) {
            const auto& middle = stretch[1];
            const float share = pixel / std::max(PointDistance(middle, end), 2 * pixel);
            out.push_back({KindPoint, std::lerp(+middle.x, +end.x, share), std::lerp(+middle.y, +end.y, share), 0});
        }
    out.push_back(stretch[last]);
}

void TStraightenedContour::AppendSmoothed(TVectorArray& out) const
{
    std::vector<size_t> staying;
    for (size_t i = closed; i < points.size(); i++)
        if (states[i] != Removed) staying.push_back(i);
    constexpr float longestSpeck = 3;         // pixels; of a stroke thinner than one, too, only two points are left
    if (staying.size() < 2) return;
    if (closed && staying.size() == 2 && PointDistance(points[staying[0]], points[staying[1]]) <= longestSpeck * pixel) return;
    if (closed) staying.insert(staying.begin(), +staying.back());

    TVectorArray stretch{points[staying[0]]};
    out.push_back({KindContour, stretch[0].x, stretch[0].y, 0});
    for (size_t i = 1; i < staying.size(); i++) {
        const auto& point = points[staying[i]];
        const bool ends = i + 1 == staying.size() || states[staying[i]] == Corner || MakesCorner(stretch.back(), point, points[staying[i + 1]]);
        stretch.push_back(point);
        if (!ends) continue;
        AppendStretch(out, stretch);
        stretch = {point};
    }
}

TVectorArray Thinned(const TVectorArray& records, float tolerance, float smallestContour)
{
    return OptimisedPaths(records, {.tolerance = tolerance, .boxSize = tolerance, .minSize = smallestContour, .gridStep = 0.001f});
}

// --- the command ---------------------------------------------------------------------------------

bool StraightenDialog(TPathOptimiseParams& params)
{
    using T = TPathOptimiseParams;
    return EditSettings(params, 328, {
        {292,  &T::Resolution,        Row::Whole(100, 500000, 6)},
        {327,  &T::StraighteningRule, Row::Whole(0, HighestStraighteningRule)},
        {2069, &T::BothDirections},
    });
}

// Drill marks and lines with depths are no traced outlines.
bool IsFlatLine(const TVectorArray& contour)
{
    return std::ranges::none_of(contour, [](const auto& r) { return r.kind == KindLine; }) &&
           std::ranges::any_of(contour, [&](const auto& r) { return !SamePoint(r, contour[0]); });
}

TVectorArray WithArcs(const TVectorArray& records, int rule, float pixel)
{
    const auto rounded = RoundedCorners(records, {.mode = RoundWithThreePoints, .distance = pixel / 2});
    const auto arcs = FitArcsInRecords(rounded, {.tolerance = pixel / 2, .maxRadius = 5000});
    return OptimiseStraightened(ResolveRawRecords(arcs), rule, pixel / 4);
}

std::optional<TVectorArray> Straightened(TVectorArray records, const TPathOptimiseParams& params)
{
    constexpr float inch = 25.4f;
    constexpr int lastRuleWithArcs = 1;
    const float pixel = inch / params.Resolution;
    const int rule = params.StraighteningRule;
    const bool bothDirections = params.BothDirections == 'J';
    if (bothDirections) {
        RemoveDuplicates(records);
        records = OptimiseBothDirections(records, pixel);
    }
    const auto straight = StraightenContours(records, rule, 2, pixel);
    if (!straight) return {};
    records = OptimiseStraightened(*straight, rule, pixel);
    if (rule <= lastRuleWithArcs) records = WithArcs(records, rule, pixel);
    if (bothDirections) records = OptimiseBothDirections(records, pixel);
    if (ErrorCode > 0) return {};
    return records;
}

// What isn't smoothed keeps its place between the others, as the machine cuts in this order.
std::optional<TVectorArray> StraightenedLines(const TVectorArray& records, const TPathOptimiseParams& params)
{
    TVectorArray result, lines;
    const auto finishLines = [&] {
        const auto straight = lines.empty() ? TVectorArray{} : Straightened(std::exchange(lines, {}), params);
        if (straight) Append(result, *straight);
        return straight.has_value();
    };
    for (const auto& contour : SplitContours(records)) {
        const bool flat = IsFlatLine(contour);
        if (!flat && !finishLines()) return {};
        auto& target = flat ? lines : result;
        Append(target, contour);
    }
    if (!finishLines()) return {};
    return result;
}

}  // namespace

std::optional<TVectorArray> StraightenContours(const TVectorArray& records, int rule, int fewestPoints, float pixel)
{
    TVectorArray straight;
    for (const auto& drawn : SplitContours(records)) {
        if (EscPressed()) return {};
        if (std::ssize(drawn) < fewestPoints) continue;
        TStraightenedContour contour(drawn, Rules[std::clamp(rule, 0, HighestStraighteningRule)], pixel);
        if (contour.RemoveStairs()) contour.AppendSmoothed(straight);
    }
    return straight;
}

TVectorArray OptimiseStraightened(const TVectorArray& records, int rule, float pixel)
{
    return Thinned(records, pixel / (rule == HighestStraighteningRule ? 15 : 20), 0.001f);
}

TVectorArray OptimiseBothDirections(const TVectorArray& records, float pixel)
{
    const auto thinned = [&](const TVectorArray& contours) { return Thinned(contours, 1.05f * pixel, 0.003f); };
    return thinned(ReversedContours(thinned(ReversedContours(records))));
}

void StraightenCommand()
{
    constexpr float coarsestHalved = 200;
    const auto file = ContoursToEdit();
    auto params = GetParam(OptimiseBlock);
    if (file.empty() || !StraightenDialog(params)) return;
    PutParam(OptimiseBlock, params);
    ErrorCode = 0;                            // an Esc that only closed a list has set it

    auto records = ReadVectors(file);
    if (!records) return;
    ClearContourStartMarkers(*records);
    PenUpPointsToStarts(*records);
    const auto straight = StraightenedLines(*records, params);
    if (!straight) return;
    TakeUndoSnapshot();
    if (!WriteVectorFile(file, *straight)) return;
    UpdateCurrentLayerCount();
    RedrawInMode(ModeDrawing);

    if (params.BothDirections != 'J' || params.Resolution < coarsestHalved) return;
    params.Resolution /= 2;                   // so that doing it again smooths more
    PutParam(OptimiseBlock, params);
}
