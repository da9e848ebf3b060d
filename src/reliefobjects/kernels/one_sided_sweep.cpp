#include "reliefobjects/kernels/one_sided_sweep.h"

#include "relief/gap_filling.h"
#include "store/plane_geometry.h"

namespace {

struct TDirection { double x, y; };
struct TSector {                              // of the disc around a point: ahead in the one direction, and behind in the other
    TVectorRecord centre;
    TDirection ahead, behind;
};
struct TBandParts {
    TBandStrokes lines;
    std::vector<TSector> sectors;
};

TDirection DirectionOf(const TBandStroke& line)
{
    const TStrokeFrame frame(line);
    return {frame.directionX, frame.directionY};
}

void AddParts(TBandParts& parts, TVectorArray points, bool roundEnds, double toLeft)
{
    points.erase(std::unique(points.begin(), points.end(), SamePoint), points.end());
    if (points.size() < 2) return;
    const size_t first = parts.lines.size();
    for (size_t i = 1; i < points.size(); i++) parts.lines.push_back({points[i - 1], points[i]});

    const auto addCorner = [&](const TBandStroke& before, const TBandStroke& after) {
        const auto in = DirectionOf(before), out = DirectionOf(after);
        if ((in.x * out.y - in.y * out.x) * toLeft < 0) parts.sectors.push_back({after.from, in, out});
    };
    for (size_t i = first + 1; i < parts.lines.size(); i++) addCorner(parts.lines[i - 1], parts.lines[i]);
    if (SamePoint(points.front(), points.back())) return addCorner(parts.lines.back(), parts.lines[first]);
    if (!roundEnds) return;
    const auto start = DirectionOf(parts.lines[first]), end = DirectionOf(parts.lines.back());
    parts.sectors.push_back({points.front(), {-start.y * toLeft, start.x * toLeft}, start});
    parts.sectors.push_back({points.back(), end, {end.y * toLeft, -end.x * toLeft}});
}

template <class TVisit>
bool ForCellsNear(const TReliefHeader& header, const TBandStrokes& strokes, double reach, TVisit visit)
{
    return DrawShapes(header, strokes.size(), [&](size_t i) { return TStrokeFrame(strokes[i]).rows(header, reach); }, [&](size_t i, TRowRange rows) {
        const TStrokeFrame frame(strokes[i]);
        for (int row = rows.bottom; row <= rows.top; row++) {
            const auto columns = frame.columns(header, row, reach);
            for (int column = columns.first; column <= columns.last; column++) visit(i, frame, row, column);
        }
    });
}

}  // namespace

bool SweepOneSided(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TVectorRecord> paths, TBandSide side)
{
    constexpr double onTheLine = 1e-5;
    const auto header = grid.header;
    const double reach = sweep.profile.length, toLeft = side == BandOnLeft ? 1 : -1;
    if (!(reach > 0)) return true;
    TBandParts parts;
    for (auto& polyline : SplitIntoPolylines(paths)) AddParts(parts, std::move(polyline), sweep.roundEnds, toLeft);

    const auto raise = [&](int16_t& cell, double distance) {
        const double height = InterpolatedProfileHeight(sweep.profile, distance);
        if (distance < reach && height > 0) RaiseCell(header, cell, height + sweep.baseHeight);
    };

    // The nearest line that a cell lies beside decides; on its other side the distance counts below 0.
    std::vector<float> nearest(grid.cells.size(), float(reach + 1));
    const bool measured = ForCellsNear(header, parts.lines, reach, [&](size_t, const TStrokeFrame& line, int row, int column) {
        float& best = nearest[size_t(row) * header.Columns + size_t(column)];
        const double distance = line.toLeft(XOfColumn(header, column), YOfRow(header, row)) * toLeft;
        if (std::abs(distance) < std::abs(best)) best = float(distance);
    });
    if (!measured) return false;
    for (size_t i = 0; i < nearest.size(); i++)
        if (nearest[i] > -onTheLine && nearest[i] < reach) raise(grid.cells[i], nearest[i]);

    TBandStrokes discs;
    for (const auto& sector : parts.sectors) discs.push_back({sector.centre, sector.centre});
    const bool rounded = ForCellsNear(header, discs, reach, [&](size_t i, const TStrokeFrame& disc, int row, int column) {
        const auto& [centre, ahead, behind] = parts.sectors[i];
        const double dx = XOfColumn(header, column) - disc.x, dy = YOfRow(header, row) - disc.y;
        if (dx * ahead.x + dy * ahead.y > -onTheLine && dx * behind.x + dy * behind.y < onTheLine) raise(grid.at(row, column), std::hypot(dx, dy));
    });
    FillReliefGridGaps(grid, 2);
    FillReliefGridColumnGaps(grid, 2);
    return rounded;
}
