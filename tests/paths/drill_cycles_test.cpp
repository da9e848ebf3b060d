#include "paths/drill_cycles.h"

#include "store/vectors.h"

// The depths of a hole in their order: cuts as they are, rapid moves in brackets, feeds with an f.
static std::string Pecks(const TDrillCycle& cycle)
{
    TToolRecord tool;
    tool.EVZ = 1, tool.VXY = 3, tool.FEt = 4, tool.Off = 2;
    TVectorArray path;
    AppendDrillHole(path, 10, 20, tool, cycle);
    std::string text;
    for (const auto& r : path) {
        char part[40];
        if (r.kind == 155) continue;
        if (r.kind != 156) CheckPoint(r, 10, 20);
        std::snprintf(part, sizeof part, r.kind == 156 ? " f%g" : r.kind == KindPenUp ? " (%g)" : r.kind == KindContour ? "%g" : " %g",
                      std::round((r.kind == 156 ? r.x : r.z) * 1000.0) / 1000);
        text += part;
    }
    return text;
}

TEST_CASE("holes are drilled in pecks, and what follows gets its feeds back")
{
    CHECK(Pecks({.finalDepth = 3, .peckDepth = 1, .retract = 0.5f}) == "0 1 0.5 0.8 2 1.5 1.8 3");
    CHECK(Pecks({.finalDepth = 2.5f, .peckDepth = 1, .retract = 9}) == "0 1 0 0.8 2 0 1.8 2.5");
    CHECK(Pecks({.startDepth = 2, .finalDepth = 3, .peckDepth = 0}) == "0 3");
    CHECK(Pecks({.kind = DrillLiftingSlowly, .finalDepth = 2, .peckDepth = 1, .retract = 1, .firstPlungePercent = 50}) == "0 0 f0.5 1 f2 0 0.8 f1 2 f2 0 f3");
    CHECK(Pecks({.kind = DrillLiftingFast, .finalDepth = 2, .peckDepth = 1, .retract = 1}) == "0 1 (0) (0.8) 2 (0)");
}
