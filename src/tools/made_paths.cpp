#include "tools/made_paths.h"

#include <algorithm>
#include <cmath>

#include "store/elements.h"
#include "store/path_header.h"
#include "store/point_grid.h"

namespace {

TVectorArray PlacesOn(std::span<const TVectorRecord> path)
{
    TVectorArray places;
    std::ranges::copy_if(path, std::back_inserter(places), [](const auto& r) { return StartsElement(r.kind) || ContinuesElement(r.kind); });
    return places;
}

struct TWay { double x, y; };
TWay Between(const TVectorRecord& from, const TVectorRecord& to) { return {double(to.x) - from.x, double(to.y) - from.y}; }
double Cross(TWay a, TWay b) { return a.x * b.y - a.y * b.x; }

// By three places that are no line. With a line or a point alone, it was turned and scaled, or moved.
TPathMap MapBetween(const TVectorArray& before, const TVectorArray& now)
{
    constexpr double nothing = 1e-6;
    size_t far = 0, aside = 0;
    const auto length = [&](size_t i) { return std::hypot(Between(before[0], before[i]).x, Between(before[0], before[i]).y); };
    for (size_t i = 1; i < before.size(); i++)
        if (length(i) > length(far)) far = i;
    const auto along = Between(before[0], before[far]), alongNow = Between(now[0], now[far]);
    const auto area = [&](size_t i) { return std::abs(Cross(along, Between(before[0], before[i]))); };
    for (size_t i = 1; i < before.size(); i++)
        if (area(i) > area(aside)) aside = i;

    TPathMap map;
    if (length(far) > nothing) {
        const bool flat = area(aside) <= nothing;
        const TWay other = flat ? TWay{-along.y, along.x} : Between(before[0], before[aside]);
        const TWay otherNow = flat ? TWay{-alongNow.y, alongNow.x} : Between(now[0], now[aside]);
        const double det = Cross(along, other);
        map.xx = (alongNow.x * other.y - otherNow.x * along.y) / det, map.xy = (otherNow.x * along.x - alongNow.x * other.x) / det;
        map.yx = (alongNow.y * other.y - otherNow.y * along.y) / det, map.yy = (otherNow.y * along.x - alongNow.y * other.x) / det;
    }
    map.x = now[0].x - map.xx * before[0].x - map.xy * before[0].y;
    map.y = now[0].y - map.yx * before[0].x - map.yy * before[0].y;
    return map;
}

constexpr float Rounding = 0.01f;             // of several changes
bool Near(const TVectorRecord& a, const TVectorRecord& b) { return std::abs(a.x - b.x) < Rounding && std::abs(a.y - b.y) < Rounding; }

}  // namespace

void TPathMap::apply(TVectorArray& records) const
{
    for (auto& r : records)
        if (StartsElement(r.kind) || ContinuesElement(r.kind)) r = {r.kind, float(xx * r.x + xy * r.y + x), float(yx * r.x + yy * r.y + y), r.z};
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
        map.apply(moved);
        if (std::ranges::equal(moved, now, Near)) return TFoundPath{map};
    }
    const TPointGrid places(now);
    const auto stayed = std::ranges::count_if(before, [&](const auto& place) { return places.nearest(place, Rounding) >= 0; });
    if (2 * stayed <= std::ssize(before)) return {};
    return TFoundPath{{}, true};
}
