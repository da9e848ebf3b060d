#include "reliefmachining/strategies/island_clearing.h"

#include <algorithm>

#include "machining/spiral_pockets.h"
#include "paths/contours.h"
#include "paths/orientation.h"
#include "reliefmachining/strategies/box_patterns.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/merging.h"

namespace {

// What lies in a hole is an island of its own.
std::vector<TIsland> IslandsOf(const TVectorArray& records)
{
    const auto contours = SplitContours(ReversedContours(OrientedContours(records)));
    const auto parents = ContourParents(contours);
    std::vector<TIsland> islands(contours.size());
    for (size_t i = 0; i < contours.size(); i++) {
        bool isHole = false;
        for (int around = parents[i]; around != NoParent; around = parents[around]) isHole = !isHole;
        auto& island = islands[isHole ? size_t(parents[i]) : i];
        if (!isHole) island.outer = contours[i];
        Append(island.contours, contours[i]);
    }
    std::erase_if(islands, [](const TIsland& island) { return island.outer.empty(); });
    return islands;
}

constexpr double Beyond = 0.01;               // so that no line runs along a contour

TPatternBox BoxOf(const TIsland& island) { return PatternBoxOf(VectorArrayExtents(island.outer)); }

std::optional<TVectorArray> PiecesInside(const TIsland& island, const TVectorArray& paths) { return ClipToOutline(paths, TOutline(island.contours)); }

void JoinCloseStrokes(TVectorArray& strokes, float gap)
{
    for (size_t i = 1; i < strokes.size(); i++)
        if (strokes[i].kind == KindContour && PointDistance(strokes[i - 1], strokes[i]) <= gap) strokes[i].kind = KindPoint;
}

std::optional<TVectorArray> ContourSpiral(const TPlanePattern& pattern, const TIsland& island, bool seededAtEnd)
{
    const auto spiral = SpiralsInContours(island.outer, {.pitch = pattern.step, .seededAtEnd = seededAtEnd});
    if (!spiral) return std::nullopt;
    return PiecesInside(island, pattern.inwards ? ReversedContours(*spiral) : *spiral);
}

}  // namespace

std::optional<TVectorArray> RowsOfIsland(const TPlanePattern& pattern, const TIsland& island)
{
    constexpr float joinedSteps = 1.5f;
    auto rows = PiecesInside(island, Rows(pattern, BoxOf(island).inset(-Beyond), Meander));
    if (rows) JoinCloseStrokes(*rows, joinedSteps * pattern.step);
    return rows;
}

std::optional<TVectorArray> RectangleSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island)
{
    return PiecesInside(island, RectangleSpiral(pattern, BoxOf(island).inset(-Beyond)));
}

std::optional<TVectorArray> RoundSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island)
{
    return PiecesInside(island, CircleSpiral(pattern, BoxOf(island)));
}

std::optional<TVectorArray> ContourSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island) { return ContourSpiral(pattern, island, false); }
std::optional<TVectorArray> EndSpiralOfIsland(const TPlanePattern& pattern, const TIsland& island) { return ContourSpiral(pattern, island, true); }

std::optional<TVectorArray> IslandClearingPaths(const TPlanePattern& pattern, const TVectorArray& contours,
                                                std::optional<TVectorArray> (*pathsOf)(const TPlanePattern& pattern, const TIsland& island))
{
    TVectorArray paths;
    for (const auto& island : IslandsOf(contours)) {
        const auto pieces = pathsOf(pattern, island);
        if (!pieces) return std::nullopt;
        Append(paths, *pieces);
    }
    return paths;
}
