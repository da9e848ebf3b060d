#include "paths/offset_cells.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <numbers>
#include <thread>

#include "paths/edge_tree.h"

namespace {

constexpr double StraightTurn = 1e-9;         // radians: no corner at all
constexpr double SameHeight = 1e-8;           // a bound has to be lower by this to count
constexpr double SamePlace = 1e-18;           // square
constexpr double Overlap = 1e-9;              // of neighbouring bounds, so that no gap opens between them

constexpr double Square(double v) { return v * v; }

// Coordinates along and above an edge, or across and along the middle direction of a corner.
struct TFrame {
    TPlanePoint origin;
    double tx = 1, ty = 0;
    TPlanePoint operator()(TPlanePoint p) const
    {
        const double x = p.x - origin.x, y = p.y - origin.y;
        return {x * tx + y * ty, y * tx - x * ty};
    }
    TPlanePoint PointAt(double along, double across) const { return {origin.x + along * tx - across * ty, origin.y + along * ty + across * tx}; }
};

TFrame FrameOfCell(const TOffsetCells& cells, int cell)
{
    const TContourEdge& edge = cells.edges[cell / 2];
    if (!IsCornerCell(cell)) return {edge.start, edge.tx, edge.ty};
    const TPlanePoint along = cells.blocks[cell / CellsInBlock].corners[cell % CellsInBlock / 2];
    return {edge.start, along.x, along.y};
}

// See TCellBound for u.
TPlanePoint PointInFrame(const TFrame& frame, bool corner, double u, double height)
{
    if (!corner) return frame.PointAt(u, height);
    return frame.PointAt(height * 2 * u / (1 + Square(u)), height * (1 - Square(u)) / (1 + Square(u)));
}

// How much farther than the offset distance a corner's tips lie.
double TipOfCorner(double turn, double roundingAngle)
{
    const int facets = FacetsOfCorner(turn, roundingAngle);
    return 1.001 / std::cos(turn / 2 / std::max(1, facets));
}

// --- one cell ---

// Begins with a cell that is open up to the limit and lowers its bounds by whatever is nearer.
struct TCellFinder {
    const TOffsetCells& net;
    const TEdgeTree& tree;
    std::vector<TCellBound> bounds, lowered;
    TFrame frame;
    TCellRange range;
    int edge = 0;                             // whose cell it is
    bool corner = false;
    bool crossing = false, grazing = false, abutting = false;

    void Find(int cell);
    void FindDiscs();
    bool IsFreeAbove(double along) const;
    bool MayReach(const TBox& box) const;
    void Lower(double from, double to, const TQuadratic& value);
    bool IsRepeated(int other) const;
    bool PokesThrough(int other, TPlanePoint p) const;
    void MeetPoint(int other);
    void MeetEdge(int other);
    void EdgeMeetsEdge(const TContourEdge& other, TPlanePoint start, double c, double s);
    void CornerMeetsEdge(const TContourEdge& other, TPlanePoint start, double c, double s);
    void NoteCrossing(const TContourEdge& other, TPlanePoint start, double c, double s);
    bool TouchesBackToBack(const TContourEdge& other, TPlanePoint start, double c, double s);

    struct TDiscs { TPlanePoint first, way; double perSquare = 0, radius = 0; };      // perSquare: 1 / the way's length squared
    std::vector<TDiscs> discs;                // along the bounds, one row for each
    double highest = 0;                       // of the bounds
};

// Every point of the cell is the centre of an empty disc that touches the edge or corner. What lies outside all discs
// along the bounds can't lower any. What touches from behind is wanted too.
bool TCellFinder::MayReach(const TBox& box) const
{
    const TPlanePoint centre{(box.minX + box.maxX) / 2, (box.minY + box.maxY) / 2};
    const double size = Length(box.maxX - box.minX, box.maxY - box.minY) / 2 + 2 * TouchDistance;
    return std::ranges::any_of(discs, [&](const TDiscs& d) {
        const TPlanePoint from = centre - d.first, beside = from - d.way * std::clamp(Dot(from, d.way) * d.perSquare, 0.0, 1.0);
        return Dot(beside, beside) < Square(d.radius + size);
    });
}

bool TCellFinder::IsFreeAbove(double along) const
{
    return IsFree(tree, frame.PointAt(along, 4 * TouchDistance));
}

// No bound has its top between its ends.
void TCellFinder::FindDiscs()
{
    highest = 0;
    discs.clear();
    double from = range.from;
    for (const auto& bound : bounds) {
        const double start = HeightAt(bound, corner, from), end = HeightAt(bound, corner, bound.end), top = std::max(start, end);
        // Around a corner the centres lie on an arc, a little beyond its chord.
        const double bulge = corner ? 1 - std::cos(std::atan(bound.end) - std::atan(from)) : 0;
        const auto first = PointInFrame(frame, corner, from, corner ? top : start), last = PointInFrame(frame, corner, bound.end, corner ? top : end);
        const double square = Dot(last - first, last - first);
        discs.push_back({first, last - first, square > 0 ? 1 / square : 0, top * (1 + bulge)});
        highest = std::max(highest, top);
        from = bound.end;
    }
}

void TCellFinder::Lower(double from, double to, const TQuadratic& value)
{
    from = std::max(from - Overlap, range.from);
    to = std::min(to + Overlap, range.to);
    if (!(from < to)) return;
    if (LowestBetween(RoomAbove(value, corner, highest), from, to) >= 0) return;      // most are
    lowered.clear();
    bool changed = false;
    const auto keep = [&](double end, const TQuadratic& q) {
        if (!lowered.empty() && lowered.back().value == q) lowered.back().end = end;
        else lowered.push_back({end, q});
    };
    double start = range.from;
    for (const auto& bound : bounds) {
        const double low = std::max(start, from), high = std::min(bound.end, to);
        if (low < high) {
            const TQuadratic difference{value.a - bound.value.a, value.b - bound.value.b, value.c - bound.value.c};
            const auto roots = RootsBetween(difference, low, high);
            if (low > start) keep(low, bound.value);
            double part = low;
            for (int i = 0; i <= roots.count; i++) {
                const double end = i < roots.count ? roots.at[i] : high;
                const bool lower = difference((part + end) / 2) < -SameHeight;
                keep(end, lower ? value : bound.value);
                changed |= lower;
                part = end;
            }
            if (high < bound.end) keep(bound.end, bound.value);
        } else keep(bound.end, bound.value);
        start = bound.end;
    }
    if (!changed) return;
    std::swap(bounds, lowered);
    FindDiscs();
}

// Of contours that lie on each other in the same direction only the first counts.
bool TCellFinder::IsRepeated(int other) const
{
    const auto &own = net.edges[edge], &first = net.edges[other];
    const auto same = [](double a, double b) { return std::abs(a - b) < 1e-9; };
    return other < edge && same(own.tx, first.tx) && same(own.ty, first.ty);
}

// A point of a neighbour that lies back to back with this edge, and is above it by rounding alone.
bool TCellFinder::PokesThrough(int other, TPlanePoint p) const
{
    if (p.y > TouchDistance) return false;
    const auto runsBack = [&](int i) { return net.edges[i].tx * frame.tx + net.edges[i].ty * frame.ty < -0.9999; };
    return (runsBack(other) || runsBack(net.edges[other].previous)) && IsFreeAbove(p.x);
}

void TCellFinder::MeetPoint(int other)
{
    if (other == edge || (!corner && other == net.edges[edge].next)) return;
    const TPlanePoint p = frame(net.edges[other].start);
    if (corner) {
        const double square = Square(p.x) + Square(p.y);
        const bool same = square < SamePlace;
        const bool taken = same && other < edge && net.edges[other].turn <= -StraightTurn;      // two outer corners in one place have one cell
        if (taken || (square < Square(TouchDistance) && !IsFreeAbove(0))) Lower(range.from, range.to, {0, 0, -1e12});
        if (same) return;
        Lower(range.from, range.to, {2 * p.y / square, -4 * p.x / square, -2 * p.y / square});
    } else if (p.y > 1e-7 && !PokesThrough(other, p)) {
        Lower(range.from, range.to, {0.5 / p.y, -p.x / p.y, (Square(p.x) + Square(p.y)) / (2 * p.y)});
    }
}

void TCellFinder::MeetEdge(int other)
{
    if (other == edge) return;
    const TContourEdge& own = net.edges[edge];
    const TContourEdge& theirs = net.edges[other];
    if (corner && other == own.previous) return;
    if (!corner && other == own.next && theirs.turn < StraightTurn) return;
    if (!corner && other == own.previous && own.turn < StraightTurn) return;
    const TPlanePoint start = frame(theirs.start);
    const double c = theirs.tx * frame.tx + theirs.ty * frame.ty, s = theirs.ty * frame.tx - theirs.tx * frame.ty;
    const bool onLine = c > 0 && std::max(std::abs(start.y), std::abs(start.y + theirs.length * s)) < 1e-9;
    if (corner) CornerMeetsEdge(theirs, start, c, s);
    else if (!onLine || IsRepeated(other)) EdgeMeetsEdge(theirs, start, c, s);
}

void TCellFinder::NoteCrossing(const TContourEdge& other, TPlanePoint start, double c, double s)
{
    constexpr double rounding = 1e-9;
    const double height1 = start.y, height2 = start.y + other.length * s;
    const double side1 = s * start.x - c * start.y, side2 = side1 - s * range.to;      // of this edge's ends, from the other
    const auto apart = [](double a, double b, double by) { return std::min(a, b) < -by && std::max(a, b) > by; };
    if (!apart(height1, height2, rounding) || !apart(side1, side2, rounding)) return;
    (apart(height1, height2, TouchDistance) && apart(side1, side2, TouchDistance) ? crossing : grazing) = true;
}

// Two edges on one line, in opposite directions: between them is either a wall without thickness, with room on
// both sides, or a gap without width. Only the contours as a whole tell which.
bool TCellFinder::TouchesBackToBack(const TContourEdge& other, TPlanePoint start, double c, double s)
{
    if (c > -0.9999) return false;
    const double from = std::max(0.0, start.x - other.length), to = std::min(range.to, start.x);
    if (to - from < TouchDistance) return false;
    const auto heightAt = [&](double u) { return start.y + (start.x - u) * s; };
    const double low = std::min(heightAt(from), heightAt(to)), high = std::max(heightAt(from), heightAt(to));
    if (low < -2 * TouchDistance || high > TouchDistance) return false;
    if (IsFreeAbove((from + to) / 2)) return true;
    Lower(from, to, {});
    abutting = true;
    return true;
}

// Equally far from two lines are their bisectors. The part of one that belongs to the other edge's length, and
// not to its ends, is as long as that edge, seen from this one.
void TCellFinder::EdgeMeetsEdge(const TContourEdge& other, TPlanePoint start, double c, double s)
{
    if (std::max(start.y, start.y + other.length * s) < -2 * TouchDistance) return;
    NoteCrossing(other, start, c, s);
    if (TouchesBackToBack(other, start, c, s)) return;
    double from = 0, to = other.length;       // what lies below this edge's line doesn't count
    if (start.y < 0) from = s > 0 ? -start.y / s : to;
    if (start.y + to * s < 0) to = s < 0 ? -start.y / s : 0;
    if (from >= to) return;
    const TPlanePoint p{start.x + from * c, std::max(0.0, start.y + from * s)};
    const double front = c > 0 ? Square(s) / (1 + c) : 1 - c, back = c < 0 ? Square(s) / (1 - c) : 1 + c;
    if (front > 1e-18) {
        const double u = p.x - p.y * s / front, slope = -s / front;
        Lower(u - (to - from), u, {0, slope, p.y / front - slope * u});
    }
    if (back > 1e-18) {
        const double u = p.x + p.y * s / back, slope = s / back;
        Lower(u, u + (to - from), {0, slope, p.y / back - slope * u});
    }
}

void TCellFinder::CornerMeetsEdge(const TContourEdge& other, TPlanePoint start, double c, double s)
{
    const double side = s * start.x - c * start.y;
    const double distance = std::max(std::abs(side), 1e-12), sign = side < 0 ? -1 : 1;
    const double nx = -s * sign, ny = c * sign;           // from the other edge towards the corner
    double own = -(start.x * c + start.y * s);            // the corner's foot on the other edge
    const TQuadratic value{-(1 + ny) / distance, 2 * nx / distance, -(1 - ny) / distance};
    const auto valid = [&](double u) {                    // is the bound's foot on the edge?
        const double wx = 2 * u / (1 + Square(u)), wy = (1 - Square(u)) / (1 + Square(u));
        const double ahead = 1 - nx * wx - ny * wy, along = distance * (wx * c + wy * s);
        return ahead > 1e-9 && own * ahead + along >= 0 && (other.length - own) * ahead >= along;      // not what lies straight behind
    };
    std::array<double, 4> cuts{range.from, range.from, range.from, range.to};
    for (const int i : {0, 1}) {                          // where an end of the other edge takes over
        TPlanePoint end{start.x + i * other.length * c, start.y + i * other.length * s};
        if (Square(end.x) + Square(end.y) < SamePlace) {  // both contours have this corner, and rounding mustn't tell where the edge lies
            end = {-distance * nx, -distance * ny};
            own = i * other.length;
        }
        const double reach = (Square(end.x) + Square(end.y)) / (2 * distance);
        const double x = end.x + reach * nx, y = end.y + reach * ny;
        cuts[1 + i] = std::clamp(reach + y > 0 ? x / (reach + y) : range.from, range.from, range.to);
    }
    std::sort(cuts.begin(), cuts.end());
    for (size_t i = 0; i < 3; i++)
        if (cuts[i] < cuts[i + 1] && valid((cuts[i] + cuts[i + 1]) / 2)) Lower(cuts[i], cuts[i + 1], value);
}

void TCellFinder::Find(int cell)
{
    corner = IsCornerCell(cell);
    edge = cell / 2;
    bounds.clear();
    const TContourEdge& own = net.edges[edge];
    if (corner && own.turn > -StraightTurn) return;
    frame = FrameOfCell(net, cell);
    range = RangeOfCell(own, corner);
    highest = corner ? net.limit * TipOfCorner(-own.turn, net.roundingAngle) : net.limit;
    bounds.push_back({range.to, corner ? TQuadratic{-1 / highest, 0, -1 / highest} : TQuadratic{0, 0, highest}});
    FindDiscs();
    VisitEdges(tree, own.start, [&](const TBox& box) { return MayReach(box); }, [&](int other) {
        MeetEdge(other);
        MeetPoint(other);
    });
}

// --- all cells ---

void AddContour(TOffsetCells& cells, const TPolygon& points, double longest)
{
    const int first = int(cells.edges.size());
    for (size_t i = 0; i < points.size(); i++) {
        const TPlanePoint a = points[i], b = points[(i + 1) % points.size()];
        const double x = b.x - a.x, y = b.y - a.y, length = Length(x, y);
        if (length < 1e-9) continue;
        const int parts = std::max(1, int(std::ceil(length / longest)));
        for (int part = 0; part < parts; part++)
            cells.edges.push_back({{a.x + x * part / parts, a.y + y * part / parts}, x / length, y / length, length / parts});
    }
    const int last = int(cells.edges.size()) - 1;
    for (int i = first; i <= last; i++) {
        auto& edge = cells.edges[i];
        edge.previous = i == first ? last : i - 1;
        edge.next = i == last ? first : i + 1;
        const auto& before = cells.edges[edge.previous];
        edge.turn = std::atan2(before.tx * edge.ty - before.ty * edge.tx, before.tx * edge.tx + before.ty * edge.ty);
    }
    cells.firstEdges.push_back(last + 1);
}

// Where a contour turns straight back, only its surroundings tell a wall without thickness from a gap without width.
void DecideReversals(TOffsetCells& cells, const TEdgeTree& tree)
{
    for (auto& edge : cells.edges) {
        if (std::abs(edge.turn) < std::numbers::pi - 1e-4) continue;
        const auto& before = cells.edges[edge.previous];
        const double ahead = 4 * TouchDistance;
        edge.turn = std::copysign(edge.turn, IsFree(tree, {edge.start.x + ahead * before.tx, edge.start.y + ahead * before.ty}) ? -1 : 1);
    }
}

TPlanePoint DirectionOfCorner(const TContourEdge& edge)
{
    const double half = -edge.turn / 2;       // the middle normal lies half a turn before the edge's own
    return {edge.tx * std::cos(half) - edge.ty * std::sin(half), edge.tx * std::sin(half) + edge.ty * std::cos(half)};
}

void FindBlock(TCellFinder& finder, int first, int end, TOffsetCells::TBlock& block)
{
    for (int cell = first; cell < end; cell++) {
        if (IsCornerCell(cell)) block.corners.push_back(DirectionOfCorner(finder.net.edges[cell / 2]));
        block.first.push_back(int(block.bounds.size()));
        finder.Find(cell);
        block.bounds.insert(block.bounds.end(), finder.bounds.begin(), finder.bounds.end());
    }
    block.first.push_back(int(block.bounds.size()));
}

struct TProgress {
    const TGoesOn& goesOn;
    std::chrono::steady_clock::time_point asked = std::chrono::steady_clock::now();
};

bool GoesOn(TProgress& progress, double done)
{
    const auto now = std::chrono::steady_clock::now();
    if (!progress.goesOn || now - progress.asked < std::chrono::milliseconds(50)) return true;
    progress.asked = now;
    return progress.goesOn(done);
}

}  // namespace

int FacetsOfCorner(double turn, double roundingAngle)
{
    constexpr double SharpestTip = 170 * std::numbers::pi / 180;
    return turn < std::min(roundingAngle - 1e-6, SharpestTip) ? 0 : std::max(2, int(std::lround(turn / roundingAngle)) + 1);
}

TRoots RootsBetween(const TQuadratic& q, double from, double to)
{
    const double middle = (from + to) / 2, half = (to - from) / 2;
    const double a = q.a, b = 2 * q.a * middle + q.b, c = q(middle);       // around the middle, for the digits
    TRoots roots;
    const auto add = [&](double root) {
        if (std::abs(root) < half) roots.at[roots.count++] = middle + root;
    };
    const double square = b * b - 4 * a * c;
    if (square < 0) return roots;
    const double sum = -(b + std::copysign(std::sqrt(square), b)) / 2;
    if (sum != 0) add(c / sum);
    if (a != 0) add(sum / a);
    if (roots.count == 2 && roots.at[0] > roots.at[1]) std::swap(roots.at[0], roots.at[1]);
    return roots;
}

TQuadratic RoomAbove(const TQuadratic& bound, bool corner, double height)
{
    return corner ? TQuadratic{bound.a + 1 / height, bound.b, bound.c + 1 / height} : TQuadratic{bound.a, bound.b, bound.c - height};
}

double LowestBetween(const TQuadratic& q, double from, double to)
{
    const double lowest = std::min(q(from), q(to));
    return q.a > 0 ? std::min(lowest, q(std::clamp(-q.b / (2 * q.a), from, to))) : lowest;
}

std::span<const TCellBound> BoundsOf(const TOffsetCells& cells, int cell)
{
    const auto& block = cells.blocks[cell / CellsInBlock];
    const auto i = size_t(cell % CellsInBlock);
    return std::span(block.bounds).subspan(block.first[i], block.first[i + 1] - block.first[i]);
}

TCellRange RangeOfCell(const TContourEdge& edge, bool corner)
{
    if (!corner) return {0, edge.length};
    const double tangent = std::tan(std::abs(edge.turn) / 4);
    return {-tangent, tangent};
}

double HeightAt(const TCellBound& bound, bool corner, double u)
{
    const double value = bound.value(u);
    if (!corner) return std::max(0.0, value);
    return value < 0 ? -(1 + Square(u)) / value : 1e9;
}

TPlanePoint PointInCell(const TOffsetCells& cells, int cell, double u, double height)
{
    return PointInFrame(FrameOfCell(cells, cell), IsCornerCell(cell), u, height);
}

TOffsetCells FindOffsetCells(std::span<const TPolygon> contours, double limit, double roundingAngle, const TGoesOn& goesOn)
{
    TOffsetCells cells{.limit = limit, .roundingAngle = roundingAngle, .firstEdges = {0}};
    size_t points = 0;
    for (const auto& contour : contours) points += contour.size();
    cells.edges.reserve(points);
    for (const auto& contour : contours) AddContour(cells, contour, std::max(20.0, 4 * limit));
    if (cells.edges.empty()) return cells;
    const TEdgeTree tree = BuildEdgeTree(cells.edges, cells.firstEdges);

    DecideReversals(cells, tree);
    const int count = int(cells.edges.size()) * 2, blocks = (count + CellsInBlock - 1) / CellsInBlock;
    cells.blocks.resize(blocks);
    std::atomic<int> next = 0;
    std::atomic<bool> cross = false, graze = false, abut = false, stopped = false;
    const auto work = [&](TProgress* progress) {
        TCellFinder finder{cells, tree};
        for (int i = next++; i < blocks && !cross && !stopped; i = next++) {
            FindBlock(finder, i * CellsInBlock, std::min(count, (i + 1) * CellsInBlock), cells.blocks[i]);
            if (finder.crossing) cross = true;
            if (finder.grazing) graze = true;
            if (finder.abutting) abut = true;
            if (progress && !GoesOn(*progress, double(i) / blocks)) stopped = true;
        }
    };
    {
        constexpr int BlocksWorthAThread = 4;
        static const int cores = int(std::thread::hardware_concurrency());         // the system reads it from files
        std::vector<std::jthread> helpers;
        for (int i = 1; i < std::min(blocks / BlocksWorthAThread, cores); i++) helpers.emplace_back(work, nullptr);
        TProgress progress{goesOn};
        work(&progress);
    }
    cells.cross = cross;
    cells.graze = graze;
    cells.abut = abut;
    cells.stopped = stopped;
    if (cross || stopped) cells.blocks.clear();
    return cells;
}

double DistanceToLine(TPlanePoint p, TPlanePoint a, TPlanePoint b)
{
    const double x = b.x - a.x, y = b.y - a.y, square = x * x + y * y;
    const double t = square > 0 ? std::clamp(((p.x - a.x) * x + (p.y - a.y) * y) / square, 0.0, 1.0) : 0;
    return Length(p.x - a.x - t * x, p.y - a.y - t * y);
}

TPolygon ThinnedPolygon(const TPolygon& polygon, double tolerance)
{
    constexpr size_t Longest = 50;            // points that one line may replace
    TPolygon thinned;
    for (size_t i = 0; i < polygon.size();) {
        thinned.push_back(polygon[i]);
        size_t next = i + 1;
        const auto fits = [&](size_t end) {
            for (size_t k = i + 1; k < end; k++)
                if (DistanceToLine(polygon[k], polygon[i], polygon[end % polygon.size()]) > tolerance) return false;
            return true;
        };
        while (next < polygon.size() && next - i < Longest && fits(next + 1)) next++;
        i = next;
    }
    return thinned;
}
