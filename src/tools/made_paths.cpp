#include "tools/made_paths.h"

#include <algorithm>
#include <cmath>

#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/point_grid.h"
#include "store/selection.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

namespace {

TVectorArray PlacesOn(std::span<const TVectorRecord> path)
{
    TVectorArray places;
    std::ranges::copy_if(path, std::back_inserter(places), IsPlace);
    return places;
}

constexpr float Rounding = 0.01f;             // of several changes
bool Near(const TVectorRecord& a, const TVectorRecord& b) { return std::abs(a.x - b.x) < Rounding && std::abs(a.y - b.y) < Rounding; }

std::optional<TPlaneMap> WayBetween(TVectorArray before, const TVectorArray& now)
{
    const auto map = MapBetween(before, now);
    for (auto& place : before) map.apply(place);
    return std::ranges::equal(before, now, Near) ? std::optional(map) : std::nullopt;
}

bool AreAsLarge(const TVectorArray& before, const TVectorArray& now)
{
    return std::ranges::equal(before, now, [&](const auto& a, const auto& b) {
        return std::abs(PointDistance(before[0], a) - PointDistance(now[0], b)) < Rounding;
    });
}

bool AreSamePlaces(const TVectorArray& before, const TVectorArray& now)
{
    const TPointGrid places(before);
    return std::ranges::all_of(now, [&](const auto& place) { return places.nearest(place, Rounding) >= 0; });
}

TVectorArray EachBackwards(TVectorArray places)          // as a mirror leaves them
{
    for (auto first = places.begin(); first != places.end();) {
        const auto last = std::find_if(first + 1, places.end(), [](const auto& r) { return StartsElement(r.kind); });
        std::reverse(first, last);
        first = last;
    }
    return places;
}

// Turned by right angles, mirrored or scaled, so that the boxes fit. A lead-in reaches out of them on some sides.
std::vector<TPlaneMap> MapsBetween(const TExtentsRecord& before, const TExtentsRecord& now)
{
    constexpr double nothing = 1e-6;
    std::vector<TPlaneMap> maps{{}};
    constexpr TPlaneMap turns[] = {{1, 0, 0, 1}, {-1, 0, 0, 1}, {1, 0, 0, -1}, {-1, 0, 0, -1}, {0, 1, 1, 0}, {0, -1, 1, 0}, {0, 1, -1, 0}, {0, -1, -1, 0}};
    for (const auto& turn : turns) {
        const auto [left, right] = std::minmax({turn.xx * before.min.x + turn.xy * before.min.y, turn.xx * before.max.x + turn.xy * before.max.y});
        const auto [bottom, top] = std::minmax({turn.yx * before.min.x + turn.yy * before.min.y, turn.yx * before.max.x + turn.yy * before.max.y});
        const double wider = right - left > nothing ? (now.max.x - now.min.x) / (right - left) : 1;
        const double higher = top - bottom > nothing ? (now.max.y - now.min.y) / (top - bottom) : 1;
        maps.push_back({wider * turn.xx, wider * turn.xy, higher * turn.yx, higher * turn.yy, {now.min.x - wider * left, now.min.y - higher * bottom}});
        for (const double x : {now.min.x - left, now.max.x - right})
            for (const double y : {now.min.y - bottom, now.max.y - top}) maps.push_back({turn.xx, turn.xy, turn.yx, turn.yy, {x, y}});
    }
    return maps;
}

std::optional<TFoundPath> FindEditedPath(const TVectorArray& before, const TVectorArray& now)           // most of its places are still there
{
    constexpr size_t enough = 500;
    TVectorArray some;
    for (size_t i = 0; i < before.size(); i += 1 + before.size() / enough) some.push_back(before[i]);
    const TPointGrid places(now);
    std::optional<TFoundPath> found;
    auto most = std::ssize(some) / 2;
    for (const auto& map : MapsBetween(VectorArrayExtents(before), VectorArrayExtents(now))) {
        auto moved = some;
        for (auto& place : moved) map.apply(place);
        const auto there = std::ranges::count_if(moved, [&](const auto& place) { return places.nearest(place, Rounding) >= 0; });
        if (there > most) most = there, found = TFoundPath{map, true};
    }
    return found;
}

// Of those that it was made from.
int CountContoursThere(const TVectorArray& path, const TPlaneMap& since, TVectorArray drawn)
{
    const auto operation = ReadFirstOperation(FindPathSource(path, 0));
    auto contours = operation.Kind == OperationNone ? TVectorArray() : ReadVectorFile(operation.QueueFile);
    for (auto* records : {&contours, &drawn}) std::erase_if(*records, [](const auto& r) { return !StartsElement(r.kind); });
    const TPointGrid starts(drawn);
    return int(std::ranges::count_if(contours, [&](auto start) { return since.apply(start), starts.nearest(start, Rounding) >= 0; }));
}

}  // namespace

void MoveWithPath(TVectorArray& records, const TPlaneMap& since)
{
    for (auto& r : records)
        if (IsPlace(r)) since.apply(r);
    UpdatePathBoxes(records);
}

std::optional<TFoundPath> FindMadePath(std::span<const TVectorRecord> made, const TVectorArray& path)
{
    const auto before = PlacesOn(made), now = PlacesOn(path);
    if (before.empty() || now.empty()) return {};
    if (before.size() != now.size()) return FindEditedPath(before, now);
    std::vector<TFoundPath> ways, stretched;
    const auto tryOrder = [&](const TVectorArray& places) {
        if (const auto map = WayBetween(places, now)) (AreAsLarge(places, now) ? ways : stretched).push_back({*map});
    };
    if (std::ranges::equal(before, now, Near)) ways.push_back({});         // also a disc that was mirrored through its start
    else {
        if (AreSamePlaces(before, now)) ways.push_back({.since = {}, .edited = true});     // it begins elsewhere or runs backwards
        tryOrder(before);
    }
    tryOrder(EachBackwards(before));          // as a mirror leaves contours
    if (ways.empty()) ways = stretched;
    if (ways.empty()) return FindEditedPath(before, now);
    if (ways.size() == 1) return ways[0];
    TVectorArray drawn;
    for (int layer = 0; layer <= HighestLayer; layer++) Append(drawn, WithoutToolPaths(WholeLayer(layer)));
    return *std::ranges::max_element(ways, {}, [&](const auto& way) { return CountContoursThere(path, way.since, drawn); });
}
