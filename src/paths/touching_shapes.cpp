#include "paths/touching_shapes.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <numeric>
#include <queue>
#include <set>
#include <utility>

#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"

namespace {

constexpr float Gap = 0.01f;                  // between ends that meet
constexpr double LengthOfCorner = 0.01;       // of two ways that are as long, the one with fewer lines is the shape's

struct TLine { int nodes[2]; double length; int timesLeft; };

class TNet {
public:
    TNet(const std::vector<TVectorArray>& contours, const std::vector<int>& timesDrawn)
    {
        const auto nodes = NodesOf(contours);
        for (size_t i = 0; i < contours.size(); i++) {
            TLine line{{nodes[2 * i], nodes[2 * i + 1]}, LengthOfCorner, timesDrawn[i]};
            for (size_t k = 1; k < contours[i].size(); k++) line.length += PointDistance(contours[i][k - 1], contours[i][k]);
            lines.push_back(line);
            if (line.nodes[0] == line.nodes[1]) continue;        // goes round alone
            for (const int node : line.nodes) at[node].push_back(int(i));
        }
    }

    // What hangs together, if more than two lines meet somewhere; else nothing.
    struct TTouching { std::vector<int> lines; bool areWhole = true; };        // shapes
    TTouching touchingLines(int first)
    {
        TTouching found;
        bool touch = false;
        std::vector<int> next{lines[first].nodes[0]};
        while (!next.empty()) {
            const int node = next.back();
            next.pop_back();
            if (!seen.insert(node).second) continue;
            const auto& here = at[node];
            const int ends = std::accumulate(here.begin(), here.end(), 0, [&](int sum, int line) { return sum + lines[line].timesLeft; });
            found.areWhole = found.areWhole && ends % 2 == 0;
            touch = touch || here.size() > 2;
            for (const int line : here) {
                if (lines[line].nodes[0] == node) found.lines.push_back(line);
                next.push_back(otherEnd(line, node));
            }
        }
        return touch ? found : TTouching{};
    }

    // The shortest way round through this line, which comes first. Empty: there is none.
    std::vector<int> wayRound(int line)
    {
        const auto [goal, start] = lines[line].nodes;
        struct TReached { double length; int by; };
        std::map<int, TReached> reached{{start, {0, line}}};
        std::priority_queue<std::pair<double, int>, std::vector<std::pair<double, int>>, std::greater<>> next;
        for (next.push({0, start}); !next.empty() && next.top().second != goal;) {
            const auto [length, node] = next.top();
            next.pop();
            if (length > reached[node].length) continue;
            for (const int on : at[node]) {
                if (on == line || lines[on].timesLeft == 0) continue;
                const double there = length + lines[on].length;
                const auto [place, isNew] = reached.try_emplace(otherEnd(on, node), TReached{there, on});
                if (!isNew && place->second.length <= there) continue;
                place->second = {there, on};
                next.push({there, place->first});
            }
        }
        if (next.empty()) return {};
        std::vector<int> way;
        for (int node = goal; node != start; node = otherEnd(way.back(), node)) way.push_back(reached[node].by);
        way.push_back(line);
        std::ranges::reverse(way);
        return way;
    }

    // Along the lines outermost on the right. Empty: it doesn't come back here, or only by a place where it has been.
    std::vector<int> wayOutside(int line, int start, const std::set<int>& held, const std::vector<TVectorArray>& contours) const
    {
        std::vector<int> way{line};
        std::set<int> passed;
        int node = otherEnd(line, start);
        for (; node != start && passed.insert(node).second; node = otherEnd(way.back(), node)) way.push_back(nextToTheRight(way.back(), node, held, contours));
        return node == start ? way : std::vector<int>{};
    }

    std::set<int> withoutLooseEnds(const std::vector<int>& some) const
    {
        std::set<int> held(some.begin(), some.end());
        const auto isHeld = [&](int line) { return held.contains(line); };
        for (auto next = some; !next.empty();) {
            const int line = next.back();
            next.pop_back();
            for (const int node : lines[line].nodes) {
                if (!isHeld(line) || std::ranges::count_if(at.at(node), isHeld) > 1) continue;
                held.erase(line);
                std::ranges::copy_if(at.at(otherEnd(line, node)), std::back_inserter(next), isHeld);
            }
        }
        return held;
    }

    std::vector<TLine> lines;

private:
    int nextToTheRight(int line, int node, const std::set<int>& held, const std::vector<TVectorArray>& contours) const
    {
        const auto angleOf = [&](int leaving) {
            const auto& places = contours[leaving];
            const bool isForward = lines[leaving].nodes[0] == node;
            const auto &from = isForward ? places.front() : places.back(), &to = isForward ? places[1] : places[places.size() - 2];
            return std::atan2(to.y - from.y, to.x - from.x);
        };
        const auto turnTo = [&](int other) {
            const double turn = angleOf(other) - angleOf(line);
            return turn > 0 ? turn : turn + 2 * Pi;
        };
        auto others = at.at(node);
        std::erase_if(others, [&](int other) { return other == line || !held.contains(other); });
        return *std::ranges::min_element(others, {}, turnTo);
    }
    static std::vector<int> NodesOf(const std::vector<TVectorArray>& contours)
    {
        TVectorArray ends;
        for (const auto& contour : contours) ends.insert(ends.end(), {contour.front(), contour.back()});
        TPointGrid free(ends);
        std::vector<int> nodes(ends.size(), -1);
        for (int i = 0; i < int(ends.size()); i++) {
            if (nodes[i] >= 0) continue;
            for (int end = i; end >= 0; end = free.nearest(ends[i], Gap)) {
                free.remove(end);
                nodes[end] = i;
            }
        }
        return nodes;
    }
    int otherEnd(int line, int node) const { return lines[line].nodes[lines[line].nodes[0] == node ? 1 : 0]; }

    std::map<int, std::vector<int>> at;       // the lines that end at each node
    std::set<int> seen;
};

TVectorArray Joined(const std::vector<TVectorArray>& contours, const std::vector<int>& way, int node, const TNet& net)           // from there
{
    TVectorArray shape;
    for (const int line : way) {
        const auto& [from, to] = net.lines[line].nodes;
        const auto next = from == node ? contours[line] : ReversedContours(contours[line]);
        shape.insert(shape.end(), next.begin() + !shape.empty(), next.end());
        node = from == node ? to : from;
    }
    shape.back() = StartAsPoint(shape);
    return shape;
}

struct TOutline { std::vector<int> way; TVectorArray shape; };
TOutline OutlineOf(const std::vector<int>& lines, const TNet& net, const std::vector<TVectorArray>& contours)            // the leftmost comes first
{
    const auto held = net.withoutLooseEnds(lines);
    const auto first = std::ranges::find_if(lines, [&](int line) { return held.contains(line); });
    if (first == lines.end()) return {};
    for (const int start : net.lines[*first].nodes) {
        const auto way = net.wayOutside(*first, start, held, contours);
        if (way.empty()) continue;
        const auto shape = Joined(contours, way, start, net);
        if (SignedArea(PolygonsOf(shape)) > 0) return {way, shape};              // else it goes round a field
    }
    return {};
}

}  // namespace

std::vector<TVectorArray> TakeTouchingShapes(TVectorArray& records, const std::vector<int>& timesDrawn)
{
    auto contours = SplitContours(records);
    TNet net(contours, timesDrawn);
    std::vector<TVectorArray> shapes;
    std::set<std::vector<int>> known;         // all may be drawn twice
    std::vector<int> used;
    for (int first = 0; first < int(contours.size()); first++) {
        // What lies outermost has its shape on one side alone: on a chess board the light fields have lines all round, too.
        auto [lines, areWhole] = net.touchingLines(first);
        const auto place = [&](int line) {
            const auto box = VectorArrayExtents(contours[line]);
            return std::pair(+box.min.x, +box.min.y);
        };
        std::ranges::sort(lines, {}, place);
        if (!areWhole) {
            auto [way, outline] = OutlineOf(lines, net, contours);
            if (!way.empty()) shapes.push_back(std::move(outline));
            used.insert(used.end(), way.begin(), way.end());
            continue;
        }
        for (const int line : lines) {
            while (net.lines[line].timesLeft > 0) {
                auto way = net.wayRound(line);
                if (way.empty()) break;
                for (const int on : way) net.lines[on].timesLeft--;
                used.insert(used.end(), way.begin(), way.end());
                auto shape = Joined(contours, way, net.lines[line].nodes[0], net);
                std::ranges::sort(way);
                if (known.insert(way).second) shapes.push_back(std::move(shape));
            }
        }
    }
    for (const int line : used) contours[line].clear();
    records = JoinContours(contours);
    return shapes;
}
