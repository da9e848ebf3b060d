#include "paths/offset_curves.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "paths/edge_tree.h"

namespace {

constexpr double RoundnessError = 0.0004;     // by which facets may leave a true arc
constexpr double CurveTurn = 0.087;           // 5 degrees: less belongs to a curve, not to a corner that someone drew
constexpr double LineError = 0.0001;          // that the last thinning may add
constexpr double SameEnds = 1e-6;
constexpr double NearEnds = 0.0005;           // contours that touch leave their offsets' ends this far apart
constexpr double LeastRoom = 0.0005;          // no path leads into a gap that is wider than the cutter by less

struct TFreeRange { double from = 0, to = 0, room = 0; };

// A slot that is exactly as wide as the cutter must look the same from both sides; a hair more than the distance decides it.
void FindFreeRanges(const TOffsetCells& cells, int cell, double distance, std::vector<TFreeRange>& ranges)
{
    ranges.clear();
    const bool corner = IsCornerCell(cell);
    double from = RangeOfCell(cells.edges[cell / 2], corner).from;
    bool open = false;
    for (const auto& bound : BoundsOf(cells, cell)) {
        const TQuadratic room = RoomAbove(bound.value, corner, distance + 7e-8);
        const auto roots = RootsBetween(room, from, bound.end);
        for (int i = 0; i <= roots.count; i++) {
            const double to = i < roots.count ? roots.at[i] : bound.end;
            const bool free = room((from + to) / 2) > 0;
            if (free) {
                if (!open) ranges.push_back({from, to});
                auto& range = ranges.back();
                range.to = to;
                range.room = std::max({range.room, HeightAt(bound, corner, from) - distance, HeightAt(bound, corner, to) - distance});
            }
            open = free;
            from = to;
        }
    }
}

// --- outer corners ---

struct TTip { double angle = 0, radius = 0; };       // from the middle direction, clockwise

// The facets lie outside the arc, so that nothing comes nearer to the corner than the distance.
std::vector<TTip> TipsOfCorner(double turn, int facets, double distance)
{
    if (facets == 0) return {{0, distance / std::cos(turn / 2)}};
    const double facet = turn / facets;
    std::vector<TTip> tips{{-turn / 2 + facet / 4, distance / std::cos(facet / 4)}};
    for (int i = 1; i < facets; i++) tips.push_back({-turn / 2 + i * facet, distance / std::cos(facet / 2)});
    tips.push_back({turn / 2 - facet / 4, distance / std::cos(facet / 4)});
    return tips;
}

double AngleOf(double u) { return 2 * std::atan(u); }

// A corner's cell is convex: as long as its tips stay in it, they meet no other path.
bool HasRoom(const TOffsetCells& cells, int cell, const TTip& tip)
{
    const double u = std::tan(tip.angle / 2);
    for (const auto& bound : BoundsOf(cells, cell))
        if (u <= bound.end) return RoomAbove(bound.value, true, tip.radius)(u) >= 0;
    return false;
}

TPlanePoint PointAtAngle(const TOffsetCells& cells, int cell, const TTip& tip)
{
    return PointInCell(cells, cell, std::tan(tip.angle / 2), tip.radius);
}

using TSpike = std::array<TPlanePoint, 3>;    // of a corner that stays sharp: where its offset begins, the tip, and where it ends

std::optional<TSpike> SpikeOf(const TOffsetCells& cells, int edge, double distance)
{
    const double turn = -cells.edges[edge].turn;
    if (turn <= CurveTurn || FacetsOfCorner(turn, cells.roundingAngle) != 0) return {};
    const auto point = [&](double angle, double radius) { return PointAtAngle(cells, 2 * edge, {angle, radius}); };
    return TSpike{point(-turn / 2, distance), point(0, distance / std::cos(turn / 2)), point(turn / 2, distance)};
}

int SideOf(TPlanePoint a, TPlanePoint b, TPlanePoint p)        // 0: on their line
{
    const double aside = ((b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x)) / Length(b.x - a.x, b.y - a.y);
    return (aside > SameEnds) - (aside < -SameEnds);
}

double GapBetween(const TSpike& spike, TPlanePoint from, TPlanePoint to)
{
    const auto gapOfSide = [&](TPlanePoint a, TPlanePoint b) {
        if (SideOf(a, b, from) * SideOf(a, b, to) < 0 && SideOf(from, to, a) * SideOf(from, to, b) < 0) return 0.0;
        return std::min({DistanceToLine(a, from, to), DistanceToLine(b, from, to), DistanceToLine(from, a, b), DistanceToLine(to, a, b)});
    };
    return std::min(gapOfSide(spike[0], spike[1]), gapOfSide(spike[1], spike[2]));
}

// A long tip may leave its cell where it keeps the distance from all contours and touches no other tip.
bool StandsFree(const TOffsetCells& cells, const TEdgeTree& tree, int edge, double distance)
{
    const auto spike = SpikeOf(cells, edge, distance);
    if (!spike) return false;
    const auto corner = cells.edges[edge].start;
    const double reach = 2 * distance / std::max(std::cos(cells.roundingAngle / 2), 0.01);      // two of the longest
    bool free = true;
    const auto wanted = [&](const TBox& box) {
        return free && box.minX - corner.x < reach && corner.x - box.maxX < reach && box.minY - corner.y < reach && corner.y - box.maxY < reach;
    };
    VisitEdges(tree, corner, wanted, [&](int i) {
        const auto& other = cells.edges[i];
        if (i == edge || other.next == edge) return;
        free = free && GapBetween(*spike, other.start, cells.edges[other.next].start) > distance - SameEnds;
        if (const auto tip = SpikeOf(cells, i, distance))
            free = free && GapBetween(*spike, (*tip)[0], (*tip)[1]) > SameEnds && GapBetween(*spike, (*tip)[1], (*tip)[2]) > SameEnds;
    });
    return free;
}

// With a tree of the edges, tips may leave their cells.
void AddCorner(const TOffsetCells& cells, int cell, const TCellRange& part, double distance, TPolygon& line, const TEdgeTree* tree = nullptr)
{
    const double turn = -cells.edges[cell / 2].turn;
    const TCellRange whole = RangeOfCell(cells.edges[cell / 2], true);
    if (turn > CurveTurn && part.from == whole.from && part.to == whole.to) {
        const auto tips = TipsOfCorner(turn, FacetsOfCorner(turn, cells.roundingAngle), distance);
        const bool inCell = std::ranges::all_of(tips, [&](const TTip& tip) { return HasRoom(cells, cell, tip); });
        if (inCell || (tree && StandsFree(cells, *tree, cell / 2, distance))) {
            for (const auto& tip : tips) line.push_back(PointAtAngle(cells, cell, tip));
            return;
        }
    }
    const double from = AngleOf(part.from), to = AngleOf(part.to);
    const int facets = std::max(1, int(std::ceil((to - from) / (2 * std::acos(distance / (distance + RoundnessError))))));
    const double facet = (to - from) / facets;
    line.push_back(PointInCell(cells, cell, part.from, distance));
    for (int i = 0; i < facets; i++) line.push_back(PointAtAngle(cells, cell, {from + (i + 0.5) * facet, distance / std::cos(facet / 2)}));
    line.push_back(PointInCell(cells, cell, part.to, distance));
}

// --- pieces of offset, and how they follow each other ---

struct TPiece {
    int cell = 0;                             // below 0: a straight line between two pieces
    TCellRange range;
    double room = 0;
    TPlanePoint start, end;
    int next = -1;
    bool linked = false;                      // something leads to its start
};

double Distance(TPlanePoint a, TPlanePoint b) { return Length(a.x - b.x, a.y - b.y); }

void Link(std::vector<TPiece>& pieces, int from, int to)
{
    pieces[from].next = to;
    pieces[to].linked = true;
}

// Along a contour, a piece mostly goes on where the one before it ends.
void LinkNeighbours(std::vector<TPiece>& pieces, int first)
{
    for (int i = first; i < int(pieces.size()); i++) {
        const int next = i + 1 < int(pieces.size()) ? i + 1 : first;
        if (Distance(pieces[i].end, pieces[next].start) < SameEnds) Link(pieces, i, next);
    }
}

// The rest goes on at another contour, or at another part of its own: the nearest ends belong together.
void LinkNearest(std::vector<TPiece>& pieces)
{
    std::vector<int> starts;
    for (int i = 0; i < int(pieces.size()); i++)
        if (!pieces[i].linked) starts.push_back(i);
    const auto startOf = [&](int i) { return pieces[i].start; };
    std::sort(starts.begin(), starts.end(), [&](int a, int b) { return startOf(a).x < startOf(b).x; });

    struct TPair {
        double distance = 0;
        int from = 0, to = 0;
        auto operator<=>(const TPair&) const = default;
    };
    std::vector<TPair> pairs;
    for (int i = 0; i < int(pieces.size()); i++) {
        const TPiece& piece = pieces[i];
        if (piece.next >= 0) continue;
        auto start = std::lower_bound(starts.begin(), starts.end(), piece.end.x - NearEnds, [&](int a, double x) { return startOf(a).x < x; });
        for (; start != starts.end() && startOf(*start).x < piece.end.x + NearEnds; ++start)
            if (const double distance = Distance(piece.end, startOf(*start)); distance < NearEnds) pairs.push_back({distance, i, *start});
    }
    std::sort(pairs.begin(), pairs.end());
    for (const auto& pair : pairs)
        if (pieces[pair.from].next < 0 && !pieces[pair.to].linked) Link(pieces, pair.from, pair.to);
}

std::vector<TPiece> FindPieces(const TOffsetCells& cells, double distance)
{
    std::vector<TPiece> pieces;
    pieces.reserve(cells.edges.size() * 2);
    std::vector<TFreeRange> ranges;
    for (size_t contour = 0; contour + 1 < cells.firstEdges.size(); contour++) {
        const int first = int(pieces.size());
        for (int cell = 2 * cells.firstEdges[contour]; cell < 2 * cells.firstEdges[contour + 1]; cell++) {
            FindFreeRanges(cells, cell, distance, ranges);
            for (const auto& range : ranges)
                pieces.push_back({cell, {range.from, range.to}, range.room,
                                  PointInCell(cells, cell, range.from, distance), PointInCell(cells, cell, range.to, distance)});
        }
        LinkNeighbours(pieces, first);
    }
    LinkNearest(pieces);
    return pieces;
}

// A slot hardly wider than the cutter gives a line that leads in and the same way out again.
TPolygon WithoutHairs(const TPolygon& polygon)
{
    const auto isHair = [](TPlanePoint a, TPlanePoint tip, TPlanePoint b) {
        return (tip.x - a.x) * (b.x - tip.x) + (tip.y - a.y) * (b.y - tip.y) < 0 &&
               std::min(DistanceToLine(b, a, tip), DistanceToLine(a, tip, b)) < LeastRoom;
    };
    TPolygon line;
    for (const auto& point : polygon) {
        while (line.size() > 1 && isHair(line[line.size() - 2], line.back(), point)) line.pop_back();
        line.push_back(point);
    }
    size_t first = 0;
    for (bool found = true; found && line.size() > first + 2;) {
        found = isHair(line[line.size() - 2], line.back(), line[first]);
        if (found) line.pop_back();
        else if ((found = isHair(line.back(), line[first], line[first + 1]))) first++;
    }
    line.erase(line.begin(), line.begin() + first);
    return line;
}

TOffsetCurves JoinPieces(const TOffsetCells& cells, const std::vector<TPiece>& pieces, double distance, const TEdgeTree* tree = nullptr)
{
    TOffsetCurves curves;
    std::vector<char> taken(pieces.size());
    const double leftover = 2 * std::sqrt(2 * TouchDistance * distance);      // where contours touch, corners look past each other that far
    for (size_t i = 0; i < pieces.size(); i++) {
        if (pieces[i].linked) continue;       // else an open line starts here
        double length = 0;
        for (int k = int(i); k >= 0; k = pieces[k].next) {
            taken[k] = true;
            length += Distance(pieces[k].start, pieces[k].end);
        }
        if (length > leftover) curves.open++;
    }
    for (size_t i = 0; i < pieces.size(); i++) {
        TPolygon line;
        double room = 0;
        for (auto k = int(i); !taken[k]; k = pieces[k].next) {
            const TPiece& piece = pieces[k];
            taken[k] = true;
            room = std::max(room, piece.room);
            if (piece.cell >= 0 && IsCornerCell(piece.cell)) AddCorner(cells, piece.cell, piece.range, distance, line, tree);
            else line.insert(line.end(), {piece.start, piece.end});
        }
        if (room < LeastRoom) continue;
        line = WithoutHairs(ThinnedPolygon(line, LineError));
        if (line.size() > 2) curves.closed.push_back(std::move(line));
    }
    return curves;
}

}  // namespace

TOffsetCurves OffsetCurves(const TOffsetCells& cells, double distance)
{
    constexpr double longTips = 1;            // radians; where sharper corners are rounded anyway, tips hardly stand out
    if (cells.roundingAngle < longTips || cells.edges.empty()) return JoinPieces(cells, FindPieces(cells, distance), distance);
    const auto tree = BuildEdgeTree(cells.edges, cells.firstEdges);
    return JoinPieces(cells, FindPieces(cells, distance), distance, &tree);
}

TOffsetCurves RestCurves(const TOffsetCells& cells, double larger, double smaller)
{
    const auto reached = FindPieces(cells, larger + LeastRoom);           // its path leads into no slot that is hardly wider
    std::vector<TPiece> pieces;
    std::vector<TFreeRange> ranges;
    size_t next = 0;
    const auto add = [&](int cell, double from, double to) {
        if (from < to) pieces.push_back({cell, {from, to}, LeastRoom, PointInCell(cells, cell, from, smaller), PointInCell(cells, cell, to, smaller)});
    };
    for (int cell = 0; cell < 2 * int(cells.edges.size()); cell++) {
        const size_t first = next;
        while (next < reached.size() && reached[next].cell == cell) next++;
        FindFreeRanges(cells, cell, smaller, ranges);
        for (const auto& range : ranges) {
            double from = range.from;
            for (size_t i = first; i < next; i++)
                if (reached[i].range.from >= range.from && reached[i].range.to <= range.to) {
                    add(cell, from, reached[i].range.from);
                    from = reached[i].range.to;
                }
            add(cell, from, range.to);
        }
    }
    for (const auto& piece : reached) {       // where the larger cutter turned, its disc touched both sides
        if (piece.next < 0) continue;
        const TPiece& follower = reached[piece.next];
        const TPlanePoint leaves = PointInCell(cells, piece.cell, piece.range.to, smaller);
        const TPlanePoint returns = PointInCell(cells, follower.cell, follower.range.from, smaller);
        if (Distance(leaves, returns) > SameEnds) pieces.push_back({-1, {}, LeastRoom, returns, leaves});
    }
    LinkNearest(pieces);
    return JoinPieces(cells, pieces, smaller);
}

// --- limit lines ---

static void AddLimit(const TOffsetCells& cells, int cell, const TCellRange& part, double distance, std::vector<TLimitPoint>& line)
{
    const bool corner = IsCornerCell(cell);
    double from = RangeOfCell(cells.edges[cell / 2], corner).from;
    for (const auto& bound : BoundsOf(cells, cell)) {
        const double low = std::max(from, part.from), high = std::min(bound.end, part.to);
        from = bound.end;
        if (low >= high) continue;
        const double bend = corner ? (high - low) * std::sqrt(distance) : (high - low) * std::sqrt(std::max(0.0, bound.value.a) / 2);
        const int steps = std::max(1, int(std::ceil(bend / std::sqrt(2 * RoundnessError))));
        for (int i = 0; i <= steps; i++) {
            const double u = low + (high - low) * i / steps, height = std::min(distance, HeightAt(bound, corner, u));
            line.push_back({PointInCell(cells, cell, u, height), height / distance});
        }
    }
}

static void AddOffset(const TOffsetCells& cells, int cell, const TCellRange& part, double distance, std::vector<TLimitPoint>& line)
{
    TPolygon points;
    if (IsCornerCell(cell)) AddCorner(cells, cell, part, distance, points);
    else points = {PointInCell(cells, cell, part.from, distance), PointInCell(cells, cell, part.to, distance)};
    for (const auto& point : points) line.push_back({point, 1});
}

// In an inner corner both edges' cells begin at height 0. Only sharp corners are worth going there.
static void LeaveOutCorners(const TOffsetCells& cells, int edge, double cornerLimit, std::vector<TLimitPoint>& line, size_t first)
{
    const auto& own = cells.edges[edge];
    const auto& next = cells.edges[own.next];
    const auto isIn = [&](const TLimitPoint& point, const TContourEdge& corner) {
        return corner.turn > 0 && corner.turn <= cornerLimit && Distance(point.at, corner.start) < SameEnds;
    };
    while (line.size() > first && isIn(line.back(), next)) line.pop_back();
    const auto begin = line.begin() + first;
    line.erase(begin, std::find_if_not(begin, line.end(), [&](const auto& point) { return isIn(point, own); }));
}

std::vector<TLimitPoint> LimitLine(const TOffsetCells& cells, size_t contour, double distance, double cornerLimit)
{
    std::vector<TLimitPoint> line;
    std::vector<TFreeRange> ranges;
    for (int cell = 2 * cells.firstEdges[contour]; cell < 2 * cells.firstEdges[contour + 1]; cell++) {
        if (BoundsOf(cells, cell).empty()) continue;
        const size_t first = line.size();
        const TCellRange whole = RangeOfCell(cells.edges[cell / 2], IsCornerCell(cell));
        FindFreeRanges(cells, cell, distance, ranges);
        double from = whole.from;
        for (const auto& range : ranges) {
            AddLimit(cells, cell, {from, range.from}, distance, line);
            AddOffset(cells, cell, {range.from, range.to}, distance, line);
            from = range.to;
        }
        AddLimit(cells, cell, {from, whole.to}, distance, line);
        if (!IsCornerCell(cell)) LeaveOutCorners(cells, cell / 2, cornerLimit, line, first);
    }
    return line;
}

std::vector<std::vector<TLimitPoint>> LimitLines(const TOffsetCells& cells, double distance, double cornerLimit)
{
    std::vector<std::vector<TLimitPoint>> lines;
    for (size_t contour = 0; contour + 1 < cells.firstEdges.size(); contour++) lines.push_back(LimitLine(cells, contour, distance, cornerLimit));
    return lines;
}

bool HasOffset(const TOffsetCells& cells, size_t contour, double distance)
{
    std::vector<TFreeRange> ranges;
    for (int cell = 2 * cells.firstEdges[contour]; cell < 2 * cells.firstEdges[contour + 1] && ranges.empty(); cell++)
        FindFreeRanges(cells, cell, distance, ranges);
    return !ranges.empty();
}
