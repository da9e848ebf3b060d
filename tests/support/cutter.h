// A cutter in material: it shows what paths and programs leave of a plate. It is the judge of the program's own tool shapes and
// shares no code with them. z counts downwards from the surface.
#pragma once
#include <algorithm>
#include <cmath>
#include <vector>

#include "post/iso_reader.h"
#include "services/tool_record.h"

namespace Inspection {

struct TLine { TPoint a, b; };

inline TPoint Between(TPoint a, TPoint b, double t) { return {a.x + t * (b.x - a.x), a.y + t * (b.y - a.y), a.z + t * (b.z - a.z)}; }
inline TPoint Towards(TPoint p, double angle, double length) { return {p.x + length * std::cos(angle), p.y + length * std::sin(angle)}; }
inline double Apart(TPoint a, TPoint b) { return std::sqrt((a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y)); }
inline double Heading(TPoint a, TPoint b) { return std::atan2(b.y - a.y, b.x - a.x); }

inline TPoint Nearest(TPoint p, const TLine& line)       // of its places; the deeper one where it goes straight down
{
    const double dx = line.b.x - line.a.x, dy = line.b.y - line.a.y, square = dx * dx + dy * dy;
    return Between(line.a, line.b, square > 0 ? std::clamp(((p.x - line.a.x) * dx + (p.y - line.a.y) * dy) / square, 0.0, 1.0) : line.b.z > line.a.z);
}

inline std::vector<TLine> InPieces(const TLine& line, double longest)
{
    const int count = 1 + int(Apart(line.a, line.b) / longest);
    std::vector<TLine> pieces;
    for (int i = 0; i < count; i++) pieces.push_back({Between(line.a, line.b, double(i) / count), Between(line.a, line.b, double(i + 1) / count)});
    return pieces;
}
inline std::vector<TLine> InPieces(const TMove& move, double longest)
{
    if (move.motion < 2) return InPieces(TLine{move.from, move.to}, longest);
    const double radius = Apart(move.centre, move.from), start = Heading(move.centre, move.from);
    double sweep = std::remainder(Heading(move.centre, move.to) - start, 2 * M_PI);
    if (move.motion == 2 && sweep >= 0) sweep -= 2 * M_PI;
    if (move.motion == 3 && sweep <= 0) sweep += 2 * M_PI;
    const int count = 1 + int(std::abs(sweep) * radius / longest);
    std::vector<TLine> pieces;
    for (int i = 1; i <= count; i++) {
        auto to = Towards(move.centre, start + sweep * i / count, radius);
        to.z = std::lerp(move.from.z, move.to.z, double(i) / count);
        pieces.push_back({i == 1 ? move.from : pieces.back().b, to});
    }
    return pieces;
}

inline double RadiusAt(const TToolRecord& tool, double height)           // above its tip
{
    const double below = std::max(tool.FrK - height, 0.0), ball = std::sqrt(double(tool.FrK) * tool.FrK - below * below);
    return std::min<double>(tool.SnR, tool.FrS + ball + height * std::tan(tool.FWi * M_PI / 180));
}
inline double HeightAt(const TToolRecord& tool, double radius)           // the way back; beyond the tool it is miles up
{
    const double beyond = radius - tool.FrS;
    if (beyond <= 0) return 0;
    if (tool.FrK > 0) return beyond < tool.FrK ? tool.FrK - std::sqrt(double(tool.FrK) * tool.FrK - beyond * beyond) : 1e9;
    return tool.FWi > 0 && radius < tool.SnR ? beyond / std::tan(tool.FWi * M_PI / 180) : 1e9;
}

class TMaterial {                             // looked at in places that lie equally far apart
public:
    TMaterial(TPoint firstPlace, double distance, int columnCount, int rowCount)
        : first(firstPlace), spacing(distance), columns(columnCount), rows(rowCount), depths(size_t(columns * rows)) {}

    double at(double x, double y) const { return depths[size_t(row(y) * columns + column(x))]; }

    // The tool is thinner by the play. A line that goes up or down comes in short pieces.
    void cut(const TLine& line, const TToolRecord& tool, double play = 0)
    {
        const auto [left, right] = std::minmax(line.a.x, line.b.x);
        const auto [low, high] = std::minmax(line.a.y, line.b.y);
        const double reach = tool.FrS + tool.FrK + std::max({line.a.z, line.b.z, 0.0}) * std::tan(tool.FWi * M_PI / 180);
        bites.clear();
        for (int r = row(low - reach); r <= row(high + reach); r++)
            for (int c = column(left - reach); c <= column(right + reach); c++) {
                const TPoint place{first.x + c * spacing, first.y + r * spacing};
                const auto tip = Nearest(place, line);
                const double reached = tip.z - HeightAt(tool, Apart(tip, place) + play);
                auto& here = depths[size_t(r * columns + c)];
                if (reached <= here) continue;
                bites.push_back(reached - here);
                here = reached;
            }
    }
    std::vector<double> bites;                // how much deeper the last cut went, at each place that it reached

private:
    int column(double x) const { return int(std::clamp(std::lround((x - first.x) / spacing), 0L, columns - 1L)); }
    int row(double y) const { return int(std::clamp(std::lround((y - first.y) / spacing), 0L, rows - 1L)); }

    TPoint first;
    double spacing;
    int columns, rows;
    std::vector<double> depths;
};

}  // namespace Inspection
