#include "machines/probing/projection.h"

#include <cmath>

#include "machines/output/output_job.h"
#include "store/curve_points.h"
#include "store/extents.h"
#include "store/plane_geometry.h"

namespace {

TVectorRecord Between(const TVectorRecord& from, const TVectorRecord& to, float share)
{
    return {KindLine, std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share), std::lerp(from.z, to.z, share)};
}

// Points at one depth in a row are left out, but for the last.
void AddCut(TVectorArray& out, const TVectorRecord& from, const TVectorRecord& to, float step, const TSurfaceDepth& surface)
{
    const int pieces = std::max(int(std::ceil(PointDistance(from, to) / step)), 1);
    std::optional<TVectorRecord> heldBack;
    for (int piece = 1; piece <= pieces; piece++) {
        auto point = Between(from, to, float(piece) / float(pieces));
        point.z += surface(point.x, point.y);
        if (point.z != out.back().z && heldBack) out.push_back(*heldBack);
        heldBack.reset();
        if (point.z != out.back().z || piece == pieces) out.push_back(point);
        else heldBack = point;
    }
}

// The nodes before and behind a coordinate; one that lies very near stands alone.
struct TNodePair { int first, last; float share; };

TNodePair NodesAround(float offset, float step)
{
    const float near = std::min(0.05f, step / 20) / step, place = offset / step;
    const int node = int(std::floor(place + near));
    return place - float(node) < near ? TNodePair{node, node, 0} : TNodePair{node, node + 1, place - float(node)};
}

float DepthOfNode(const TProjectionGrid& grid, int row, int column)
{
    const auto node = grid.nodes.find({row, column});
    return node == grid.nodes.end() ? 0 : node->second;
}

}  // namespace

TVectorArray ProjectPath(std::span<const TVectorRecord> path, float flatDepth, float step, const TSurfaceDepth& surface)
{
    TVectorArray out;
    std::optional<TVectorRecord> previous;
    bool startPending = true;
    for (const auto& record : path) {
        if (IsMoveRecord(record)) {
            previous = {KindContour, record.x, record.y, 0};
            startPending = true;
        } else if (IsCutRecord(record)) {
            const TVectorRecord to{KindLine, record.x, record.y, record.kind == KindPoint ? flatDepth : +record.z};
            auto from = previous.value_or(to);
            const bool plunges = PointDistance(from, to) == 0;
            if (record.kind == KindPoint || (startPending && plunges)) from.z = to.z;
            if (startPending) out.push_back({KindContour, from.x, from.y, 0});
            if (startPending || from.z != previous->z) out.push_back({KindLine, from.x, from.y, from.z + surface(from.x, from.y)});
            if (!plunges || from.z != to.z) AddCut(out, from, to, step, surface);
            previous = to;
            startPending = false;
        } else if (record.kind != KindPathEnd) {
            out.push_back(record);
        }
    }
    return out;
}

// --- grids ---

// Projects the path once to see where that asks for the surface.
TProjectionGrid MarkPathNodes(std::span<const TVectorRecord> path, float step)
{
    TExtents3D box;
    for (const auto& record : path)
        if (IsMoveRecord(record) || IsCutRecord(record)) WidenExtentsXY(box, record);
    TProjectionGrid grid{box.min.x - step, box.min.y - step, step};
    ProjectPath(path, 0, step, [&](float x, float y) {
        const auto columns = NodesAround(x - grid.originX, step), rows = NodesAround(y - grid.originY, step);
        for (const int row : {rows.first, rows.last})
            for (const int column : {columns.first, columns.last})
                if (grid.nodes.size() <= MostProbePoints) grid.nodes[{row, column}];
        return 0.0f;
    });
    return grid;
}

TVectorArray NodesInProbingOrder(const TProjectionGrid& grid)
{
    TVectorArray points;
    bool backwards = false;
    for (auto node = grid.nodes.begin(); node != grid.nodes.end(); backwards = !backwards) {
        const int row = node->first.first;
        const auto first = std::ssize(points);
        for (; node != grid.nodes.end() && node->first.first == row; ++node)
            points.push_back({KindPoint, grid.originX + float(node->first.second) * grid.step, grid.originY + float(row) * grid.step});
        if (backwards) std::reverse(points.begin() + first, points.end());
    }
    return points;
}

void FillGridFromProbes(TProjectionGrid& grid, const TVectorArray& probed)
{
    const auto nodeOf = [&](float offset) { return int(std::lround(offset / grid.step)); };
    for (const auto& point : probed) grid.nodes[{nodeOf(point.y - grid.originY), nodeOf(point.x - grid.originX)}] = point.z;
}

float SurfaceDepthAt(const TProjectionGrid& grid, float x, float y)
{
    const auto columns = NodesAround(x - grid.originX, grid.step), rows = NodesAround(y - grid.originY, grid.step);
    const auto along = [&](int row) { return std::lerp(DepthOfNode(grid, row, columns.first), DepthOfNode(grid, row, columns.last), columns.share); };
    return std::lerp(along(rows.first), along(rows.last), rows.share);
}

TReliefGrid ReliefOfGrid(const TProjectionGrid& grid)
{
    constexpr double mostCells = 25e6;
    constexpr float depthRange = 100;
    int rows = 0, columns = 0;
    for (const auto& [node, depth] : grid.nodes) {
        rows = std::max(rows, node.first + 2);
        columns = std::max(columns, node.second + 2);
    }
    if (rows == 0 || std::max(rows, columns) > MostCellsOfSide || double(rows) * columns > mostCells) return {};
    auto relief = AllocReliefGrid(InitReliefHeader({
        .rows = rows, .columns = columns, .spacingX = grid.step, .spacingY = grid.step, .zFactor = ZStepForDepth(depthRange),
        .originX = grid.originX, .originY = grid.originY, .name = "TastRel",
    }), 0);
    for (const int reach : {1, 0})            // the cells around a node get its height, unless they have their own
        for (const auto& [node, depth] : grid.nodes)
            for (int row = node.first - reach; row <= node.first + reach; row++)
                for (int column = node.second - reach; column <= node.second + reach; column++)
                    if (!relief.empty() && relief.contains(row, column)) relief.at(row, column) = RawOfHeight(relief.header, -depth);
    return relief;
}

// --- profiles ---

TVectorArray ResamplePolyline(std::span<const TVectorRecord> polyline, float spacing)
{
    TVectorArray corners;
    std::vector<double> ways;
    for (const auto& record : polyline) {
        if (!IsMoveRecord(record) && !IsCutRecord(record)) continue;
        ways.push_back(corners.empty() ? 0 : ways.back() + PointDistance(corners.back(), record));
        corners.push_back({KindPoint, record.x, record.y});
    }
    if (corners.size() < 2) return corners;
    const int pieces = int(std::clamp(std::round(ways.back() / spacing), 1.0, double(MostProbePoints - 1)));
    TVectorArray points;
    size_t next = 1;
    for (int piece = 0; piece <= pieces; piece++) {
        const double way = ways.back() * piece / pieces;
        while (next + 1 < ways.size() && ways[next] < way) next++;
        const double length = ways[next] - ways[next - 1];
        points.push_back(Between(corners[next - 1], corners[next], length > 0 ? float((way - ways[next - 1]) / length) : 0));
    }
    return points;
}

TRadialProfile BuildProfile(const TVectorRecord& centre, const TVectorArray& probed)
{
    constexpr size_t mostSteps = 80;
    const auto nearer = [](const TVectorRecord& a, const TVectorRecord& b) { return a.x < b.x; };
    TVectorArray points;
    for (const auto& point : probed) points.push_back({KindPoint, PointDistance(centre, point), point.z});
    TRadialProfile profile{centre, {}, !std::ranges::is_sorted(points, nearer)};
    std::ranges::sort(points, nearer);
    if (points.size() < 2) return {centre, points};

    const auto before = Between(points[1], points.front(), 2), after = Between(points.end()[-2], points.back(), 2);
    profile.curve = {points.front()};
    CurveThroughPoints(profile.curve, before, points, after, int(std::clamp(MostProbePoints / points.size(), size_t(1), mostSteps)));
    std::ranges::sort(profile.curve, nearer);
    return profile;
}

float ProfileDepthAt(const TRadialProfile& profile, float x, float y)
{
    const auto& curve = profile.curve;
    const float distance = PointDistance(profile.centre, {KindPoint, x, y});
    const auto beyond = std::ranges::partition_point(curve, [=](const TVectorRecord& point) { return point.x < distance; });
    if (beyond == curve.end()) return !curve.empty() && distance - curve.back().x < SamePointDistance ? +curve.back().y : 0;
    if (beyond == curve.begin()) return beyond->y;
    return std::lerp(beyond[-1].y, beyond->y, (distance - beyond[-1].x) / (beyond->x - beyond[-1].x));
}
