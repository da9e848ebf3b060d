// Reliefs from formulas, and a block of material that paths are cut into.
#pragma once
#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

#include "relief/relief_grid.h"
#include "support/cutter.h"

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

    explicit TWorkpiece(const TReliefGrid& wanted)
        : relief(wanted), material({wanted.header.OriginX, wanted.header.OriginY}, wanted.header.SpacingX, wanted.columns(), wanted.rows()) {}

    // The tool is thinner by the play: between two cells a relief doesn't say where its wall stands.
    void cut(const TVectorArray& paths, const TToolRecord& tool, double play = 0)
    {
        TPoint at;
        for (const auto& to : paths) {
            if (to.kind != KindContour && to.kind != KindLine) continue;
            REQUIRE(std::isfinite(to.x + to.y + to.z));
            const Inspection::TLine line{at, {to.x, to.y, to.z}};
            if (to.kind == KindLine)
                for (const auto& piece : Inspection::InPieces(line, 0.06)) material.cut(piece, tool, play);
            at = line.b;
        }
    }

    double deepestGouge(double margin = 0) const { return largest(1, within(margin)); }
    double mostLeft(const TCounts& counts) const { return largest(-1, counts); }
    double mostLeftWithin(double margin) const { return largest(-1, within(margin)); }
    double depthAt(double x, double y) const
    {
        return material.at(relief.header.OriginX + x, relief.header.OriginY + y);
    }

private:
    const TReliefGrid relief;
    Inspection::TMaterial material;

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
                if (const double x = column * double(h.SpacingX), y = row * double(h.SpacingY); counts(x, y))
                    found = std::max(found, sign * (depthAt(x, y) - (h.RawMax - relief.at(row, column)) * double(h.ZFactor)));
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
