#include "reliefobjects/kernels/weave_threads.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "reliefobjects/kernels/band_sweep.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int RampSteps = 40;
constexpr double ShortestRamp = 0.01;         // a step is one of this length
constexpr size_t MostCrossings = 50'000;

// --- ramps ---------------------------------------------------------------------------------------

// From 1 at its top to 0 at its foot, which may lie before the top or behind it. Shapes fall from 1 to 0 over a length of 1.
struct TRamp {
    double top = 0, foot = 0;

    double at(double position, const TProfileTable& shape) const
    {
        const double share = (position - top) / (foot - top);
        return share <= 0 ? 1 : share < 1 ? InterpolatedProfileHeight(shape, share) : 0;
    }
    void addPositions(std::vector<double>& positions) const
    {
        const int steps = std::abs(foot - top) > 2 * ShortestRamp ? RampSteps : 1;
        for (int i = 0; i <= steps; i++) positions.push_back(top + (foot - top) * i / steps);
    }
};

bool IsSmooth(int shape) { return shape == RampCubic || shape == RampLinear; }
TProfileTable FallOfShape(int shape) { return BuildShapeProfileTable(shape == RampCubic ? ShapeFallingBezier : ShapeFallingSlope, 1, 0); }

TProfileTable FallTurningAt(float share)
{
    const float x = std::clamp(share, 0.0f, 1.0f);
    const TVectorRecord controls[] = {{KindContour, 0, 1}, {KindPoint, x, 1}, {KindPoint, x, 0}, {KindPoint, 1, 0}};
    TVectorArray points{controls[0]};
    BezierToPoints(points, controls, RampSteps);
    return ResampleProfile(points);
}

// The path with a point at each of the positions besides its own.
template <class THeightOf>
void AppendThread(TVectorArray& thread, const TMeasuredPath& path, std::vector<double> positions, THeightOf heightOf)
{
    std::erase_if(positions, [&](double position) { return !(position > 0 && position < path.length()); });
    Append(positions, path.positions);
    std::ranges::sort(positions);
    thread.push_back({KindContour, path.points.front().x, path.points.front().y});
    for (const double position : positions) {
        const auto point = path.pointAt(position);
        thread.push_back({KindLine, point.x, point.y, float(heightOf(position))});
    }
}

// --- where threads cross -------------------------------------------------------------------------

struct TPassage { double position; bool over; };
using TPassages = std::vector<std::vector<TPassage>>;      // of each path

struct TPathLine {
    size_t path, end;                         // the index of its second point
    TVectorRecord from, to;

    float left() const { return std::min(+from.x, +to.x); }
    float right() const { return std::max(+from.x, +to.x); }
    auto place() const { return std::pair(path, end); }
};
struct TLineCrossing { const TPathLine *earlier, *later; TVectorRecord point; };

std::vector<TPathLine> LinesOf(std::span<const TMeasuredPath> paths)
{
    std::vector<TPathLine> lines;
    for (size_t path = 0; path < paths.size(); path++)
        for (size_t end = 1; end < paths[path].points.size(); end++) lines.push_back({path, end, paths[path].points[end - 1], paths[path].points[end]});
    return lines;
}

double PositionOn(std::span<const TMeasuredPath> paths, const TPathLine& line, const TVectorRecord& point)
{
    return paths[line.path].positions[line.end - 1] + PointDistance(line.from, point);
}

// In the order of the earlier lines. The lines come sorted by their left ends, so that only those beside each other are compared.
std::optional<std::vector<TLineCrossing>> CrossingsOfLines(const std::vector<TPathLine>& lines)
{
    constexpr size_t linesBetweenLooks = 256;
    std::vector<TLineCrossing> crossings;
    for (size_t i = 0; i < lines.size(); i++) {
        if (crossings.size() > MostCrossings || (i % linesBetweenLooks == linesBetweenLooks - 1 && EscPressed())) return {};
        for (size_t j = i + 1; j < lines.size() && lines[j].left() <= lines[i].right(); j++) {
            const bool inOrder = lines[i].place() < lines[j].place();
            const auto &earlier = lines[inOrder ? i : j], &later = lines[inOrder ? j : i];
            if (earlier.path == later.path && earlier.end + 1 == later.end) continue;
            if (const auto point = IntersectSegments(earlier.from, earlier.to, later.from, later.to)) crossings.push_back({&earlier, &later, *point});
        }
    }
    std::ranges::sort(crossings, {}, [](const TLineCrossing& c) { return std::pair(c.earlier->place(), c.later->place()); });
    return crossings;
}

bool StartsOver(int order) { return order != FirstUnder && order != UnderThenOver; }

std::optional<TPassages> FindSelfCrossings(std::span<const TMeasuredPath> paths, int order)
{
    auto lines = LinesOf(paths);
    std::ranges::sort(lines, {}, &TPathLine::left);
    const auto crossings = CrossingsOfLines(lines);
    if (!crossings) return {};

    // A crossing on a corner is found on the lines before and behind it, and a closed path meets itself at its start.
    std::vector<std::map<double, bool>> found(paths.size());
    const auto placeOf = [&](const TPathLine& line, const TVectorRecord& point) {
        const auto& path = paths[line.path];
        const bool closes = line.end + 1 == path.points.size() && SamePoint(point, line.to) && SamePoint(point, path.points.front());
        return closes ? 0 : PositionOn(paths, line, point);
    };
    const auto isKnown = [&](size_t path, double position) {
        const auto next = found[path].lower_bound(position - ShortestRamp);
        return next != found[path].end() && next->first < position + ShortestRamp;
    };
    bool over = StartsOver(order);
    for (const auto& [earlier, later, point] : *crossings) {
        const double first = placeOf(*earlier, point), second = placeOf(*later, point);
        if (earlier->path == later->path && std::abs(first - second) < ShortestRamp) continue;
        if (isKnown(earlier->path, first) && isKnown(later->path, second)) continue;
        if (!isKnown(earlier->path, first)) found[earlier->path][first] = over;
        if (!isKnown(later->path, second)) found[later->path][second] = !over;
        if (order != FirstOver && order != FirstUnder) over = !over;
    }

    TPassages passages(paths.size());
    for (size_t path = 0; path < paths.size(); path++)
        for (const auto& [position, isOver] : found[path]) passages[path].push_back({position, isOver});
    return passages;
}

std::optional<TPassages> FindPassages(std::span<const TMeasuredPath> paths, const TWeave& weave)
{
    if (weave.crossingMode == CrossingsAll || weave.crossingMode == CrossingsFlowing) return FindSelfCrossings(paths, weave.order);
    TPassages passages(paths.size());
    if (weave.crossingMode == CrossingInMiddle) passages.front().push_back({paths.front().length() / 2, StartsOver(weave.order)});
    if (weave.crossingMode == CrossingAtPoint) {
        const TVectorRecord point{KindPoint, weave.pointX, weave.pointY};
        const auto footOn = [&](const TPathLine& line) { return NearestPointOnSegment(line.from, line.to, point).value_or(line.from); };
        const auto nearest = std::ranges::min(LinesOf(paths), {}, [&](const TPathLine& line) { return PointDistance(footOn(line), point); });
        passages[nearest.path].push_back({PositionOn(paths, nearest, footOn(nearest)), StartsOver(weave.order)});
    }
    return passages;
}

// --- the heights along one path ------------------------------------------------------------------

// Each passage is a hump or a dip that ends at its neighbours at the latest. Where they overlap they add up, so the
// thread has its whole rise at every crossing, however close the next one is.
class TThreadCourse {
public:
    TThreadCourse(const TWeave& how, float height, double pathLength, const std::vector<TPassage>& passages)
        : weave(how), threadHeight(height), rise(std::max(height * (how.crossHeight - 1.0), 0.001)), length(pathLength)
    {
        const double first = passages.empty() ? length : passages.front().position, last = passages.empty() ? 0 : passages.back().position;
        const auto startLength = RunOutLength(RunOutAtStart, first), endLength = RunOutLength(RunOutAtEnd, length - last);
        if (startLength > 0) runOuts.push_back({0, startLength});
        if (endLength > 0) runOuts.push_back({length, length - endLength});
        for (size_t i = 0; i < passages.size(); i++) {
            const double at = passages[i].position;
            const double before = i > 0 ? RoomToCrossing(at - passages[i - 1].position) : RoomToEnd(at, startLength);
            const double behind = i + 1 < passages.size() ? RoomToCrossing(passages[i + 1].position - at) : RoomToEnd(length - at, endLength);
            humps.push_back({passages[i], RampBeside(at, -1, before), RampBeside(at, 1, behind)});
        }
    }

    std::vector<double> Positions() const
    {
        std::vector<double> positions;
        for (const auto& ramp : runOuts) ramp.addPositions(positions);
        for (const auto& hump : humps) {
            hump.before.addPositions(positions);
            hump.behind.addPositions(positions);
        }
        return positions;
    }

    double HeightAt(double position, const TProfileTable& crossingShape, const TProfileTable& runOutShape) const
    {
        const auto next = std::ranges::upper_bound(humps, position, {}, [](const THump& hump) { return hump.passage.position; });
        double share = 0;
        if (next != humps.end()) share += next->sign() * next->before.at(position, crossingShape);
        if (next != humps.begin()) share += next[-1].sign() * next[-1].behind.at(position, crossingShape);
        double height = rise * std::clamp(share, -1.0, 1.0);
        for (const auto& ramp : runOuts) height -= threadHeight * ramp.at(position, runOutShape);
        return height;
    }

private:
    struct THump {
        TPassage passage;
        TRamp before, behind;
        int sign() const { return passage.over ? 1 : -1; }
    };

    bool Flows() const { return weave.crossingMode == CrossingsFlowing; }
    bool Steps() const { return !IsSmooth(weave.crossingShape) || (!Flows() && weave.innerWidth >= weave.crossWidth); }

    double RunOutLength(TRunOut end, double room) const    // 0: none
    {
        const double fitting = std::min<double>(weave.runOutLength, room / 2);
        const bool wanted = (weave.runOut == end || weave.runOut == RunOutAtBoth) && IsSmooth(weave.runOutShape);
        return wanted && fitting >= ShortestRamp ? fitting : 0;
    }

    double RoomToCrossing(double distance) const { return Flows() || Steps() ? distance / 2 : distance; }
    double RoomToEnd(double distance, double runOut) const { return Flows() ? distance - runOut : distance; }

    TRamp RampBeside(double position, int side, double room) const
    {
        const double reach = std::max(Flows() ? room : std::min(weave.crossWidth / 2.0, room), ShortestRamp);
        const double widest = reach - ShortestRamp, level = Steps() ? widest : std::clamp(weave.innerWidth / 2.0, 0.0, widest);
        return {position + side * level, position + side * reach};
    }

    const TWeave& weave;
    double threadHeight, rise, length;
    std::vector<TRamp> runOuts;
    std::vector<THump> humps;
};

}  // namespace

std::optional<TVectorArray> BuildWeaveThread(std::span<const TMeasuredPath> paths, const TWeave& weave, float threadHeight)
{
    const auto passages = FindPassages(paths, weave);
    if (!passages) return {};
    const auto crossingShape = FallOfShape(weave.crossingShape), runOutShape = FallOfShape(weave.runOutShape);
    TVectorArray thread;
    for (size_t i = 0; i < paths.size(); i++) {
        const TThreadCourse course(weave, threadHeight, paths[i].length(), (*passages)[i]);
        AppendThread(thread, paths[i], course.Positions(), [&](double position) { return course.HeightAt(position, crossingShape, runOutShape); });
    }
    return thread;
}

std::optional<TVectorArray> BuildWeaveLineThread(const TMeasuredPath& path, const TWeaveLine& line, float threadHeight)
{
    const double middle = path.length() * line.middle, half = std::max(line.innerLength / 2.0, 0.0);
    const TRamp first{0, middle - half}, second{middle + half, path.length()};
    if (first.foot - first.top < ShortestRamp || second.foot - second.top < ShortestRamp) return {};

    const auto firstShape = FallTurningAt(line.startTransition), secondShape = FallTurningAt(line.endTransition);
    std::vector<double> positions;
    first.addPositions(positions);
    second.addPositions(positions);
    TVectorArray thread;
    AppendThread(thread, path, positions, [&](double position) {
        const double top = position < middle ? std::lerp(double(line.middleHeight), double(line.startHeight), first.at(position, firstShape))
                                             : std::lerp(double(line.endHeight), double(line.middleHeight), second.at(position, secondShape));
        return (top - 1) * threadHeight;
    });
    return thread;
}
