// Reliefs from formulas, and a block of material that paths are cut into. The cutter here knows nothing of the program's
// own tool shapes: it is the judge of them.
#pragma once
#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

#include "relief/relief_grid.h"
#include "services/tool_record.h"

using THeights = std::function<double(double x, double y)>;

inline TReliefGrid ReliefOf(const THeights& height, int columns = 81, int rows = 61, double spacing = 0.25)
{
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = rows, .columns = columns, .spacingX = float(spacing), .spacingY = float(spacing), .zFactor = 0.0005f,
                                                  .originX = 10, .originY = 20}));
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) grid.at(row, column) = RawOfHeight(grid.header, height(column * spacing, row * spacing));
    UpdateGridRange(grid);
    return grid;
}

// On 20 x 15 mm. Nowhere too narrow for a ball of 1 mm.
inline double Hills(double x, double y) { return 1 + std::sin(x / 2.5) * std::cos(y / 3); }
// A block with upright walls, a cone, and a pit down to the floor.
inline double Town(double x, double y)
{
    if (x > 3 && x < 7 && y > 4 && y < 11) return 4;
    if (x > 10 && x < 18 && y > 9) return 0;
    return std::max(1.0, 3.5 - std::hypot(x - 14, y - 4));
}

inline TToolRecord BallTool(float radius) { return {.FrText = "ball", .FrK = radius, .SnR = radius, .WSt = 1}; }
inline TToolRecord FlatTool(float radius) { return {.FrText = "flat", .FrS = radius, .SnR = radius, .WSt = 2}; }
inline TToolRecord Graver(float tip, float flank) { return {.FrText = "graver", .FrS = tip, .FWi = flank, .SnR = 2, .WSt = 3}; }

class TWorkpiece {
public:
    using TCounts = std::function<bool(double x, double y)>;

    explicit TWorkpiece(const TReliefGrid& wanted) : relief(wanted), depths(wanted.cells.size(), 0.0) {}

    // The tool is thinner by the play: between two cells a relief doesn't say where its wall stands.
    void cut(const TVectorArray& paths, const TToolRecord& tool, double play = 0)
    {
        TVectorRecord at{};
        for (const auto& to : paths) {
            if (to.kind != KindContour && to.kind != KindLine) continue;
            REQUIRE(std::isfinite(to.x + to.y + to.z));
            const int steps = to.kind == KindLine ? int(std::hypot(to.x - at.x, to.y - at.y) / 0.06) + 1 : 0;
            for (int i = 1; i <= steps; i++) {
                const double share = double(i) / steps;
                sink(at.x + share * (to.x - at.x), at.y + share * (to.y - at.y), at.z + share * (to.z - at.z), tool, play);
            }
            at = to;
        }
    }

    double deepestGouge(double margin = 0) const { return largest(1, within(margin)); }
    double mostLeft(const TCounts& counts) const { return largest(-1, counts); }
    double mostLeftWithin(double margin) const { return largest(-1, within(margin)); }
    double depthAt(double x, double y) const
    {
        return depths[size_t(std::lround(y / relief.header.SpacingY) * relief.columns() + std::lround(x / relief.header.SpacingX))];
    }

private:
    const TReliefGrid relief;
    std::vector<double> depths;

    void sink(double x, double y, double depth, const TToolRecord& tool, double play)
    {
        const auto& h = relief.header;
        const double reach = tool.SnR - play;
        for (int row = GridRowOfY(h, y - reach); row <= GridRowOfY(h, y + reach); row++)
            for (int column = GridColumnOfX(h, x - reach); column <= GridColumnOfX(h, x + reach); column++) {
                const double dx = XOfColumn(h, column) - x, dy = YOfRow(h, row) - y, away = std::sqrt(dx * dx + dy * dy) + play;
                if (away > tool.SnR) continue;
                const double above = tool.FrK > 0 ? tool.FrK - std::sqrt(tool.FrK * tool.FrK - away * away)
                                   : tool.FWi > 0 ? std::max(away - tool.FrS, 0.0) / std::tan(tool.FWi * M_PI / 180) : 0;
                auto& reached = depths[size_t(row * relief.columns() + column)];
                reached = std::max(reached, depth - above);
            }
    }

    TCounts within(double margin) const
    {
        const double width = (relief.columns() - 1) * double(relief.header.SpacingX), height = (relief.rows() - 1) * double(relief.header.SpacingY);
        return [=](double x, double y) { return x >= margin && y >= margin && x <= width - margin && y <= height - margin; };
    }

    double largest(int sign, const TCounts& counts) const
    {
        const auto& h = relief.header;
        double found = -1e9;
        for (int row = 0; row < relief.rows(); row++)
            for (int column = 0; column < relief.columns(); column++)
                if (counts(column * double(h.SpacingX), row * double(h.SpacingY)))
                    found = std::max(found, sign * (depths[size_t(row * relief.columns() + column)] - (h.RawMax - relief.at(row, column)) * double(h.ZFactor)));
        return found;
    }
};

inline float DeepestOf(const TVectorArray& paths)
{
    float deepest = 0;
    for (const auto& r : paths)
        if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
    return deepest;
}
