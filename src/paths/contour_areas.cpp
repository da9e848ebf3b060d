#include "paths/contour_areas.h"

#include <cstdint>
#include <numeric>
#include <utility>

#include "services/linked_groups.h"
#include "store/line_grid.h"

// All points and crossings move onto a fine grid, and each line is led through every square of the grid that holds one and that it
// passes ("snap rounding"). What is left are links that meet at their ends alone, so whole numbers decide all the rest.
namespace {

constexpr double NodesInMillimetre = 8192;    // floats hold such places exactly
constexpr double Farthest = 1e5;              // products of coordinates fit into 64 bits
constexpr double ShiftX = 0.01372583, ShiftY = 0.02917461;       // of the squares, so that no crossing lies on the border of one
constexpr double ThinnestArea = 0.001;        // what is narrower comes from rounding

struct TNode {
    int64_t x = 0, y = 0;
    auto operator<=>(const TNode&) const = default;
};
struct TLink { int from = 0, to = 0, weight = 0; };
struct TNet {
    std::vector<TNode> nodes;
    std::vector<TLink> links;                 // in the order of the contours
    std::vector<int> degrees;                 // how many links end at each node
};

double OnGrid(double millimetres) { return std::round(std::fmax(-Farthest, std::fmin(millimetres, Farthest)) * NodesInMillimetre); }
TNode NodeAt(double x, double y) { return {std::llround(x - ShiftX), std::llround(y - ShiftY)}; }

std::vector<TNode> EndsAndCrossings(const std::vector<TPlaneLine>& lines, const TLineGrid& grid)
{
    std::vector<TNode> nodes;
    for (const auto& line : lines) nodes.push_back(NodeAt(line.x1, line.y1));
    for (int cell = 0; cell < grid.cellCount(); cell++) {
        const auto inCell = grid.linesIn(cell);
        for (size_t i = 0; i < inCell.size(); i++)
            for (size_t k = i + 1; k < inCell.size(); k++) {
                const auto& line = lines[inCell[i]];
                const auto at = CrossingOf(line, lines[inCell[k]]);
                if (at && std::min(at->onFirst, at->onSecond) > 0 && std::max(at->onFirst, at->onSecond) < 1)
                    nodes.push_back(NodeAt(std::lerp(line.x1, line.x2, at->onFirst), std::lerp(line.y1, line.y2, at->onFirst)));
            }
    }
    std::ranges::sort(nodes);
    nodes.erase(std::unique(nodes.begin(), nodes.end()), nodes.end());
    return nodes;
}

bool PassesSquare(const TPlaneLine& line, double x, double y)
{
    if (x < std::min(line.x1, line.x2) || x > std::max(line.x1, line.x2) || y < std::min(line.y1, line.y2) || y > std::max(line.y1, line.y2)) return false;
    const double dx = line.x2 - line.x1, dy = line.y2 - line.y1;
    return std::abs(dx * (y - line.y1 + ShiftY) - dy * (x - line.x1 + ShiftX)) < (std::abs(dx) + std::abs(dy)) / 2;
}

struct TStop {
    int line = 0;
    double along = 0;
    int node = 0;
    auto operator<=>(const TStop&) const = default;
};

std::vector<TStop> StopsOf(const std::vector<TPlaneLine>& lines, const TLineGrid& grid, const std::vector<TNode>& nodes)
{
    std::vector<TStop> stops;
    std::vector<int> askedBy(lines.size(), -1);
    for (int node = 0; node < int(nodes.size()); node++) {
        const auto x = double(nodes[node].x), y = double(nodes[node].y);
        const auto lookInto = [&](int cell) {
            for (const int i : grid.linesIn(cell)) {
                const auto& line = lines[i];
                if (std::exchange(askedBy[i], node) != node && PassesSquare(line, x, y))
                    stops.push_back({i, (x - line.x1) * (line.x2 - line.x1) + (y - line.y1) * (line.y2 - line.y1), node});
            }
            return false;
        };
        grid.visitCells({x - 1, y - 1, x + 1, y + 1}, lookInto);          // no line passes a square without meeting a diagonal
        grid.visitCells({x - 1, y + 1, x + 1, y - 1}, lookInto);
    }
    std::sort(stops.begin(), stops.end());
    return stops;
}

TNet NetOf(std::span<const TPolygon> polygons, std::span<const int> weights)
{
    std::vector<TPlaneLine> lines;
    std::vector<int> lineWeights;
    for (size_t i = 0; i < polygons.size(); i++) {
        for (size_t k = 0; k < polygons[i].size(); k++) {
            const auto a = polygons[i][k], b = polygons[i][(k + 1) % polygons[i].size()];
            const TPlaneLine line{OnGrid(a.x), OnGrid(a.y), OnGrid(b.x), OnGrid(b.y)};
            if (line.x1 != line.x2 || line.y1 != line.y2) lines.push_back(line);
        }
        lineWeights.resize(lines.size(), weights.empty() ? 1 : weights[i]);
    }
    const TLineGrid grid(lines);
    TNet net{EndsAndCrossings(lines, grid)};
    net.degrees.resize(net.nodes.size());
    const auto stops = StopsOf(lines, grid, net.nodes);
    for (size_t i = 1; i < stops.size(); i++) {
        if (stops[i - 1].line != stops[i].line) continue;
        net.links.push_back({stops[i - 1].node, stops[i].node, lineWeights[stops[i].line]});
        net.degrees[stops[i - 1].node]++, net.degrees[stops[i].node]++;
    }
    return net;
}

void JoinEqualLinks(TNet& net)
{
    std::map<std::pair<int, int>, TLink*> firsts;
    for (auto& link : net.links) {
        if (std::max(net.degrees[link.from], net.degrees[link.to]) <= 2) continue;
        const auto [first, isNew] = firsts.try_emplace(std::minmax(link.from, link.to), &link);
        if (!isNew) first->second->weight += std::exchange(link.weight, 0) * (first->second->from == link.from ? 1 : -1);
    }
    std::erase_if(net.links, [](const TLink& link) { return link.weight == 0; });
}

// On the left of each link. It is counted along a ray from the link's middle, and holds on until the contour meets another.
std::vector<int> LeftWindings(const TNet& net)
{
    const auto endsOf = [&](size_t link) { return std::pair(net.nodes[net.links[link].from], net.nodes[net.links[link].to]); };
    std::vector<TPlaneLine> lines;
    for (size_t i = 0; i < net.links.size(); i++) {
        const auto [a, b] = endsOf(i);
        lines.push_back({double(a.x), double(a.y), double(b.x), double(b.y)});
    }
    const TLineGrid grid(lines);
    std::vector<size_t> askedBy(lines.size(), lines.size());
    const auto count = [&](size_t own) {
        const auto [from, to] = endsOf(own);
        const TNode twice{from.x + to.x, from.y + to.y};
        int winding = to.y < from.y || (to.y == from.y && to.x < from.x) ? net.links[own].weight : 0;
        askedBy[own] = own;
        grid.visitCells({-Farthest * NodesInMillimetre, double(twice.y) / 2, double(twice.x) / 2, double(twice.y) / 2}, [&](int cell) {
            for (const int i : grid.linesIn(cell)) {
                const auto [a, b] = endsOf(i);
                if (std::exchange(askedBy[i], own) == own || (2 * a.y <= twice.y) == (2 * b.y <= twice.y)) continue;
                const bool down = b.y < a.y, onItsLeft = (b.x - a.x) * (twice.y - 2 * a.y) > (b.y - a.y) * (twice.x - 2 * a.x);
                if (down == onItsLeft) winding += net.links[i].weight * (down ? 1 : -1);
            }
            return false;
        });
        return winding;
    };
    std::vector<int> windings;
    for (size_t i = 0; i < net.links.size(); i++) {
        const int node = net.links[i].from;
        windings.push_back(i > 0 && net.links[i - 1].to == node && net.degrees[node] == 2 ? windings.back() : count(i));
    }
    return windings;
}

// Where areas touch, each contour turns to its left and so stays with its own.
std::vector<TPolygon> ContoursOf(const std::vector<TNode>& nodes, const std::vector<TLink>& borders)
{
    std::vector<size_t> byStart(borders.size());
    std::iota(byStart.begin(), byStart.end(), 0);
    const auto startOf = [&](size_t i) { return borders[i].from; };
    std::ranges::sort(byStart, {}, startOf);
    const auto follower = [&](const TLink& link) {
        const auto &a = nodes[link.from], &b = nodes[link.to];
        return std::ranges::max(std::ranges::equal_range(byStart, link.to, {}, startOf), {}, [&](size_t next) {
            const auto& c = nodes[borders[next].to];
            return std::atan2(double((b.x - a.x) * (c.y - b.y) - (b.y - a.y) * (c.x - b.x)), double((b.x - a.x) * (c.x - b.x) + (b.y - a.y) * (c.y - b.y)));
        });
    };
    std::vector<TPolygon> contours;
    std::vector<bool> taken(borders.size());
    for (size_t first = 0; first < borders.size(); first++) {
        TPolygon contour;
        for (size_t i = first; !taken[i]; i = follower(borders[i])) {
            taken[i] = true;
            const auto& node = nodes[borders[i].from];
            contour.push_back({double(node.x) / NodesInMillimetre, double(node.y) / NodesInMillimetre});
        }
        if (2 * std::abs(SignedArea(contour)) > ThinnestArea * Perimeter(contour)) contours.push_back(std::move(contour));
    }
    return contours;
}

}  // namespace

double SignedArea(const TPolygon& polygon)
{
    double twice = 0;
    for (size_t i = 0; i < polygon.size(); i++) {
        const auto &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        twice += a.x * b.y - b.x * a.y;
    }
    return twice / 2;
}

double SignedArea(std::span<const TPolygon> polygons)
{
    return std::accumulate(polygons.begin(), polygons.end(), 0.0, [](double sum, const TPolygon& polygon) { return sum + SignedArea(polygon); });
}

double Perimeter(const TPolygon& polygon)
{
    double length = 0;
    for (size_t i = 0; i < polygon.size(); i++) {
        const auto &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        length += Length(b.x - a.x, b.y - a.y);
    }
    return length;
}

std::vector<int> MeetingGroups(std::span<const TPolygon> polygons)
{
    std::vector<int> numbers(polygons.size()), groups(polygons.size(), Alone);
    std::iota(numbers.begin(), numbers.end(), 0);
    const auto net = NetOf(polygons, numbers);            // a link's weight tells whose it is
    TLinkedGroups linked(polygons.size());
    std::vector<int> firstAt(net.nodes.size(), Alone);
    for (const auto& link : net.links)
        for (const int node : {link.from, link.to}) {
            if (net.degrees[node] <= 2) continue;
            auto& first = firstAt[node];
            if (first == Alone) first = link.weight;
            linked.join(first, link.weight);
            groups[link.weight] = link.weight;
        }
    for (int& group : groups)
        if (group != Alone) group = int(linked.of(group));
    return groups;
}

bool PolygonsMeet(std::span<const TPolygon> polygons)
{
    return std::ranges::any_of(MeetingGroups(polygons), [](int group) { return group != Alone; });
}

TFilledArea FilledArea(std::span<const TPolygon> polygons, TFillRule rule, std::span<const int> weights, int windingAround)
{
    auto net = NetOf(polygons, weights);
    JoinEqualLinks(net);
    const auto windings = LeftWindings(net);
    const auto isFilled = [rule](int winding) { return rule == FillAboveZero ? winding > 0 : winding != 0; };
    TFilledArea area;
    std::vector<TLink> borders;
    for (size_t i = 0; i < net.links.size(); i++) {
        const auto& link = net.links[i];
        const int left = windings[i] + windingAround, right = left - link.weight;
        area.lowest = std::min({area.lowest, left, right}), area.highest = std::max({area.highest, left, right});
        if (isFilled(left) != isFilled(right)) borders.push_back(isFilled(left) ? link : TLink{link.to, link.from});
    }
    area.contours = ContoursOf(net.nodes, borders);
    return area;
}

std::vector<TPolygon> CommonArea(std::span<const TPolygon> some, std::span<const TPolygon> others)
{
    auto both = FilledArea(some, FillNotZero).contours;
    std::ranges::move(FilledArea(others, FillNotZero).contours, std::back_inserter(both));
    return FilledArea(both, FillAboveZero, {}, -1).contours;
}

// --- places ---

TContourMap::TContourMap(std::span<const TPolygon> polygons)
{
    std::vector<int> firstEdges{0};
    for (size_t i = 0; i < polygons.size(); i++) {
        if (polygons[i].empty()) continue;
        for (const auto& point : polygons[i]) edges.push_back({.start = point, .next = int(edges.size()) + 1});
        edges.back().next = firstEdges.back();
        firstEdges.push_back(int(edges.size()));
        owners.resize(edges.size(), int(i));
    }
    if (!edges.empty()) tree = BuildEdgeTree(edges, firstEdges);
}

template <class TVisit>
void TContourMap::visit(const TBox& box, TVisit each) const
{
    if (edges.empty()) return;
    const auto overlaps = [&](const TBox& b) { return b.minX <= box.maxX && b.maxX >= box.minX && b.minY <= box.maxY && b.maxY >= box.minY; };
    VisitEdges(tree, {box.maxX, box.maxY}, overlaps, [&](int i) {
        const auto& edge = edges[i];
        each(edge.start, edges[edge.next].start, owners[i]);
    });
}

std::map<int, int> TContourMap::windings(TPlanePoint p) const
{
    std::map<int, int> found;
    visit({-1e30, p.y, p.x, p.y}, [&](TPlanePoint a, TPlanePoint b, int owner) {
        if ((a.y <= p.y) != (b.y <= p.y) && std::lerp(a.x, b.x, (p.y - a.y) / (b.y - a.y)) < p.x) found[owner] += b.y < a.y ? 1 : -1;
    });
    std::erase_if(found, [](const auto& entry) { return entry.second == 0; });
    return found;
}

int TContourMap::winding(TPlanePoint p) const
{
    int sum = 0;
    for (const auto& [polygon, count] : windings(p)) sum += count;
    return sum;
}

std::optional<int> TContourMap::leftOf(TPlanePoint p) const
{
    std::optional<int> nearest;
    double x = -1e30;
    if (edges.empty()) return nearest;
    VisitEdges(tree, p, [&](const TBox& box) { return box.minX < p.x && box.maxX > x && box.minY <= p.y && box.maxY >= p.y; }, [&](int i) {
        const auto a = edges[i].start, b = edges[edges[i].next].start;
        if ((a.y <= p.y) == (b.y <= p.y)) return;
        const double at = std::lerp(a.x, b.x, (p.y - a.y) / (b.y - a.y));
        if (at > x && at < p.x) x = at, nearest = owners[i];
    });
    return nearest;
}

std::vector<int> TContourMap::near(TPlanePoint p, double distance) const
{
    std::vector<int> found;
    visit({p.x - distance, p.y - distance, p.x + distance, p.y + distance}, [&](TPlanePoint a, TPlanePoint b, int owner) {
        if (DistanceToLine(p, a, b) <= distance && std::ranges::count(found, owner) == 0) found.push_back(owner);
    });
    return found;
}

std::vector<double> TContourMap::cuts(TPlanePoint from, TPlanePoint to) const
{
    constexpr double beyondEnds = 1e-9;       // so that no line slips through between two edges
    std::vector<double> shares{0, 1};
    visit({std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x), std::max(from.y, to.y)}, [&](TPlanePoint a, TPlanePoint b, int) {
        const auto at = CrossingOf({from.x, from.y, to.x, to.y}, {a.x, a.y, b.x, b.y});
        if (at && at->onFirst > 0 && at->onFirst < 1 && at->onSecond >= -beyondEnds && at->onSecond <= 1 + beyondEnds) shares.push_back(at->onFirst);
    });
    std::ranges::sort(shares);
    return shares;
}
