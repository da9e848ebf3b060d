#include "paths/orientation.h"

#include <algorithm>

#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "services/vector_arrays.h"
#include "store/contour_reversal.h"
#include "store/layer_files.h"

namespace {

constexpr int ColorCounterClockwise = 10, ColorClockwise = 9;
constexpr double Touching = 0.0005;           // contours nearer than that lie on each other

// --- which lies in which ---

struct TContourSet {
    std::vector<TContourEdge> edges;          // only their starts and neighbours count here
    std::vector<int> firstEdges{0};
    std::vector<double> areas;                // of the contours; above 0: counter-clockwise
};

TContourSet EdgesOf(const std::vector<TVectorArray>& contours)
{
    TContourSet set;
    for (const auto& contour : contours) {
        const int first = set.firstEdges.back();
        for (const auto& record : contour) set.edges.push_back({.start = {record.x, record.y}, .next = int(set.edges.size()) + 1});
        set.edges.back().next = first;
        set.firstEdges.push_back(int(set.edges.size()));
        TPolygon points;
        for (const auto& record : contour) points.push_back({record.x, record.y});
        set.areas.push_back(SignedArea(points));
    }
    return set;
}

struct TCrossing { double x = 1e30; bool downward = true; };          // farther out than any drawing

// Where the edge meets the height y, which belongs to what lies below it.
bool Meets(const TContourSet& set, int edge, double y, TCrossing& crossing)
{
    const TPlanePoint a = set.edges[edge].start, b = set.edges[set.edges[edge].next].start;
    if ((a.y <= y) == (b.y <= y)) return false;
    crossing = {a.x + (y - a.y) / (b.y - a.y) * (b.x - a.x), a.y > b.y};
    return true;
}

// Halfway up, and clear of the contour's own points: at a tip two edges would be leftmost.
double MiddleHeight(const TVectorArray& contour)
{
    const auto [low, high] = std::ranges::minmax(contour, {}, [](const auto& r) { return float(r.y); });
    double y = (double(low.y) + high.y) / 2;
    while (std::ranges::any_of(contour, [&](const auto& r) { return r.y == y; }) && y < high.y) y += 0.00002;
    return y;
}

struct TDirection { bool counterClockwise = true, shouldBe = true; };

TDirection DirectionOf(const TContourSet& set, const TEdgeTree& tree, size_t contour, double y, bool strict)
{
    TCrossing leftmost, crossing;
    for (int edge = set.firstEdges[contour]; edge < set.firstEdges[contour + 1]; edge++)
        if (Meets(set, edge, y, crossing) && crossing.x < leftmost.x) leftmost = crossing;
    // A boundary in the same place is passed first when its contour ends there, or is the larger one that begins there.
    const auto liesLeft = [&](int edge) {
        if (std::abs(crossing.x - leftmost.x) > Touching) return crossing.x < leftmost.x;
        const auto other = size_t(std::ranges::upper_bound(set.firstEdges, edge) - set.firstEdges.begin() - 1);
        const bool begins = crossing.downward == (set.areas[other] > 0);
        return !strict && other != contour && (!begins || std::abs(set.areas[other]) > std::abs(set.areas[contour]) + Touching);
    };
    int around = 0;
    VisitEdges(tree, {leftmost.x, y}, [&](const TBox& box) { return box.minX < leftmost.x + Touching && box.minY <= y && box.maxY >= y; },
               [&](int edge) { around += Meets(set, edge, y, crossing) && liesLeft(edge); });
    return {leftmost.downward, around % 2 == 0};
}

}  // namespace

TVectorArray OrientedContours(const TVectorArray& records, const TOrientation& how)
{
    auto contours = SplitContours(records);
    std::erase_if(contours, [](const auto& contour) { return contour.size() <= 3; });
    if (contours.empty()) return {};
    const auto set = EdgesOf(contours);
    const auto tree = BuildEdgeTree(set.edges, set.firstEdges);

    for (size_t i = 0; i < contours.size(); i++) {
        const auto direction = DirectionOf(set, tree, i, MiddleHeight(contours[i]), how.strict);
        if (direction.counterClockwise != direction.shouldBe) contours[i] = ReversedShape(contours[i]);
        if (how.marks) contours[i][0].z = direction.shouldBe ? MarkCounterClockwise : MarkClockwise;
        if (how.show) DrawVectors(contours[i], direction.shouldBe ? ColorCounterClockwise : ColorClockwise);
    }
    return JoinContours(contours);
}

TVectorArray ReversedContours(const TVectorArray& records)
{
    auto contours = SplitContours(records);
    for (auto& contour : contours) contour = ReversedShape(contour);
    return JoinContours(contours);
}

bool ReverseContours(std::string_view file, int pen)
{
    const auto records = ReadVectorFile(file);
    if (ErrorCode > 0) return false;
    const auto reversed = ReversedContours(records);
    if (pen >= 0) DrawVectors(reversed, pen);
    return WriteVectorFile(file, reversed);
}
