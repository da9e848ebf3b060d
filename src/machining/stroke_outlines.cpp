#include "machining/stroke_outlines.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "paths/contours.h"
#include "paths/edge_tree.h"
#include "paths/orientation.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/path_optimisation.h"
#include "store/plane_geometry.h"

// Every line sweeps a convex area. The outline is what is left of their borders outside of all the others.
namespace {

constexpr int Facets = 72;                    // of the round pen
constexpr double ShortestPiece = 0.0002;
constexpr float LargestGap = 0.01f;

struct TSweptLine {
    TPolygon border;                          // counter-clockwise
    TBox box;
    std::vector<int> neighbours;              // whose boxes meet this one
};

// The shift is far too small to be seen, and keeps the borders of two areas from running on the same line.
TSweptLine Swept(const TVectorRecord& from, const TVectorRecord& to, double radius, TPlanePoint shift)
{
    constexpr double step = 2 * Pi / Facets;
    const int first = int(std::lround((std::atan2(double(to.y) - from.y, double(to.x) - from.x) - Pi / 2) / step));
    TSweptLine line;
    for (const int half : {0, 1})
        for (int i = 0; i <= Facets / 2; i++) {
            const auto& end = half == 0 ? to : from;
            const double angle = (first + half * Facets / 2 + i) * step;
            const TPlanePoint p{end.x + shift.x + radius * std::cos(angle), end.y + shift.y + radius * std::sin(angle)};
            if (SamePoint(from, to) && i == 0) continue;
            line.border.push_back(p);
            line.box = {std::min(line.box.minX, p.x), std::min(line.box.minY, p.y), std::max(line.box.maxX, p.x), std::max(line.box.maxY, p.y)};
        }
    return line;
}

std::vector<TSweptLine> SweptLines(const TVectorArray& strokes, double radius)
{
    std::minstd_rand random;
    const auto tiny = [&] { return 1e-5 * double(random()) / double(random.max()); };
    std::vector<TSweptLine> lines;
    for (const auto& stroke : SplitContours(strokes)) {
        auto from = stroke.front();
        for (size_t i = 1; i < stroke.size(); i++) {
            const bool dot = i + 1 == stroke.size() && std::ranges::all_of(stroke, [&](const auto& r) { return SamePoint(r, from); });
            if (SamePoint(from, stroke[i]) && !dot) continue;
            lines.push_back(Swept(from, dot ? from : stroke[i], radius, {tiny(), tiny()}));
            from = stroke[i];
        }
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

TShares SharesInside(const TPolygon& convex, TPlanePoint a, TPlanePoint b)
{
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

void AppendUncovered(TVectorArray& pieces, TPlanePoint a, TPlanePoint b, const TSweptLine& own, const std::vector<TSweptLine>& lines)
{
    std::vector<TShares> covered{{1, 1}};
    for (const int neighbour : own.neighbours) {
        const auto inside = SharesInside(lines[size_t(neighbour)].border, a, b);
        if (inside.from == 0 && inside.to == 1) return;
        if (inside.from < inside.to) covered.push_back(inside);
    }
    std::ranges::sort(covered, {}, &TShares::from);
    const auto at = [&](uint8_t kind, double share) { return TVectorRecord{kind, float(std::lerp(a.x, b.x, share)), float(std::lerp(a.y, b.y, share)), 0}; };
    double reached = 0;
    for (const auto& [from, to] : covered) {
        if ((from - reached) * Length(b.x - a.x, b.y - a.y) > ShortestPiece) pieces.insert(pieces.end(), {at(KindContour, reached), at(KindPoint, from)});
        reached = std::max(reached, to);
    }
}

}  // namespace

TVectorArray StrokeOutline(const TVectorArray& strokes, float width)
{
    if (!(width > 0)) return {};
    auto lines = SweptLines(strokes, width / 2);
    FindNeighbours(lines);
    TVectorArray pieces;
    for (const auto& line : lines)
        for (size_t i = 0; i < line.border.size(); i++) AppendUncovered(pieces, line.border[i], line.border[(i + 1) % line.border.size()], line, lines);
    const auto closed = ClassifyContours(ConnectPathsIterative(pieces, {}, LargestGap).records).closed;
    return OrientedContours(OptimisedPaths(closed, {.minRecords = 4, .tolerance = SamePointDistance}));
}
