#include "paths/contour_transform.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "paths/edge_tree.h"
#include "services/program_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"

namespace {

bool StartsContour(const TVectorRecord& r) { return r.kind == KindContour || r.kind == KindPenUp || StartsGroupShape(r); }

TVectorRecord Plus(const TVectorRecord& point, const TVectorRecord& way) { return {KindPoint, point.x + way.x, point.y + way.y, 0}; }

double Along(const TVectorRecord& from, const TVectorRecord& to, const TVectorRecord& point)
{
    return (double(to.x) - from.x) * (double(point.x) - from.x) + (double(to.y) - from.y) * (double(point.y) - from.y);
}

// Where the two moved lines meet. It fails when the corner's segments are shorter than the way to there.
struct TCorner { TVectorRecord point; bool fails; };
TCorner MovedCorner(const TVectorRecord& before, const TVectorRecord& corner, const TVectorRecord& after, float distance)
{
    constexpr double turnsBack = 1e-6;
    const auto in = SegmentNormal(before, corner, distance), out = SegmentNormal(corner, after, distance);
    const double square = double(distance) * distance, reach = square + double(in.x) * out.x + double(in.y) * out.y;
    const auto start = Plus(before, in), end = Plus(after, out);
    if (!(reach > turnsBack * square)) return {Plus(corner, in), SamePoint(start, end)};
    const TVectorRecord point{KindPoint, float(corner.x + (double(in.x) + out.x) * square / reach),
                              float(corner.y + (double(in.y) + out.y) * square / reach), 0};
    return {point, Along(start, Plus(corner, in), point) <= 0 || Along(end, Plus(corner, out), point) < 0};
}

TVectorArray Square(const TVectorRecord& centre, float half)
{
    const float x = centre.x, y = centre.y;
    return {{KindContour, x - half, y - half, 0}, {KindPoint, x + half, y - half, 0}, {KindPoint, x + half, y + half, 0},
            {KindPoint, x - half, y + half, 0}, {KindPoint, x - half, y - half, 0}};
}

struct TMoved { TVectorArray records, failures; };

// Takes points that differ.
void MoveContour(TMoved& moved, const TVectorArray& points, bool closed, float distance)
{
    const size_t n = points.size(), first = moved.records.size();
    const auto corner = [&](size_t i) {
        const auto [point, fails] = MovedCorner(points[(i + n - 1) % n], points[i % n], points[(i + 1) % n], distance);
        if (fails) moved.failures.push_back(points[i % n]);
        if (!fails || i == 0) moved.records.push_back(point);
        return !fails;
    };
    if (closed) {
        corner(0);
        for (size_t i = 1; i < n; i++) corner(i);
        moved.records.push_back(moved.records[first]);
    } else {
        moved.records.push_back(Plus(points[0], SegmentNormal(points[0], points[1], distance)));
        for (size_t i = 1; i + 1 < n; i++) corner(i);
        moved.records.push_back(Plus(points[n - 1], SegmentNormal(points[n - 2], points[n - 1], distance)));
    }
    moved.records[first].kind = KindContour;
}

TMoved MoveContours(const TVectorArray& records, int mode, float distance)
{
    TMoved moved;
    TVectorArray points;
    bool isPoint = false;                     // drawn as two records in one place
    const auto finish = [&] {
        const bool closed = points.size() > 2 && SamePoint(points.front(), points.back());
        if (closed) points.pop_back();
        if (points.size() > 1) MoveContour(moved, points, closed, distance);
        else if (isPoint && (mode & TransformPointsToSquares)) {
            const auto square = Square(points[0], distance);
            Append(moved.records, square);
        }
        points.clear();
        isPoint = false;
    };
    for (const auto& r : records) {
        const bool starts = StartsContour(r);
        if (starts) finish();
        if (!starts && r.kind != KindPoint) continue;
        if (points.empty() || !SamePoint(points.back(), r)) points.push_back(r);
        else isPoint = true;
    }
    finish();
    return moved;
}

}  // namespace

TVectorArray TransformContours(const TVectorArray& records, int mode, float distance)
{
    auto moved = MoveContours(records, mode, distance);
    if (mode & TransformShown) DrawVectors(moved.records, 12);
    if (!(mode & TransformFilters) || moved.failures.empty()) return moved.records;
    if (!(mode & TransformQuietly)) {
        for (const auto& corner : moved.failures) DrawRecordSquareMarker(corner, 2);
        InfoBox(GetProgramText(MessageBeyondLimits) + "\r\n" + std::to_string(moved.failures.size()));
    }
    return FilterSegments(moved.records, records, std::abs(distance) / 1.01f);
}

TVectorArray TransformInSteps(const TVectorArray& records, int mode, float distance)
{
    constexpr int steps = 5;
    auto moved = records;
    for (int i = 1; i <= steps; i++) moved = TransformContours(moved, i == steps ? mode : 0, distance / steps);
    return moved;
}

// --- what comes too near -------------------------------------------------------------------------

namespace {

struct TReference {
    std::vector<TContourEdge> edges;          // each to the next point; the last one of a contour has no length
    std::vector<int> firstEdges{0};
};

TReference EdgesOf(const TVectorArray& records)
{
    TReference reference;
    auto& edges = reference.edges;
    for (const auto& r : records) {
        const bool starts = StartsContour(r);
        if (!starts && r.kind != KindPoint && r.kind != KindLine) continue;
        const int index = int(edges.size());
        if (starts && index > 0) reference.firstEdges.push_back(index);
        if (!starts && index > 0) edges.back().next = index;
        edges.push_back({.start = {r.x, r.y}, .next = index});
    }
    reference.firstEdges.push_back(int(edges.size()));
    return reference;
}

double DistanceSq(TPlanePoint p, TPlanePoint a, TPlanePoint b)
{
    const double x = b.x - a.x, y = b.y - a.y, lengthSq = x * x + y * y;
    const double share = lengthSq > 0 ? std::clamp(((p.x - a.x) * x + (p.y - a.y) * y) / lengthSq, 0.0, 1.0) : 0;
    return std::pow(p.x - a.x - share * x, 2) + std::pow(p.y - a.y - share * y, 2);
}

bool ComesNear(const TEdgeTree& tree, TPlanePoint p, double distance)
{
    bool near = false;
    const auto wanted = [&](const TBox& box) {
        return !near && box.minX - p.x < distance && p.x - box.maxX < distance && box.minY - p.y < distance && p.y - box.maxY < distance;
    };
    VisitEdges(tree, p, wanted, [&](int i) {
        const auto& edge = tree.edges[i];
        near = near || DistanceSq(p, edge.start, tree.edges[edge.next].start) < distance * distance;
    });
    return near;
}

}  // namespace

TVectorArray FilterSegments(const TVectorArray& records, const TVectorArray& reference, float distance)
{
    constexpr float shortest = 0.0002f;
    const auto edges = EdgesOf(reference);
    if (records.empty() || edges.edges.empty()) return records;
    const auto tree = BuildEdgeTree(edges.edges, edges.firstEdges);
    TVectorArray kept;
    auto before = records[0];
    for (auto r : std::span(records).subspan(1)) {
        if (r.kind == KindContour) before = r;
        if ((r.kind != KindPoint && r.kind != KindLine) || PointDistance(before, r) < shortest) continue;
        const auto middle = MidpointRecord(before, r);
        if (ComesNear(tree, {middle.x, middle.y}, distance)) {
            if (before.kind == KindContour) r.kind = KindContour;      // it starts further on
        } else {
            if (before.kind == KindContour) kept.push_back(before);
            kept.push_back(r);
        }
        before = r;
    }
    return kept;
}
