#include "machining/spiral_pockets.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "paths/contours.h"
#include "paths/offset_cells.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

constexpr int PointsInLoop = 100, ColorFault = ColorRed;
constexpr double MostPoints = 2e7, SmallestStep = 0.001;

TRun WholeRun(const TVectorArray& contour) { return RunAlong(contour, std::numeric_limits<double>::max()); }

// The helix ends at the depth, to the right of the centre.
bool AppendHelix(TVectorArray& path, const TVectorRecord& centre, const TTrochoid& helix)
{
    constexpr float step = Radians(4);
    const float sense = helix.counterClockwise ? 1 : -1;
    const double turns = double(helix.depth) / helix.plungePitch;
    return AppendSpiral(path, {
        .centreX = centre.x, .centreY = centre.y, .startRadius = helix.loopRadius, .endRadius = helix.loopRadius,
        .startAngle = sense * float((std::ceil(turns) - turns) * 2 * Pi), .angleStep = sense * step,
        .depthPitch = helix.plungePitch, .finalDepth = helix.depth,
    }) || Fail(ErrorNoHelix);
}

bool AppendLoops(TVectorArray& path, const TRun& run, const TTrochoid& loops)
{
    const double spacing = double(loops.advance) / PointsInLoop, whole = run.lengths.back();
    if (!(whole > 0)) return Fail(ErrorNoLength);
    if (double(path.size()) + whole / spacing > MostPoints) return Fail(ErrorTooManyLoops);
    const auto& start = run.points[0];
    if (loops.plungePitch <= 0) path.push_back({KindContour, start.x + loops.loopRadius, start.y, 0});
    else if (!AppendHelix(path, start, loops)) return false;

    const double turn = (loops.counterClockwise ? 2 : -2) * Pi / PointsInLoop;
    size_t line = 1;
    const int last = int(std::ceil(whole / spacing - 1e-6));
    for (int i = -PointsInLoop; i <= last + PointsInLoop; i++) {           // with a whole turn at each end, or the groove would be a part of one short
        const double way = std::clamp(i * spacing, 0.0, whole), angle = i % PointsInLoop * turn;
        while (run.lengths[line] < way || run.lengths[line] == 0) line++;
        const auto &a = run.points[line - 1], &b = run.points[line];
        const double share = (way - run.lengths[line - 1]) / (run.lengths[line] - run.lengths[line - 1]);
        const double x = std::lerp(double(a.x), double(b.x), share), y = std::lerp(double(a.y), double(b.y), share);
        path.push_back({KindLine, float(x + loops.loopRadius * std::cos(angle)), float(y + loops.loopRadius * std::sin(angle)), loops.depth});
    }
    return true;
}

// --- spirals --------------------------------------------------------------------------------------

// Where a level or an upright line meets the contour, measured along that line and in ascending order.
std::vector<double> Crossings(const TVectorArray& contour, bool level, double at)
{
    const auto seen = [level](const TVectorRecord& r) { return level ? TPlanePoint{r.x, r.y} : TPlanePoint{r.y, r.x}; };
    std::vector<double> crossings;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto a = seen(contour[i - 1]), b = seen(contour[i]);
        if ((a.y <= at) != (b.y <= at)) crossings.push_back(std::lerp(a.x, b.x, (at - a.y) / (b.y - a.y)));
    }
    std::ranges::sort(crossings);
    return crossings;
}

TVectorRecord CoreOf(const TVectorArray& contour, bool seededAtEnd)
{
    const auto box = VectorArrayExtents(contour);
    const double width = box.max.x - box.min.x, height = box.max.y - box.min.y;
    double x = box.min.x + (seededAtEnd ? std::min(width, height) : width) / 2,
        y = box.min.y + (seededAtEnd ? std::min(width, height) : height) / 2;
    if (const auto across = Crossings(contour, true, y); !across.empty()) x = (across.front() + across.back()) / 2;
    if (const auto up = Crossings(contour, false, x); !up.empty()) y = (up.front() + up.back()) / 2;
    return {KindContour, float(x), float(y), 0};
}

// Seen from the core, a contour that hides nothing of itself goes round without ever turning back.
bool AllInSight(const TVectorArray& contour, const TVectorRecord& core)
{
    constexpr double tolerance = 0.01;
    const auto left = Crossings(contour, true, core.y);
    if (std::ranges::count_if(left, [&](double x) { return x < core.x; }) != 1) return Fail(ErrorCoreOutside);
    const double sense = ContourIsCounterClockwise(contour) ? 1 : -1;
    double hidden = 0;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &a = contour[i - 1], &b = contour[i];
        const double swept = (double(a.x) - core.x) * (double(b.y) - core.y) - (double(b.x) - core.x) * (double(a.y) - core.y);
        hidden = std::max(hidden - sense * swept / std::max(PointDistance(a, core), SamePointDistance), 0.0);
        if (hidden <= tolerance) continue;
        DrawVectors({core, {KindPoint, b.x, b.y, 0}}, ColorFault);
        DrawRecordSquareMarker(b, 3);
        return Fail(ErrorSpiralCrosses);
    }
    return true;
}

std::optional<TVectorArray> SpiralInContour(TVectorArray contour, const TContourSpiral& spiral, float startRadius)
{
    contour.front() = {KindContour, contour.back().x, contour.back().y, 0};
    const auto core = CoreOf(contour, spiral.seededAtEnd);
    if (!AllInSight(contour, core)) return {};
    float farthest = 0;
    for (const auto& point : contour) farthest = std::max(farthest, PointDistance(point, core));
    const double turns = std::max(std::ceil(farthest / spiral.pitch - 0.001), 1.0);
    if (turns * double(contour.size()) > MostPoints) return Fail(ErrorTooManyLoops), std::nullopt;

    const auto run = WholeRun(contour);
    TVectorArray path{core};
    for (int turn = 0; turn < turns; turn++)
        for (size_t i = 1; i < run.points.size(); i++) {
            const float share = float((turn + run.lengths[i] / run.lengths.back()) / turns);
            const TVectorRecord point{KindPoint, std::lerp(+core.x, +run.points[i].x, share), std::lerp(+core.y, +run.points[i].y, share), 0};
            if (PointDistance(point, path.back()) > (path.size() == 1 ? std::max(startRadius, spiral.minimumSpacing) : spiral.minimumSpacing))
                path.push_back(point);
        }
    if (spiral.finishing)                     // with all its points: they make the wall
        for (const auto& point : contour)
            if (!SamePoint(point, path.back())) path.push_back({KindPoint, point.x, point.y, 0});
    return path;
}

float RoomAround(const TVectorRecord& point, const TVectorArray& contour)
{
    double room = std::numeric_limits<double>::max();
    for (size_t i = 1; i < contour.size(); i++)
        room = std::min(room, DistanceToLine({point.x, point.y}, {contour[i - 1].x, contour[i - 1].y}, {contour[i].x, contour[i].y}));
    return float(room);
}

// What append makes of each contour that encloses something.
template <class TAppend>
std::optional<TVectorArray> OfEachContour(const TVectorArray& contours, const TContourSpiral& spiral, TAppend append)
{
    if (!(spiral.pitch >= SmallestStep)) return Fail(ErrorToolRadius), std::nullopt;
    TVectorArray path;
    for (const auto& contour : SplitContours(contours))
        if (contour.size() > 3 && !append(path, contour)) return {};
    return path;
}

}  // namespace

std::optional<TVectorArray> TrochoidAlongContours(const TVectorArray& contours, const TTrochoid& loops)
{
    if (!(loops.advance >= SmallestStep)) return Fail(ErrorToolRadius), std::nullopt;
    TVectorArray path;
    for (const auto& contour : SplitContours(contours))
        if (contour.size() > 1 && !AppendLoops(path, WholeRun(contour), loops)) return {};
    return path;
}

std::optional<TVectorArray> SpiralsInContours(const TVectorArray& contours, const TContourSpiral& spiral)
{
    return OfEachContour(contours, spiral, [&](TVectorArray& path, const TVectorArray& contour) {
        const auto flat = SpiralInContour(contour, spiral, spiral.startRadius);
        if (flat) Append(path, *flat);
        return flat.has_value();
    });
}

std::optional<TVectorArray> SpiralPocketPaths(const TVectorArray& contours, const TContourSpiral& spiral, float depth, float plungePitch)
{
    constexpr float smallestHelix = 0.01f;
    return OfEachContour(contours, spiral, [&](TVectorArray& path, const TVectorArray& contour) {
        const float radius = plungePitch > 0 ? std::min(spiral.startRadius, RoomAround(CoreOf(contour, spiral.seededAtEnd), contour)) : 0;
        const auto flat = SpiralInContour(contour, spiral, radius);
        if (!flat) return false;
        const auto core = flat->front();
        if (radius < smallestHelix) path.push_back(core);
        else if (!AppendHelix(path, core, {radius, 0, ContourIsCounterClockwise(contour), depth, plungePitch})) return false;
        else AppendCircleClearing(path, {.mode = TCircleClearing::Continued, .threeDimensional = true, .centreX = core.x, .centreY = core.y,
                                         .endRadius = radius, .radialStep = 2 * radius, .startDepth = depth, .endDepth = depth});      // levels its last turn
        for (const auto& point : *flat) path.push_back({KindLine, point.x, point.y, depth});
        return true;
    });
}
