#include "store/passes.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <unordered_map>

#include "services/whole_files.h"
#include "store/elements.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"

namespace {

constexpr float Flat = 1e6f;                  // deeper than any depth of its own: flat points lie at that of the tool

float DepthOf(const TVectorRecord& r) { return r.kind == KindLine ? +r.z : r.kind == KindPoint ? Flat : 0; }

struct TCuts {                                // all lines that go somewhere, with the depths at their ends
    std::vector<TPlaneLine> lines;
    std::vector<std::pair<float, float>> depths;
};

TCuts CutsOfElement(std::span<const TVectorRecord> element)
{
    TCuts cuts;
    const TVectorRecord* from = nullptr;
    for (const auto& r : element) {
        if (!IsPlace(r)) continue;
        const bool cutsThere = from && !BeginsContour(r) && (from->x != r.x || from->y != r.y);
        if (cutsThere) {
            cuts.lines.push_back({from->x, from->y, r.x, r.y});
            cuts.depths.emplace_back(r.kind == KindPoint ? Flat : DepthOf(*from), DepthOf(r));
        }
        from = &r;
    }
    return cuts;
}

// The place of a point along a line that runs the same way or back, from 0 to 1; below 0: it doesn't lie there.
double ShareOn(const TPlaneLine& line, const TPlaneLine& other, double x, double y)
{
    constexpr double beside = 0.02, sameDirection = 0.1;     // millimetres; the sine of the angle between them
    const double dx = line.x2 - line.x1, dy = line.y2 - line.y1, ox = other.x2 - other.x1, oy = other.y2 - other.y1;
    const double length = std::hypot(dx, dy);
    if (std::abs(dx * oy - dy * ox) > sameDirection * length * std::hypot(ox, oy)) return -1;
    const double px = x - line.x1, py = y - line.y1, share = (px * dx + py * dy) / (length * length);
    return share <= 1 && std::abs(px * dy - py * dx) <= beside * length ? share : -1;
}

using TWayPoint = std::pair<float, float>;

// Where a tab begins and ends on a straight line, the other passes have no point.
bool LiesBetween(const TWayPoint& a, const TWayPoint& p, const TWayPoint& b)
{
    constexpr double beside = 0.0001;
    const double dx = double(b.first) - a.first, dy = double(b.second) - a.second, px = double(p.first) - a.first, py = double(p.second) - a.second;
    const double along = px * dx + py * dy, square = dx * dx + dy * dy;
    return along > 0 && along < square && std::abs(px * dy - py * dx) <= beside * std::sqrt(square);
}

std::vector<std::span<const TVectorRecord>> SpansOf(std::span<const TVectorRecord> records)
{
    std::vector<std::span<const TVectorRecord>> elements;
    for (const auto& [first, last] : ElementsOf(records)) elements.push_back(records.subspan(first, last - first));
    return elements;
}

float DeepestOf(std::span<const TVectorRecord> element)
{
    float deepest = 0;
    for (const auto& r : element) deepest = std::max(deepest, DepthOf(r));
    return deepest;
}

}  // namespace

bool HasTabs(std::span<const TVectorRecord> element)
{
    const auto isFlat = [](const TVectorRecord& r) { return r.kind == KindPoint && !StartsGroupShape(r); };
    return std::ranges::any_of(element, isFlat) && std::ranges::any_of(element, [](const auto& r) { return r.kind == KindLine; });
}

bool SlopesOneWay(std::span<const TVectorRecord> element)
{
    const auto slopes = [](const TVectorRecord& from, const TVectorRecord& r) {
        return r.kind == KindLine && from.kind == KindPoint && !StartsGroupShape(from) && (from.x != r.x || from.y != r.y);
    };
    return std::ranges::adjacent_find(element, slopes) != element.end();
}

bool ComesBackDeeper(std::span<const TVectorRecord> element)
{
    constexpr float deeper = 0.01f;
    if (std::ranges::none_of(element, [](const auto& r) { return r.kind == KindLine; })) return false;
    const auto [lines, depths] = CutsOfElement(element);
    const TLineGrid grid(lines);
    for (size_t i = 0; i < lines.size(); i++) {
        const double x = (lines[i].x1 + lines[i].x2) / 2, y = (lines[i].y1 + lines[i].y2) / 2;
        const float depth = std::midpoint(depths[i].first, depths[i].second);
        for (const int later : grid.linesIn(grid.cellAt(x, y))) {
            if (size_t(later) <= i) continue;
            const double share = ShareOn(lines[later], lines[i], x, y);
            const auto [from, to] = depths[later];
            if (share >= 0 && std::lerp(from, to, float(share)) > depth + deeper) return true;
        }
    }
    return false;
}

std::string WayOf(std::span<const TVectorRecord> element)
{
    std::vector<TWayPoint> places, way;
    for (const auto& r : element)
        if (const TWayPoint place{+r.x, +r.y}; IsPlace(r) && (places.empty() || places.back() != place)) places.push_back(place);
    size_t first = 0;                         // behind a ramp there and back
    for (size_t i = 1; i + 1 < places.size(); i++)
        if (places[i] == places[0]) first = i;
    for (size_t i = first; i < places.size(); i++)
        if (i == first || i + 1 == places.size() || !LiesBetween(way.back(), places[i], places[i + 1])) way.push_back(places[i]);
    return std::string(BytesOf(way));
}

std::vector<int> PassNumbers(std::span<const std::span<const TVectorRecord>> elements)
{
    std::unordered_map<std::string, std::vector<float>> depths;
    std::vector<int> numbers;
    for (const auto element : elements) {
        auto& before = depths[WayOf(element)];
        const float depth = DeepestOf(element);
        numbers.push_back(int(std::ranges::count_if(before, [=](float other) { return other < depth; })));
        before.push_back(depth);
    }
    return numbers;
}

bool HasOtherPasses(std::span<const TVectorRecord> element, std::span<const TVectorRecord> others)
{
    const auto way = WayOf(element);
    return std::ranges::any_of(SpansOf(others), [&](const auto& other) { return DeepestOf(other) != DeepestOf(element) && WayOf(other) == way; });
}

std::vector<bool> CutInPasses(std::span<const TVectorRecord> records)
{
    const auto elements = SpansOf(records);
    std::unordered_map<std::string, std::pair<float, float>> depths;           // the least and the most over each way
    std::vector<std::string> ways;
    for (const auto element : elements) {
        ways.push_back(WayOf(element));
        const float depth = DeepestOf(element);
        auto& both = depths.try_emplace(ways.back(), depth, depth).first->second;
        both = {std::min(both.first, depth), std::max(both.second, depth)};
    }
    std::vector<bool> inPasses;
    for (size_t i = 0; i < elements.size(); i++) inPasses.push_back(depths[ways[i]].first < depths[ways[i]].second || ComesBackDeeper(elements[i]));
    return inPasses;
}
