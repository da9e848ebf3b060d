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

struct TIsland {
    TVectorArray outer;
    TVectorArray contours;                    // that and its holes
};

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

std::optional<TVectorArray> PatternOver(const TIsland& island, TPlanePattern pattern)
{
    constexpr double beyond = 0.01;           // so that no line runs along a contour
    const auto box = PatternBoxOf(VectorArrayExtents(island.outer));
    if (pattern.strategy == 'q') return CircleSpiralPaths(pattern, box);
    if (pattern.isOneOf("GQ")) {
        pattern.strategy = pattern.strategy == 'G' ? 'H' : 'R';
        return BoxPatternPaths(pattern, box.inset(-beyond));
    }
    const auto spiral = SpiralsInContours(island.outer, {.pitch = pattern.step, .seededAtEnd = pattern.strategy == 'u'});
    return spiral && pattern.inwards ? ReversedContours(*spiral) : spiral;
}

void JoinCloseStrokes(TVectorArray& strokes, float gap)
{
    for (size_t i = 1; i < strokes.size(); i++)
        if (strokes[i].kind == KindContour && PointDistance(strokes[i - 1], strokes[i]) <= gap) strokes[i].kind = KindPoint;
}

}  // namespace

std::optional<TVectorArray> IslandClearingPaths(const TPlanePattern& pattern, const TVectorArray& contours)
{
    constexpr float joinedSteps = 1.5f;
    TVectorArray paths;
    for (const auto& island : IslandsOf(contours)) {
        auto pieces = PatternOver(island, pattern);
        if (pieces) pieces = ClipToOutline(*pieces, TOutline(island.contours));
        if (!pieces) return std::nullopt;
        if (pattern.strategy == 'G') JoinCloseStrokes(*pieces, joinedSteps * pattern.step);
        Append(paths, *pieces);
    }
    return paths;
}
