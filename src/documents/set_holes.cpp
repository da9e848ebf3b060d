#include "documents/set_holes.h"

#include <algorithm>
#include <cmath>

#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "store/tool_table.h"
#include "vectorops/layout_files.h"

static bool AreAlike(double a, double b) { return std::abs(a - b) < ContourSlack; }
static bool AreAsDeep(const TMadePath& a, const TMadePath& b) { return a.isPlaced() && b.isPlaced() && AreAlike(a.depth, b.depth); }

float RadiusOfHoles(const TMadePath& path)
{
    auto tool = path.tool;
    return (WidthOf(path.box) - WidthOf(VectorArrayExtents(path.places))) / 2 + CuttingWidthAtDepth(tool);
}

bool RunIntoEachOther(const TMadePath& a, const TMadePath& b)
{
    const bool areKeyhole = a.places.size() == 1 && b.places.size() == 1 && !AreAlike(RadiusOfHoles(a), RadiusOfHoles(b));
    if (areKeyhole || !AreAsDeep(a, b)) return false;
    const TPointGrid others(a.places);
    const double reach = RadiusOfHoles(a) + RadiusOfHoles(b) - ContourSlack;
    return std::ranges::any_of(b.places, [&](const TVectorRecord& hole) {
        const int near = others.nearest(hole, reach);
        return near >= 0 && !SamePoint(hole, a.places[size_t(near)]);
    });
}

// In the same corner, and they go the same way.
static bool BeginTogether(const TVectorArray& a, const TVectorArray& b)
{
    const auto [low, high] = VectorArrayExtents(a);
    const auto [lowest, highest] = VectorArrayExtents(b);
    const bool areAside = (AreAlike(low.x, lowest.x) || AreAlike(high.x, highest.x)) && AreAlike(low.x, high.x) == AreAlike(lowest.x, highest.x);
    return areAside && (AreAlike(low.y, lowest.y) || AreAlike(high.y, highest.y)) && AreAlike(low.y, high.y) == AreAlike(lowest.y, highest.y);
}

bool AreSetAnew(const TMadePath& before, const TMadePath& now, bool hasOtherTool)
{
    if (!before.isPlaced() || !now.isPlaced() || before.settings().Command != now.settings().Command) return false;
    const bool areAsWide = AreAlike(RadiusOfHoles(before), RadiusOfHoles(now));
    const bool isSameJob = hasOtherTool ? areAsWide : IsSameCutter(before.tool, now.tool) && AreAsDeep(before, now);
    if (isSameJob && BeginTogether(before.places, now.places)) return true;
    return PointDistance(MiddleOf(before.places), MiddleOf(now.places)) < ContourSlack && RunIntoEachOther(before, now);
}
