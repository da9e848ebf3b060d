#include "machining/stroke_outlines.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <random>

#include "paths/contours.h"
#include "paths/edge_tree.h"
#include "paths/orientation.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/path_optimisation.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/plane_geometry.h"
#include "store/tool_changes.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

// Every line sweeps a convex area. The outline is what is left of their borders outside of all the others.
namespace {

constexpr int Facets = 72;                    // of the round pen
constexpr double FacetAngle = 2 * Pi / Facets;
constexpr double ShortestPiece = 0.0002;
constexpr float LargestGap = 0.01f;

struct TSweptLine {
    TPolygon border;                          // counter-clockwise
    TBox box;
    TPlanePoint centre;
    double inner, outer;                      // radii around it of what surely lies inside, and of all there is
    std::vector<int> neighbours;              // whose boxes meet this one
};

TSweptLine SweptLine(TPolygon border)
{
    TSweptLine line{std::move(border), {}, {}, 1e30, 0, {}};
    auto& box = line.box;
    for (const auto& p : line.border) box = {std::min(box.minX, p.x), std::min(box.minY, p.y), std::max(box.maxX, p.x), std::max(box.maxY, p.y)};
    line.centre = {(box.minX + box.maxX) / 2, (box.minY + box.maxY) / 2};
    for (size_t i = 0; i < line.border.size(); i++) {
        const auto& p = line.border[i];
        line.inner = std::min(line.inner, DistanceToLine(line.centre, p, line.border[(i + 1) % line.border.size()]));
        line.outer = std::max(line.outer, Length(p.x - line.centre.x, p.y - line.centre.y));
    }
    return line;
}

TPlanePoint PointAround(const TVectorRecord& centre, double radius, double angle)
{
    return {centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)};
}

TPolygon RoundSweep(const TVectorRecord& from, const TVectorRecord& to, double radius)
{
    const int first = int(std::lround((Direction(Way(from, to)) - Pi / 2) / FacetAngle));
    TPolygon border;
    for (const int half : {0, 1})
        for (int i = SamePoint(from, to); i <= Facets / 2; i++)
            border.push_back(PointAround(half == 0 ? to : from, radius, (first + half * Facets / 2 + i) * FacetAngle));
    return border;
}

// An end that is square reaches as far beyond its point as the sides lie beside it.
TPolygon FlatSweep(const TVectorRecord& from, const TVectorRecord& to, double radius, bool squareStart, bool squareEnd)
{
    const double along = Direction(Way(from, to));
    const auto corner = [&](const TVectorRecord& end, bool square, double ahead, int side) {
        return square ? PointAround(end, radius * std::sqrt(2.0), ahead + side * Pi / 4) : PointAround(end, radius, ahead + side * Pi / 2);
    };
    return {corner(to, squareEnd, along, -1), corner(to, squareEnd, along, 1),
            corner(from, squareStart, along + Pi, -1), corner(from, squareStart, along + Pi, 1)};
}

// The round pen with a point on the outer side, where the borders of both lines meet.
TPolygon PointedJoint(const TVectorRecord& before, const TVectorRecord& corner, const TVectorRecord& after, double radius)
{
    constexpr double sharpestTurn = 160 * Degree, faintestTurn = 0.001;
    constexpr int lines = 8;
    const double in = Direction(Way(before, corner)), turn = std::remainder(Direction(Way(corner, after)) - in, 2 * Pi), half = std::abs(turn) / 2;
    if (2 * half > sharpestTurn) return RoundSweep(corner, corner, radius);
    const double outwards = in + turn / 2 - std::copysign(Pi / 2, turn);
    TPolygon border{PointAround(corner, radius / std::cos(half), outwards)};
    const int skipped = 2 * half < faintestTurn;          // those would all but lie on the point
    for (int i = skipped; i <= lines - skipped; i++) border.push_back(PointAround(corner, radius, outwards + half + 2 * (Pi - half) * i / lines));
    return border;
}

// Adds the areas that a shape covers on its way along a stroke. Its points differ; a dot has its one twice.
using TSweepOfStroke = void (*)(std::vector<TPolygon>& areas, const TVectorArray& points, double radius);

void SweepRound(std::vector<TPolygon>& areas, const TVectorArray& points, double radius)
{
    for (size_t i = 1; i < points.size(); i++) areas.push_back(RoundSweep(points[i - 1], points[i], radius));
}

void SweepSharp(std::vector<TPolygon>& areas, const TVectorArray& points, double radius)
{
    const size_t last = points.size() - 1;
    const bool closed = last > 1 && SamePoint(points[0], points[last]);
    for (size_t i = 1; i <= last; i++) {
        areas.push_back(FlatSweep(points[i - 1], points[i], radius, i == 1 && !closed, i == last && !closed));
        if (i < last || closed) areas.push_back(PointedJoint(points[i - 1], points[i], points[i < last ? i + 1 : 1], radius));
    }
}

// Points that the facets of the pen wouldn't show: finely drawn lines would sweep the same place over and over.
std::vector<TVectorArray> ThinnedStrokes(TVectorArray strokes, double radius)
{
    for (auto& r : strokes)
        if (r.kind == KindLine) r = {KindPoint, r.x, r.y, 0};
    const float unseen = float(radius * (1 - std::cos(FacetAngle / 2)));
    return SplitContours(OptimisedPaths(strokes, {.tolerance = unseen, .boxSize = unseen}));
}

// Each is shifted far too little to be seen, which keeps the borders of two areas from running on the same line.
std::vector<TSweptLine> SweptLines(const TVectorArray& strokes, double radius, TSweepOfStroke sweep)
{
    std::vector<TPolygon> areas;
    for (const auto& stroke : ThinnedStrokes(strokes, radius)) {
        TVectorArray points{stroke.front()};
        for (const auto& r : stroke)
            if (!SamePoint(points.back(), r)) points.push_back(r);
        if (points.size() == 1 && stroke.size() > 1) points.push_back(stroke.front());
        sweep(areas, points, radius);
    }
    std::minstd_rand random;
    const auto tiny = [&] { return 1e-5 * double(random()) / double(random.max()); };
    std::vector<TSweptLine> lines;
    for (auto& area : areas) {
        const TPlanePoint shift{tiny(), tiny()};
        for (auto& p : area) p = {p.x + shift.x, p.y + shift.y};
        lines.push_back(SweptLine(std::move(area)));
    }
    return lines;
}

void FindNeighbours(std::vector<TSweptLine>& lines)
{
    std::ranges::sort(lines, {}, [](const auto& line) { return line.box.minX; });
    for (size_t a = 0; a < lines.size(); a++)
        for (size_t b = a + 1; b < lines.size() && lines[b].box.minX <= lines[a].box.maxX; b++) {
            if (lines[b].box.minY > lines[a].box.maxY || lines[b].box.maxY < lines[a].box.minY) continue;
            lines[a].neighbours.push_back(int(b));
            lines[b].neighbours.push_back(int(a));
        }
}

struct TShares { double from = 0, to = 1; };  // of an edge; empty when they are the wrong way round

TShares SharesInside(const TSweptLine& line, TPlanePoint a, TPlanePoint b)
{
    const auto& convex = line.border;
    const double aAway = Length(a.x - line.centre.x, a.y - line.centre.y), bAway = Length(b.x - line.centre.x, b.y - line.centre.y);
    if (std::max(aAway, bAway) < line.inner) return {};
    if (aAway - Length(b.x - a.x, b.y - a.y) > line.outer) return {1, 0};
    TShares inside;
    for (size_t i = 0; i < convex.size() && inside.from < inside.to; i++) {
        const auto &p = convex[i], &q = convex[(i + 1) % convex.size()];
        const auto leftOf = [&](TPlanePoint at) { return (q.x - p.x) * (at.y - p.y) - (q.y - p.y) * (at.x - p.x); };
        const double atStart = leftOf(a), atEnd = leftOf(b);
        if (atStart < 0 && atEnd < 0) return {1, 0};
        if (atStart < 0) inside.from = std::max(inside.from, atStart / (atStart - atEnd));
        else if (atEnd < 0) inside.to = std::min(inside.to, atStart / (atStart - atEnd));
    }
    return inside;
}

void AppendUncovered(TVectorArray& pieces, TPlanePoint a, TPlanePoint b, TSweptLine& own, const std::vector<TSweptLine>& lines)
{
    std::vector<TShares> covered{{1, 1}};
    TShares left;
    for (size_t i = 0; i < own.neighbours.size(); i++) {
        const auto inside = SharesInside(lines[own.neighbours[i]], a, b);
        if (inside.from >= inside.to) continue;
        covered.push_back(inside);
        if (inside.from > left.from && inside.to < left.to) continue;
        if (inside.from <= left.from) left.from = std::max(left.from, inside.to);
        else left.to = std::min(left.to, inside.from);
        std::swap(own.neighbours[i], own.neighbours[i / 2]);      // the next edge is likely to be covered by the same ones
        if (left.from >= left.to) return;
    }
    std::ranges::sort(covered, {}, &TShares::from);
    const auto at = [&](uint8_t kind, double share) { return TVectorRecord{kind, float(std::lerp(a.x, b.x, share)), float(std::lerp(a.y, b.y, share)), 0}; };
    double reached = 0;
    for (const auto& [from, to] : covered) {
        if ((from - reached) * Length(b.x - a.x, b.y - a.y) > ShortestPiece) pieces.insert(pieces.end(), {at(KindContour, reached), at(KindPoint, from)});
        reached = std::max(reached, to);
    }
}

TVectorArray OutlineOfSweep(const TVectorArray& strokes, float width, TSweepOfStroke sweep)
{
    if (!(width > 0)) return {};
    auto lines = SweptLines(strokes, width / 2, sweep);
    FindNeighbours(lines);
    TVectorArray pieces;
    ProgressStartIfOn(int(lines.size()));
    for (size_t l = 0; l < lines.size(); l++) {
        auto& line = lines[l];
        for (size_t i = 0; i < line.border.size(); i++) AppendUncovered(pieces, line.border[i], line.border[(i + 1) % line.border.size()], line, lines);
        if (l % 64 != 63) continue;
        ProgressUpdate(int(l));
        if (EscPressed()) return ClearProgressBox(), TVectorArray{};
    }
    ClearProgressBox();
    const auto closed = ClassifyContours(ConnectPathsIterative(pieces, {}, LargestGap).records).closed;
    return OrientedContours(OptimisedPaths(closed, {.minRecords = 4, .tolerance = SamePointDistance}));
}

// Lines that are engraved at a depth of their own.
constexpr int DepthOfTool = -1;
std::optional<int> MicrometresDeep(const TVectorArray& stroke)             // nothing: it has several depths
{
    if (StandsOnTabs(stroke)) return DepthOfTool;
    const auto depthOf = [](const TVectorRecord& r) { return r.kind == KindLine ? int(std::lround(r.z * 1000)) : DepthOfTool; };
    const int depth = depthOf(stroke.back());
    return std::all_of(stroke.begin() + 1, stroke.end(), [&](const auto& r) { return depthOf(r) == depth; }) ? std::optional(depth) : std::nullopt;
}

void AppendAtDepth(TVectorArray& outlines, const TVectorArray& outline, int micrometres)
{
    const float depth = float(micrometres) / 1000;
    for (const auto& r : outline) {
        const bool isStart = r.kind == KindContour;
        if (isStart || micrometres == DepthOfTool) outlines.push_back(r);
        if (micrometres != DepthOfTool) outlines.push_back({KindLine, r.x, r.y, depth});
    }
}

TVectorArray OutlinesAtTheirDepths(TVectorArray strokes, float width, TSweepOfStroke sweep)
{
    constexpr int messageSeveral = 6610;
    ErrorCode = 0;
    PenUpPointsToStarts(strokes);
    std::map<int, TVectorArray> byDepth;
    for (const auto& stroke : SplitContours(strokes)) {
        const auto depth = MicrometresDeep(stroke);
        if (!depth) {
            ErrorBoxText(TextLines({MessageImpossible, messageSeveral}));
            ErrorCode = ErrorAborted;
            return {};
        }
        Append(byDepth[*depth], stroke);
    }
    TVectorArray outlines;
    for (const auto& [depth, lines] : byDepth) {
        AppendAtDepth(outlines, OutlineOfSweep(lines, width, sweep), depth);
        if (ErrorCode == ErrorAborted) return {};
    }
    return outlines;
}

}  // namespace

TVectorArray StrokeOutline(const TVectorArray& strokes, float width) { return OutlinesAtTheirDepths(strokes, width, SweepRound); }

TVectorArray SharpStrokeOutline(const TVectorArray& strokes, float width) { return OutlinesAtTheirDepths(strokes, width, SweepSharp); }
