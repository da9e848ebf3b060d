#include "reliefobjects/kernels/control_surface.h"

#include <algorithm>
#include <cmath>

#include "relief/parallel_rows.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "store/extents.h"
#include "store/raw_curves.h"

namespace {

// The point of the line from p to q that has this x or y.
std::optional<TVectorRecord> PointAt(const TVectorRecord& p, const TVectorRecord& q, double from, double to, double at)
{
    if (from == to || at < std::min(from, to) || at > std::max(from, to)) return {};
    const auto between = [part = (at - from) / (to - from)](double a, double b) { return float(a + part * (b - a)); };
    return TVectorRecord{KindLine, between(p.x, q.x), between(p.y, q.y), between(p.z, q.z)};
}

// --- linear: straight along the rows, and straight from the row below a cell to the one above ---

TVectorArray RowsCrossingAtX(const TControlRows& rows, double x)       // y ascends
{
    TVectorArray crossings;
    for (const auto& row : rows)
        for (size_t i = 1; i < row.size(); i++)
            if (const auto point = PointAt(row[i - 1], row[i], row[i - 1].x, row[i].x, x)) crossings.push_back(*point);
    std::ranges::sort(crossings, {}, [](const TVectorRecord& r) { return r.y; });
    return crossings;
}

THeightAt LinearSurface(const TReliefHeader& header, const TControlRows& rows)
{
    std::vector<TVectorArray> columns(header.Columns);
    ForEachRow(header.Columns, [&](int column) { columns[column] = RowsCrossingAtX(rows, XOfColumn(header, column)); });
    return [header, columns = std::move(columns)](double x, double y) -> std::optional<double> {
        const auto& crossings = columns[GridColumnOfX(header, x)];
        const auto upper = std::ranges::partition_point(crossings, [y](const TVectorRecord& r) { return r.y < y; });
        if (upper == crossings.begin() || upper == crossings.end()) return {};
        const auto lower = upper - 1;
        return upper->z + (lower->z - upper->z) * (y - upper->y) / (double(lower->y) - upper->y);
    };
}

// --- spline: curves through the columns, and through those a curve for each row of a table ---

struct TSplineTable {                         // over the box of the contours
    double minX, minY, stepX, stepY;
    int columns, rows;
    std::vector<float> heights = std::vector<float>(size_t(columns) * size_t(rows));

    size_t index(int row, int column) const { return size_t(row) * size_t(columns) + size_t(column); }

    double heightAt(double x, double y) const
    {
        const double u = std::clamp((x - minX) / stepX, 0.0, columns - 1.0), v = std::clamp((y - minY) / stepY, 0.0, rows - 1.0);
        const int column = std::min(int(u), columns - 2), row = std::min(int(v), rows - 2);
        const auto inRow = [&](int r) { return std::lerp(double(heights[index(r, column)]), double(heights[index(r, column + 1)]), u - column); };
        return std::lerp(inRow(row), inRow(row + 1), v - row);
    }
};

std::optional<TVectorRecord> ColumnCurveAtY(const TVectorArray& curve, double y)
{
    for (size_t i = 1; i < curve.size(); i++)
        if (const auto point = PointAt(curve[i - 1], curve[i], curve[i - 1].y, curve[i].y, y)) return point;
    return {};
}

// Where the control points don't reach the edge of the table, the surface runs out to 0 there.
TVectorArray PointsOfTableRow(const TSplineTable& table, int row, const std::vector<TVectorArray>& columnCurves)
{
    constexpr float nearEdge = 0.002f, beyondEdge = 0.001f;
    const auto y = float(table.minY + row * table.stepY), maxX = float(table.minX + (table.columns - 1) * table.stepX);
    TVectorArray points;
    for (const auto& curve : columnCurves) {
        const auto point = ColumnCurveAtY(curve, y);
        if (point && points.empty() && point->x > table.minX + nearEdge) points.push_back({KindLine, float(table.minX), y, 0});
        points.push_back(point.value_or(TVectorRecord{KindLine, (row + 1 < table.rows / 2 ? curve.front() : curve.back()).x, y, 0}));
    }
    if (points.back().x < maxX - nearEdge) points.push_back({KindLine, maxX + beyondEdge, y, 0});
    return points;
}

void SampleRowCurve(TSplineTable& table, int row, const TVectorArray& curve)
{
    size_t next = 1;
    for (int column = 0; column < table.columns; column++) {
        const double x = table.minX + column * table.stepX;
        while (next + 1 < curve.size() && curve[next].x < x) next++;
        const auto &p = curve[next - 1], &q = curve[next];
        table.heights[table.index(row, column)] = PointAt(p, q, p.x, q.x, x).value_or(x < p.x ? p : q).z;
    }
}

THeightAt SplineSurface(const TExtentsRecord& box, const TControlRows& rows)
{
    constexpr double leastSide = 0.001;
    const int across = int(rows[0].size() - 1) * SplineSteps, up = int(rows.size() - 1) * SplineSteps;
    const double width = std::max<double>(box.max.x - box.min.x, leastSide), height = std::max<double>(box.max.y - box.min.y, leastSide);
    TSplineTable table{box.min.x, box.min.y, width / (across - 1), height / (up - 1), across, up};

    std::vector<TVectorArray> columnCurves;
    for (size_t column = 0; column < rows[0].size(); column++) columnCurves.push_back(SmoothPolyline(ControlColumn(rows, column), SplineSteps));
    ForEachRow(table.rows, [&](int row) { SampleRowCurve(table, row, SmoothPolyline(PointsOfTableRow(table, row, columnCurves), SplineSteps)); });
    return [table = std::move(table)](double x, double y) { return table.heightAt(x, y); };
}

}  // namespace

TControlRows ControlRowsOf(std::span<const TVectorRecord> records)
{
    auto rows = SplitIntoPolylines(records);
    rows.resize(std::min<size_t>(rows.size(), MostControlPoints));
    size_t points = MostControlPoints;
    for (auto& row : rows) {
        row.erase(row.begin());
        points = std::min(points, row.size());
    }
    for (auto& row : rows) row.resize(points);
    if (rows.empty() || points == 0) return rows;

    const auto lower = rows.front().front(), end = rows.front().back();
    if (std::abs(end.y - lower.y) > std::abs(end.x - lower.x)) {
        TControlRows columns;
        for (size_t column = 0; column < points; column++) columns.push_back(ControlColumn(rows, column));
        rows = std::move(columns);
    }
    if (rows.front().front().y > rows.back().front().y) std::ranges::reverse(rows);
    if (rows.front().front().x > rows.front().back().x)
        for (auto& row : rows) std::ranges::reverse(row);
    return rows;
}

TVectorArray RecordsOfControlRows(const TControlRows& rows)
{
    TVectorArray records;
    for (const auto& row : rows) {
        records.push_back({KindContour, row.front().x, row.front().y, 0});
        Append(records, row);
    }
    return records;
}

TVectorArray ControlColumn(const TControlRows& rows, size_t column)
{
    TVectorArray points;
    for (const auto& row : rows) points.push_back(row[column]);
    return points;
}

bool RasteriseSurface(TReliefGrid& grid, const TVectorArray& contours, const TControlRows& rows, bool spline, float baseHeight)
{
    if (rows.size() < 2 || rows[0].size() < 2) return FillInside(grid, contours, [=](double, double) { return baseHeight; });
    const auto surface = spline ? SplineSurface(VectorArrayExtents(contours), rows) : LinearSurface(grid.header, rows);
    return FillInside(grid, contours, [&](double x, double y) {
        const auto height = surface(x, y);
        return height ? *height + baseHeight : height;
    });
}
