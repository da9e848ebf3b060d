#include "reliefobjects/kernels/stamping.h"

#include "reliefobjects/kernels/band_sections.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/relief_placement.h"
#include "store/plane_geometry.h"

namespace {

float DirectionOf(const TVectorRecord& from, const TVectorRecord& to)
{
    const double angle = std::atan2(to.y - from.y, to.x - from.x);
    return float(angle > 0 ? angle : angle + 2 * Pi);
}

// The shape gets places within the circle of radius 1, and gives heights for a stamp of height 1.
template <class TShape>
bool StampEllipses(TReliefGrid& grid, std::span<const TStampPlace> places, bool turned, double leastHeight, TShape shape)
{
    const auto header = grid.header;
    const auto angleOf = [&](const TStampPlace& p) { return turned ? double(p.angle) : 0.0; };
    const auto rowsOf = [&](size_t i) {
        const auto& p = places[i];
        const double reach = std::hypot(p.radiusX * std::sin(angleOf(p)), p.radiusY * std::cos(angleOf(p)));
        return RowsBetween(header, p.y - reach, p.y + reach);
    };
    return DrawShapes(header, places.size(), rowsOf, [&](size_t i, TRowRange rows) {
        const auto& p = places[i];
        const double cosine = std::cos(angleOf(p)), sine = std::sin(angleOf(p)), reach = std::hypot(p.radiusX * cosine, p.radiusY * sine);
        const auto columns = ColumnsBetween(header, p.x - reach, p.x + reach);
        for (int row = rows.bottom; row <= rows.top; row++)
            for (int column = columns.first; column <= columns.last; column++) {
                const double dx = XOfColumn(header, column) - p.x, dy = YOfRow(header, row) - p.y;
                const double u = (dx * cosine + dy * sine) / p.radiusX, v = (dy * cosine - dx * sine) / p.radiusY;
                if (!(u * u + v * v < 1)) continue;
                const double height = shape(u, v) * p.height;
                if (height > leastHeight) RaiseCell(header, grid.at(row, column), height + p.baseHeight);
            }
    });
}

}  // namespace

double LengthAlong(const TVectorArray& points)
{
    double length = 0;
    for (size_t i = 1; i < points.size(); i++) length += PointDistance(points[i - 1], points[i]);
    return length;
}

std::vector<TStation> StationsAlong(const TVectorArray& points, double step, int steps)
{
    constexpr double rounding = 1e-9;
    std::vector<double> lengths{0};
    for (size_t i = 1; i < points.size(); i++) lengths.push_back(lengths.back() + PointDistance(points[i - 1], points[i]));
    std::vector<TStation> stations;
    size_t end = 1;
    for (int i = 0; i <= steps; i++) {
        const double at = std::min(step * i, lengths.back());
        while (end + 1 < points.size() && (lengths[end] < at - rounding || lengths[end] == 0)) end++;
        const auto &a = points[end - 1], &b = points[end];
        const double length = lengths[end] - lengths[end - 1], t = length > 0 ? (at - lengths[end - 1]) / length : 1;
        stations.push_back({float(a.x + t * (b.x - a.x)), float(a.y + t * (b.y - a.y)), float(a.z + t * (b.z - a.z)), DirectionOf(a, b)});
    }
    return stations;
}

std::vector<TStation> MakeStations(std::span<const TVectorRecord> paths, float step)
{
    constexpr int mostPieces = 2'000'000;
    std::vector<TStation> stations;
    for (const auto& points : SplitIntoPolylines(paths)) {
        const double length = LengthAlong(points);
        const int pieces = NearestWithin(length / step, 0, mostPieces);
        const auto along = StationsAlong(points, length / std::max(pieces, 1), pieces);
        Append(stations, along);
    }
    return stations;
}

bool StampDomes(TReliefGrid& grid, std::span<const TStampPlace> places, const TProfileTable& fromCentre)
{
    return StampEllipses(grid, places, false, LeastHeight, [&](double u, double v) {
        const auto distance = float(std::sqrt(u * u + v * v));
        return distance < fromCentre.length ? ProfileHeightAt(fromCentre, distance) : 0;
    });
}

bool StampCushions(TReliefGrid& grid, std::span<const TStampPlace> places, const TProfileTable& fromEdge, float asymmetryX, float asymmetryY)
{
    std::vector<TStampPlace> visible;
    for (const auto& place : places)
        if (place.radiusX >= grid.header.SpacingX && place.radiusY >= grid.header.SpacingY) visible.push_back(place);
    return StampEllipses(grid, visible, true, -1, [&](double u, double v) {
        const double alongX = SectionHeight(fromEdge, u / std::sqrt(1 - v * v), asymmetryX);
        const double alongY = SectionHeight(fromEdge, v / std::sqrt(1 - u * u), asymmetryY);
        return std::sqrt(std::max(alongX * alongY, 0.0));
    });
}

bool StampReliefs(TReliefGrid& grid, std::span<const TStampPlace> places, const TReliefGrid& placed)
{
    const auto size = PlacedReliefSize(placed);
    const auto placementOf = [&](size_t i) {
        const auto& p = places[i];
        return CentredPlacement(placed, {p.x, p.y, p.baseHeight, 2 * p.radiusX / size.x, 2 * p.radiusY / size.y, p.height / size.z, p.angle});
    };
    return DrawShapes(grid.header, places.size(), [&](size_t i) { return RowsOfPlacement(grid.header, placed, placementOf(i)); },
                      [&](size_t i, TRowRange rows) { PlaceReliefIntoRows(grid, rows, placed, placementOf(i)); });
}
