#include "tools/made_paths.h"

#include <algorithm>
#include <cmath>

#include "store/elements.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"

namespace {

TVectorArray PlacesOn(std::span<const TVectorRecord> path)
{
    TVectorArray places;
    std::ranges::copy_if(path, std::back_inserter(places), [](const auto& r) { return StartsElement(r.kind) || ContinuesElement(r.kind); });
    return places;
}

struct TWay { double x, y; };

constexpr float Rounding = 0.01f;             // of several changes
bool Near(const TVectorRecord& a, const TVectorRecord& b) { return std::abs(a.x - b.x) < Rounding && std::abs(a.y - b.y) < Rounding; }

}  // namespace

TPlaneMap MapBetween(const TVectorArray& before, const TVectorArray& after)
{
    constexpr double rounding = 1e-5;
    const auto way = [](const TVectorRecord& from, const TVectorRecord& to) { return TWay{double(to.x) - from.x, double(to.y) - from.y}; };
    const auto cross = [](TWay a, TWay b) { return a.x * b.y - a.y * b.x; };
    const auto farthest = [&](auto distance) { return size_t(std::ranges::max_element(before, {}, distance) - before.begin()); };
    TPlaneMap map{.fromX = before[0].x, .fromY = before[0].y, .toX = after[0].x, .toY = after[0].y};
    const size_t b = farthest([&](const TVectorRecord& r) { return PointDistance(before[0], r); });
    const auto u = way(before[0], before[b]), movedU = way(after[0], after[b]);
    const size_t c = farthest([&](const TVectorRecord& r) { return std::abs(cross(u, way(before[0], r))); });
    auto v = way(before[0], before[c]), movedV = way(after[0], after[c]);
    if (std::abs(cross(u, v)) < SamePointDistance) v = {-u.y, u.x}, movedV = {-movedU.y, movedU.x};
    const double area = cross(u, v);
    if (std::abs(area) < SamePointDistance) return map;    // a single point
    map.xx = (movedU.x * v.y - movedV.x * u.y) / area, map.xy = (movedV.x * u.x - movedU.x * v.x) / area;
    map.yx = (movedU.y * v.y - movedV.y * u.y) / area, map.yy = (movedV.y * u.x - movedU.y * v.x) / area;
    for (double* factor : {&map.xx, &map.xy, &map.yx, &map.yy})
        if (std::abs(*factor - std::round(*factor)) < rounding) *factor = std::round(*factor);
    return map;
}

void MoveAlong(TVectorArray& records, const TPlaneMap& map)
{
    for (auto& r : records)
        if (StartsElement(r.kind) || ContinuesElement(r.kind)) map.apply(r);
    UpdatePathBoxes(records);
}

std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, std::span<const TVectorRecord> path)
{
    const auto before = PlacesOn(made), now = PlacesOn(path);
    if (before.empty() || now.empty()) return {};
    if (std::ranges::equal(before, now, Near)) return TFoundPath{};
    if (before.size() == now.size()) {
        const auto map = MapBetween(before, now);
        auto moved = before;
        MoveAlong(moved, map);
        if (std::ranges::equal(moved, now, Near)) return TFoundPath{map};
    }
    const TPointGrid places(now);
    const auto stayed = std::ranges::count_if(before, [&](const auto& place) { return places.nearest(place, Rounding) >= 0; });
    if (2 * stayed <= std::ssize(before)) return {};
    return TFoundPath{{}, true};
}
