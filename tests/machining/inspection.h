// The gauges with which a finished NC program is inspected. They share no code with the program, and take the slow and certain way.
#pragma once
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "post/dialects.h"
#include "support/cutter.h"

namespace Inspection {

inline double Side(TPoint a, TPoint b, TPoint p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }

inline double Apart(TPoint p, const TLine& line) { return Apart(p, Nearest(p, line)); }
inline bool Cross(const TLine& m, const TLine& n) { return Side(m.a, m.b, n.a) * Side(m.a, m.b, n.b) < 0 && Side(n.a, n.b, m.a) * Side(n.a, n.b, m.b) < 0; }
inline double Apart(const TLine& m, const TLine& n) { return Cross(m, n) ? 0 : std::min({Apart(m.a, n), Apart(m.b, n), Apart(n.a, m), Apart(n.b, m)}); }

class TLines {                                // kept by the square in which each short piece begins
public:
    static constexpr double Square = 3;
    void add(const TLine& line)
    {
        for (const auto& piece : InPieces(line, Square / 2)) squares[Key(Index(piece.a.x), Index(piece.a.y))].push_back(piece);
    }
    double distance(const TLine& line, double farthest) const
    {
        const double reach = farthest + Square / 2;
        for (int x = Index(std::min(line.a.x, line.b.x) - reach); x <= Index(std::max(line.a.x, line.b.x) + reach); x++)
            for (int y = Index(std::min(line.a.y, line.b.y) - reach); y <= Index(std::max(line.a.y, line.b.y) + reach); y++)
                if (const auto square = squares.find(Key(x, y)); square != squares.end()) farthest = Nearest(square->second, line, farthest);
        return farthest;
    }

private:
    static int Index(double v) { return int(std::floor(v / Square)); }
    static long Key(int x, int y) { return x * 100'000L + y; }
    static double Nearest(const std::vector<TLine>& pieces, const TLine& line, double nearest)
    {
        const double length = Apart(line.a, line.b);
        for (const auto& piece : pieces)
            if (Apart(line.a, piece) - length < nearest) nearest = std::min(nearest, Apart(line, piece));
        return nearest;
    }
    std::unordered_map<long, std::vector<TLine>> squares;
};

using TFigure = std::vector<TLine>;           // closed contours; what an odd number of them encloses belongs to it

// Figures, which may overlap, and which side of them is milled.
class TDrawnPart {
public:
    // What stays has no walls where it is thinner than given, and counts as milled there.
    TDrawnPart(const std::vector<TFigure>& figures, bool milledInside, double thinnest = 0) : sliver(thinnest), recessed(milledInside), rows(figures.size())
    {
        for (size_t i = 0; i < figures.size(); i++)
            for (const auto& line : figures[i])
                for (int row = Row(std::min(line.a.y, line.b.y)); row <= Row(std::max(line.a.y, line.b.y)); row++) rows[i][row].push_back(line);
        for (const auto& figure : figures)
            for (const auto& line : figure) addWalls(line, figures);
    }
    bool isMilled(TPoint p) const
    {
        return recessed == std::ranges::any_of(rows, [&](const auto& figure) {
            const auto row = figure.find(Row(p.y));
            const auto passes = [&](const TLine& l) { return (l.a.y <= p.y) != (l.b.y <= p.y) && (Side(l.a, l.b, p) > 0) == (l.b.y > l.a.y); };
            return row != figure.end() && std::ranges::count_if(row->second, passes) % 2 == 1;
        });
    }
    double room(TPoint p, double farthest) const         // below 0 in what stays
    {
        const bool free = isMilled(p) || slivers.distance({p, p}, sliver) < sliver;
        return lines.distance({p, p}, farthest) * (free ? 1 : -1);
    }
    double leastRoom(const TLine& move, double farthest) const    // or less
    {
        const auto middle = Between(move.a, move.b, 0.5);
        const double distance = lines.distance(move, farthest);
        return distance > 0 && isMilled(middle) ? distance : room(middle, farthest) - Apart(move.a, middle);
    }

    // Places that lie as far from the nearest wall as asked, all along the walls; below 0 on the side that stays.
    std::vector<TPoint> placesAt(double distance, double step) const
    {
        std::vector<TPoint> places;
        const auto tryPlace = [&](TPoint p) {
            if (std::abs(room(p, std::abs(distance) + 1) - distance) < 0.0002) places.push_back(p);
        };
        for (const auto& wall : walls) {
            for (const auto& piece : InPieces(wall, step)) tryPlace(Towards(piece.a, Heading(wall.a, wall.b) + M_PI / 2, distance));
            tryPlace(Towards(wall.b, Heading(wall.a, wall.b) + M_PI / 2, distance));
        }
        return places;
    }

    std::vector<TLine> walls;                 // with the milled side on their left

private:
    static int Row(double y) { return int(std::floor(y)); }
    void addWalls(const TLine& line, const std::vector<TFigure>& figures)
    {
        std::vector<double> shares{0, 1};
        const double length = Apart(line.a, line.b);
        for (size_t i = 0; figures.size() > 1 && i < figures.size(); i++)
            for (const auto& other : figures[i]) {
                if (Apart(line.a, other.a) > length + Apart(other.a, other.b)) continue;
                const double before = Side(other.a, other.b, line.a), after = Side(other.a, other.b, line.b);
                if (Cross(line, other)) shares.push_back(before / (before - after));
                else if (length > 0 && Apart(other.a, line) < 1e-5) shares.push_back(std::min(Apart(line.a, other.a) / length, 1.0));
            }
        std::ranges::sort(shares);
        for (size_t i = 1; i < shares.size(); i++) {
            const TLine piece{Between(line.a, line.b, shares[i - 1]), Between(line.a, line.b, shares[i])};
            const auto beside = [&](double left) { return isMilled(Towards(Between(piece.a, piece.b, 0.5), Heading(line.a, line.b) + M_PI / 2, left)); };
            const bool onLeft = beside(1e-4);
            if (Apart(piece.a, piece.b) < 1e-6 || onLeft == beside(-1e-4)) continue;
            if (sliver > 0 && beside(onLeft ? -sliver : sliver)) {
                slivers.add(piece);
                continue;
            }
            walls.push_back(onLeft ? piece : TLine{piece.b, piece.a});
            lines.add(piece);
        }
    }

    double sliver;
    bool recessed;
    std::vector<std::map<int, std::vector<TLine>>> rows;
    TLines lines, slivers;
};

// All moves of a program of lines that go below the surface, rapid ones too, by the number of their tool. z counts downwards.
inline void ResetNcSettings()                // with a word that stops the machine between two tools: else each program asks
{
    ResetDinIsoSettings();
    auto settings = ReadDinIsoSettings();
    settings.DialectRecords[0].ToolChangeStyle = 1;
    StoreDinIsoSettings(settings);
}

inline std::map<int, std::vector<TLine>> CutsOfProgram(std::string_view program)
{
    std::map<int, std::vector<TLine>> cuts;
    TIsoReader reader;
    reader.zUp = -1;
    for (int tool = 0; !program.empty();) {
        const auto block = program.substr(0, std::min(program.find('\n'), program.size() - 1) + 1);
        program.remove_prefix(block.size());
        if (const auto word = block.find('T'); word < block.find('(')) tool = std::atoi(block.data() + word + 1);
        reader.Read(block);
        for (auto [motion, from, to, centre] : std::exchange(reader.path, {})) {
            if (from.z == 1000) from.z = -1000;           // where the reader begins
            if (to.z == 1000) to.z = -1000;
            if (std::max(from.z, to.z) <= 0) continue;
            const auto atSurface = Between(from, to, from.z == to.z ? 0 : from.z / (from.z - to.z));
            cuts[tool].push_back({from.z < 0 ? atSurface : from, to.z < 0 ? atSurface : to});
        }
    }
    return cuts;
}

using TRoomNeeded = std::function<double(double depth)>;          // between the tool's axis and the wall; never less farther down

// A place of the move at which the tool has too little room, or none. Its z tells by how much.
inline std::optional<TPoint> Gouge(const TDrawnPart& piece, const TLine& move, const TRoomNeeded& needed, double tolerance)
{
    const double most = needed(std::max(move.a.z, move.b.z)), farthest = std::abs(most) + 1;
    const auto middle = Between(move.a, move.b, 0.5);
    if (Apart(move.a, move.b) < 6) {
        if (piece.leastRoom(move, farthest) >= most - tolerance) return {};
        for (const auto& p : {move.a, middle, move.b})
            if (const double lack = needed(p.z) - piece.room(p, farthest); lack > tolerance) return TPoint{p.x, p.y, lack};
        if (Apart(move.a, move.b) < 0.004) return {};
    }
    const auto first = Gouge(piece, {move.a, middle}, needed, tolerance);
    return first ? first : Gouge(piece, {middle, move.b}, needed, tolerance);
}

class TFloor {                                // what flat tips have cut down to a depth
public:
    explicit TFloor(double wanted) : depth(wanted) {}
    void add(const std::vector<TLine>& moves, double tipRadius)
    {
        for (const auto& [a, b] : moves) {
            if (std::max(a.z, b.z) < depth) continue;
            const auto reached = Between(a, b, a.z == b.z ? 0 : (depth - a.z) / (b.z - a.z));
            byRadius[tipRadius].add({a.z < depth ? reached : a, b.z < depth ? reached : b});
        }
    }
    bool isCut(TPoint p) const
    {
        return std::ranges::any_of(byRadius, [&](const auto& tip) { return tip.second.distance({p, p}, tip.first) < tip.first; });
    }

private:
    double depth;
    std::map<double, TLines> byRadius;
};

struct TPlace {                               // where a part has gone that was drawn around 0, 0
    TPoint middle, alongX{1, 0}, alongY{0, 1};
    TPoint away(TPoint p) const { return {middle.x + p.x * alongX.x + p.y * alongY.x, middle.y + p.x * alongX.y + p.y * alongY.y, p.z}; }
    TPoint home(TPoint p) const
    {
        const double x = p.x - middle.x, y = p.y - middle.y;
        return {x * alongX.x + y * alongX.y, x * alongY.x + y * alongY.y, p.z};
    }
    template <class F>
    TPlace after(F map) const                 // of all that lies there
    {
        const TPoint origin = map(middle), x = map(away({1, 0})), y = map(away({0, 1}));
        return {origin, {x.x - origin.x, x.y - origin.y}, {y.x - origin.x, y.y - origin.y}};
    }
};

class TGroove {                               // the way of one tool, in the order in which it is cut
public:
    explicit TGroove(double widthOfDoubt) : beside(widthOfDoubt) {}       // ways that lie no farther beside each other count as one
    void add(const TLine& line)
    {
        for (const auto& piece : InPieces(line, Step))
            if (const auto middle = Between(piece.a, piece.b, 0.5); middle.z - depthAt(middle) > bite) bite = middle.z - depthAt(middle);
        for (const auto& piece : InPieces(line, Step)) {
            squares[Key(piece.a, 0, 0)].push_back(piece);
            pieces.push_back(piece);
        }
    }
    double depthAt(TPoint p) const
    {
        double depth = 0;
        for (int i = 0; i < 9; i++)
            if (const auto square = squares.find(Key(p, i % 3 - 1, i / 3 - 1)); square != squares.end())
                for (const auto& line : square->second) depth = std::max(depth, depthBy(line, p));
        return depth;
    }
    std::optional<TPoint> whereDeeper(const TGroove& other, double tolerance) const       // a place that this one cuts and the other doesn't
    {
        for (const auto& piece : pieces)
            for (const auto& p : {piece.a, Between(piece.a, piece.b, 0.5), piece.b})
                if (other.depthAt(p) < p.z - tolerance) return p;
        return {};
    }
    TPoint end() const { return pieces.back().b; }
    double bite = 0;                          // the most it went down at once

private:
    static constexpr double Step = 1;
    static long Key(TPoint p, int right, int up) { return long(std::floor(p.x / Step) + right) * 100'000L + long(std::floor(p.y / Step) + up); }
    double depthBy(const TLine& line, TPoint p) const
    {
        const double dx = line.b.x - line.a.x, dy = line.b.y - line.a.y, square = dx * dx + dy * dy;
        const double t = square > 0 ? ((p.x - line.a.x) * dx + (p.y - line.a.y) * dy) / square : 0,
            slack = square > 0 ? beside / std::sqrt(square) : 0;
        if (t < -slack || t > 1 + slack) return 0;
        const auto foot = Between(line.a, line.b, std::clamp(t, 0.0, 1.0));
        return Apart(foot, p) > beside ? 0 : square > 0 ? foot.z : std::max(line.a.z, line.b.z);
    }
    double beside;
    std::unordered_map<long, std::vector<TLine>> squares;
    std::vector<TLine> pieces;
};

}  // namespace Inspection
