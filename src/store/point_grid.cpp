#include "store/point_grid.h"

#include <algorithm>
#include <cmath>

#include "store/extents.h"

namespace {

int CellIndex(double offset, double size, int count)
{
    return offset > 0 ? int(std::min(offset / size, double(count - 1))) : 0;
}

}  // namespace

TPointGrid::TPointGrid(std::span<const TVectorRecord> points)
{
    TExtents3D box;
    for (const auto& p : points)
        if (std::isfinite(p.x) && std::isfinite(p.y)) WidenExtentsXY(box, p);
    const double width = std::max(double(box.max.x) - box.min.x, 1e-3), height = std::max(double(box.max.y) - box.min.y, 1e-3);
    const double cells = std::clamp(double(points.size()), 1.0, 4e6);
    left = box.min.x;
    bottom = box.min.y;
    size = std::max({std::sqrt(width * height / cells), width / cells, height / cells});
    columns = int(width / size) + 1;
    rows = int(height / size) + 1;
    firsts.assign(size_t(columns) * size_t(rows), -1);
    places.reserve(points.size());
    for (const auto& p : points) places.push_back({p.x, p.y, row(p.y) * columns + column(p.x), -1, -1});
    for (int i = int(places.size()) - 1; i >= 0; i--) restore(i);
}

int TPointGrid::column(double x) const { return CellIndex(x - left, size, columns); }
int TPointGrid::row(double y) const { return CellIndex(y - bottom, size, rows); }

void TPointGrid::remove(int point)
{
    auto& place = places[point];
    (place.before < 0 ? firsts[place.cell] : places[place.before].next) = place.next;
    if (place.next >= 0) places[place.next].before = place.before;
}

void TPointGrid::restore(int point)
{
    auto& place = places[point];
    auto& first = firsts[place.cell];
    place.before = -1;
    place.next = first;
    if (first >= 0) places[first].before = point;
    first = point;
}

int TPointGrid::nearest(const TVectorRecord& from, double limit) const
{
    int best = -1;
    double bestDistance = limit;
    const auto lookInto = [&](int x, int y) {
        if (x < 0 || x >= columns || y < 0 || y >= rows) return;
        for (int i = firsts[y * columns + x]; i >= 0; i = places[i].next) {
            const auto& place = places[i];
            const double distance = std::hypot(double(place.x) - from.x, double(place.y) - from.y);
            if (distance < bestDistance || (distance == bestDistance && (best < 0 || i < best))) {
                best = i;
                bestDistance = distance;
            }
        }
    };
    // Rings of cells around the one that from lies in; no cell of ring n is nearer than n - 1 cells.
    const int x = column(from.x), y = row(from.y), rings = std::max({x, y, columns - 1 - x, rows - 1 - y});
    lookInto(x, y);
    for (int ring = 1; ring <= rings && (ring - 1) * size <= bestDistance; ring++) {
        for (int i = -ring; i <= ring; i++) lookInto(x + i, y - ring), lookInto(x + i, y + ring);
        for (int i = 1 - ring; i < ring; i++) lookInto(x - ring, y + i), lookInto(x + ring, y + i);
    }
    return best;
}

TVectorArray EachPlaceOnce(const TVectorArray& points, double limit)
{
    TPointGrid others(points);
    std::vector<bool> doubles(points.size());
    TVectorArray single;
    for (size_t i = 0; i < points.size(); i++) {
        if (doubles[i]) continue;
        single.push_back(points[i]);
        for (int same = others.nearest(points[i], limit); same >= 0; same = others.nearest(points[i], limit)) {
            others.remove(same);
            doubles[same] = true;
        }
    }
    return single;
}
