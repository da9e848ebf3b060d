#include "paths/touching_shapes.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <queue>
#include <set>
#include <tuple>

#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"

namespace {

constexpr float Gap = 0.01f;                  // between ends that meet in a node
constexpr double LengthOfCorner = 0.01;       // of two ways that are as long, the one with fewer lines is the shape's

struct TLine { int nodes[2]; double length; int timesLeft; };
struct TStep {                                // along a line, from this of its nodes
    int line, from;
    auto operator<=>(const TStep&) const = default;
};
using TWay = std::vector<TStep>;

class TNet {
public:
    TNet(const std::vector<TVectorArray>& drawn, const std::vector<int>& timesDrawn, bool (*mayGoOn)(size_t step)) : contours(drawn), looks(mayGoOn)
    {
        const auto nodes = NodesOf(contours);
        for (size_t i = 0; i < contours.size(); i++) {
            TLine line{{nodes[2 * i], nodes[2 * i + 1]}, LengthOfCorner, timesDrawn[i]};
            for (size_t k = 1; k < contours[i].size(); k++) line.length += PointDistance(contours[i][k - 1], contours[i][k]);
            lines.push_back(line);
            if (line.nodes[0] == line.nodes[1]) continue;        // goes round alone
            for (const int node : line.nodes) at[node].push_back(int(i));
        }
        for (auto& [node, around] : at) sortAround(node, around);
    }

    // The shapes of all that hangs together with this line. There are none unless more than two lines end somewhere.
    std::vector<TWay> shapesAround(int first)
    {
        std::vector<int> found, next{lines[first].nodes[0]};
        bool touch = false, areWhole = true;
        while (!next.empty()) {
            const int node = next.back();
            next.pop_back();
            if (!seen.insert(node).second) continue;
            const auto& here = at[node];
            touch = touch || here.size() > 2;
            areWhole = areWhole && std::accumulate(here.begin(), here.end(), 0, [&](int sum, int line) { return sum + lines[line].timesLeft; }) % 2 == 0;
            for (const int line : here) {
                if (lines[line].nodes[0] == node) found.push_back(line);
                next.push_back(otherEnd({line, node}));
            }
        }
        if (!touch) return {};
        // What lies outermost has its shape on one side alone: on a chess board the light fields have lines all round, too.
        std::ranges::sort(found, {}, [&](int line) {
            const auto box = VectorArrayExtents(contours[line]);
            return std::pair(+box.min.x, +box.min.y);
        });
        return areWhole ? shapesOf(found) : outlineOf(found);
    }

    TVectorArray joined(const TWay& way) const
    {
        TVectorArray shape;
        for (const auto& [line, from] : way) {
            const auto next = lines[line].nodes[0] == from ? contours[line] : ReversedContours(contours[line]);
            shape.insert(shape.end(), next.begin() + !shape.empty(), next.end());
        }
        shape.back() = StartAsPoint(shape);
        return shape;
    }

private:
    std::vector<TWay> shapesOf(const std::vector<int>& some)
    {
        std::vector<TWay> shapes;
        std::set<std::vector<int>> known;     // all may be drawn twice
        for (const int line : some)
            while (lines[line].timesLeft > 0) {
                auto way = shortestRound(line);
                if (way.empty()) break;
                std::vector<int> ofIt;
                for (const auto& step : way) lines[step.line].timesLeft--, ofIt.push_back(step.line);
                std::ranges::sort(ofIt);
                if (known.insert(ofIt).second) shapes.push_back(std::move(way));
            }
        return shapes;
    }

    TWay shortestRound(int line)              // through this line. Empty: there is none
    {
        const auto [goal, start] = lines[line].nodes;
        struct TReached { double length; int by; };
        std::map<int, TReached> reached{{start, {0, line}}};
        std::priority_queue<std::pair<double, int>, std::vector<std::pair<double, int>>, std::greater<>> next;
        for (next.push({0, start}); !next.empty() && next.top().second != goal;) {
            if (!goesOn()) return {};
            const auto [length, node] = next.top();
            next.pop();
            if (length > reached[node].length) continue;
            for (const int on : at.at(node)) {
                if (on == line || lines[on].timesLeft == 0) continue;
                const double there = length + lines[on].length;
                const auto [place, isNew] = reached.try_emplace(otherEnd({on, node}), TReached{there, on});
                if (!isNew && place->second.length <= there) continue;
                place->second = {there, on};
                next.push({there, place->first});
            }
        }
        if (next.empty()) return {};
        TWay way;
        for (int node = goal; node != start; node = way.back().from) way.push_back({reached[node].by, otherEnd({reached[node].by, node})});
        way.push_back({line, goal});
        std::ranges::reverse(way);
        return way;
    }

    std::vector<TWay> outlineOf(const std::vector<int>& some)        // mostly it runs along the first; one that lies on another may lead into a field
    {
        for (const int line : some)
            for (const int node : lines[line].nodes) {
                if (walked.contains({line, node})) continue;
                const auto shapes = allAlongRight({line, node});
                double area = 0;
                for (const auto& way : shapes) area += SignedArea(PolygonsOf(joined(way)));
                if (area > 0) return shapes;  // else it was round a field
            }
        return {};
    }

    // Always by the next line to the right, until all begins again. What leads away and back the same way is left out.
    std::vector<TWay> allAlongRight(const TStep& first)
    {
        std::vector<TWay> shapes;
        TWay way;
        auto step = first;
        do {
            if (!goesOn()) return {};
            walked.insert(step);
            way.push_back(step);
            const int node = otherEnd(step);
            if (const auto round = std::ranges::find(way, node, &TStep::from); round != way.end()) {
                if (round->line != way.back().line) shapes.emplace_back(round, way.end());
                way.erase(round, way.end());
            }
            step = nextToTheRight(step.line, node);
        } while (step != first);
        return shapes;
    }

    TStep nextToTheRight(int line, int node) const         // there and back, where nothing else goes on
    {
        const auto& around = at.at(node);
        const auto next = std::ranges::find(around, line) + 1;
        return {next == around.end() ? around.front() : *next, node};
    }

    // Counterclockwise. Of lines that lie on each other the longer one counts as bent away from the other, to the same side at both of its ends.
    void sortAround(int node, std::vector<int>& around) const
    {
        std::ranges::sort(around, {}, [&](int line) {
            const auto& places = contours[line];
            const bool forward = lines[line].nodes[0] == node;
            const auto &from = forward ? places.front() : places.back(), &to = forward ? places[1] : places[places.size() - 2];
            const double angle = std::atan2(double(to.y) - from.y, double(to.x) - from.x);
            const int side = angle > -Pi / 2 && angle <= Pi / 2 ? 1 : -1;
            return std::tuple(angle, side * lines[line].length, side * line);
        });
    }

    static std::vector<int> NodesOf(const std::vector<TVectorArray>& contours)            // of each start and end
    {
        TVectorArray ends;
        for (const auto& contour : contours) ends.insert(ends.end(), {contour.front(), contour.back()});
        TPointGrid free(ends);
        std::vector<int> nodes(ends.size(), -1);
        for (int i = 0; i < int(ends.size()); i++)
            for (int end = nodes[i] < 0 ? i : -1; end >= 0; end = free.nearest(ends[i], Gap)) {
                free.remove(end);
                nodes[end] = i;
            }
        return nodes;
    }
    bool goesOn() { return !(stopped = stopped || (looks && !looks(steps++))); }
    int otherEnd(const TStep& step) const { return lines[step.line].nodes[lines[step.line].nodes[0] == step.from]; }

    const std::vector<TVectorArray>& contours;
    std::vector<TLine> lines;
    std::map<int, std::vector<int>> at;       // the lines that end at each node
    std::set<int> seen;
    std::set<TStep> walked;                   // each belongs to one round
    bool (*looks)(size_t step);
    size_t steps = 0;
    bool stopped = false;
};

}  // namespace

std::vector<TVectorArray> TakeTouchingShapes(TVectorArray& records, const std::vector<int>& timesDrawn, bool (*goesOn)(size_t step))
{
    auto contours = SplitContours(records);
    TNet net(contours, timesDrawn, goesOn);
    std::vector<TVectorArray> shapes;
    std::set<int> used;
    for (int first = 0; first < int(contours.size()); first++)
        for (const auto& way : net.shapesAround(first)) {
            shapes.push_back(net.joined(way));
            for (const auto& step : way) used.insert(step.line);
        }
    for (const int line : used) contours[line].clear();
    records = JoinContours(contours);
    return shapes;
}
