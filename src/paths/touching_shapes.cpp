#include "paths/touching_shapes.h"

#include <algorithm>
#include <functional>
#include <map>
#include <numeric>
#include <queue>
#include <set>
#include <utility>

#include "paths/contours.h"
#include "paths/orientation.h"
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

    // What hangs together, if its lines make whole shapes and these touch; else nothing.
    std::vector<int> touchingShapes(int first)
    {
        std::vector<int> found;
        bool areWhole = true, touch = false;
        std::vector<int> next{lines[first].nodes[0]};
        while (!next.empty()) {
            const int node = next.back();
            next.pop_back();
            if (!seen.insert(node).second) continue;
            const auto& here = at[node];
            const int ends = std::accumulate(here.begin(), here.end(), 0, [&](int sum, int line) { return sum + lines[line].timesLeft; });
            areWhole = areWhole && ends % 2 == 0;
            touch = touch || here.size() > 2;
            for (const int line : here) {
                if (lines[line].nodes[0] == node) found.push_back(line);
                next.push_back(otherEnd(line, node));
            }
        }
        return areWhole && touch ? found : std::vector<int>{};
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

    std::vector<TLine> lines;

private:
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

TVectorArray Joined(const std::vector<TVectorArray>& contours, const std::vector<int>& way, const TNet& net)
{
    auto shape = contours[way[0]];
    int node = net.lines[way[0]].nodes[1];
    for (size_t i = 1; i < way.size(); i++) {
        const auto& [from, to] = net.lines[way[i]].nodes;
        const auto next = from == node ? contours[way[i]] : ReversedContours(contours[way[i]]);
        shape.insert(shape.end(), next.begin() + 1, next.end());
        node = from == node ? to : from;
    }
    shape.back() = StartAsPoint(shape);
    return shape;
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
        auto lines = net.touchingShapes(first);
        const auto place = [&](int line) {
            const auto box = VectorArrayExtents(contours[line]);
            return std::pair(+box.min.x, +box.min.y);
        };
        std::ranges::sort(lines, {}, place);
        for (const int line : lines) {
            while (net.lines[line].timesLeft > 0) {
                auto way = net.wayRound(line);
                if (way.empty()) break;
                for (const int on : way) net.lines[on].timesLeft--;
                used.insert(used.end(), way.begin(), way.end());
                auto shape = Joined(contours, way, net);
                std::ranges::sort(way);
                if (known.insert(way).second) shapes.push_back(std::move(shape));
            }
        }
    }
    for (const int line : used) contours[line].clear();
    records = JoinContours(contours);
    return shapes;
}
