#include "reliefmachining/strategies/strategies.h"

#include <algorithm>

#include "relief/heights_and_boxes.h"
#include "reliefmachining/strategies/boundary_clearing.h"
#include "reliefmachining/strategies/box_patterns.h"
#include "reliefmachining/strategies/island_clearing.h"
#include "reliefmachining/strategies/rounded_spirals.h"
#include "store/extents.h"

namespace {

using TPaths = std::optional<TVectorArray>;

using THeader = TReliefHeader;

// --- on the whole relief ---

template <auto pattern, auto... how> TPaths InBox(const TPlanePattern& plane, const THeader& relief, const TReliefJob&)
{
    const auto box = InsetBox(relief);
    return box.hasArea() ? pattern(plane, box, how...) : TVectorArray{};
}
template <auto pattern, auto... how> TPaths InWholeBox(const TPlanePattern& plane, const THeader& relief, const TReliefJob&)
{
    return pattern(plane, InsetBox(relief, 0), how...);
}
template <int parts> TPaths HatchedBox(const TPlanePattern& plane, const THeader& relief, const TReliefJob&)
{
    return BoxHatchPaths(plane, InsetBox(relief, 0.5), parts);
}

// --- inside contours ---

template <int parts> TPaths InContours(const TPlanePattern& plane, const THeader&, const TReliefJob& job)
{
    return ContourHatchOrOffsetPaths(plane, parts, job.boundary, job.correction);
}
template <auto pathsOf> TPaths InIslands(const TPlanePattern& plane, const THeader&, const TReliefJob& job)
{
    return IslandClearingPaths(plane, job.boundary, pathsOf);
}
TPaths AlongContours(const TPlanePattern&, const THeader&, const TReliefJob& job) { return job.boundary; }

constexpr TStrategy Strategies[] = {
    {'R', InBox<RectangleSpiral>,                Offered | SideMatters | OutlineIsBox,                               1830, 3773, "_AbrRechteck", 'S'},
    {'K', InBox<RoundSpiral, ToEllipse>,         Offered | SideMatters | OutlineIsEllipse,                           1831, 3774, "_FAbrKreise"},
    {'L', InBox<RoundSpiral, ToEdge>,            Offered | SideMatters | OutlineIsBox,                               1832, 3775, "_FAbrKrEck"},
    {'B', HatchedBox<HatchedMeanders>,           Offered | TakesAngle | OutlineIsBox,                                2150, 3776, "_AbraemWink"},
    {'b', HatchedBox<HatchedLines>,              Offered | TakesAngle | OutlineIsBox | JoinsWhenRoughing,            2151, 3777, "_SCHRINNEN"},
    {'M', InBox<Rays, ToEllipse, Meander>,       Offered | SideMatters | OutlineIsEllipse,                           1837, 3778, "_AbrVerbRadial"},
    {'N', InBox<Rays, ToEllipse, SingleStrokes>, Offered | SideMatters | OutlineIsEllipse,                           1838, 3779, "_ABRAEMRADIAL"},
    {'O', InBox<Rays, ToEdge, Meander>,          Offered | SideMatters | OutlineIsBox,                               1839, 3780, "_AbrRadRecht"},
    {'P', InBox<Rays, ToEdge, SingleStrokes>,    Offered | SideMatters | OutlineIsBox,                               1840, 3781, "_ZeilRadRecht"},
    {'T', InBox<RoundedRectSpiralPaths>,         Offered | TakesRadius | SideMatters | OutlineIsBox | RoundsCorners, 2479, 3782, "_ReSpirRund"},
    {'C', InBox<BlendedRectSpiralPaths>,         Offered | SideMatters | OutlineIsBox | RoundsCorners,               2606, 3783, "_ReSpirRund"},

    {'A', InContours<HatchedMeanders | ContoursThemselves>, Offered | InsideContours | TakesAngle | SpiralElsewhere,     2052, 3784, "_ABRINNENMITR"},
    {'a', InContours<HatchedMeanders>,                      Offered | InsideContours | TakesAngle | SpiralElsewhere,     3719, 3785, "_ABRINNENOHNER"},
    {'Z', InContours<HatchedLines | ContoursThemselves>,    Offered | InsideContours | TakesAngle | SpiralElsewhere,     2053, 3786, "_ZEILENMITR"},
    {'z', InContours<HatchedLines>,                         Offered | InsideContours | TakesAngle | SpiralElsewhere,     3720, 3787, "_ZEILENOHNER"},
    {'D', InContours<RingsThroughout>,                      Offered | InsideContours | NeedsPlainArea | SpiralElsewhere, 2054, 3788, "_AbrKontur"},
    {'E', InContours<HatchedMeanders | RingsAtBorder>,      Offered | InsideContours | TakesAngle | NeedsPlainArea,      2756, 3789, "_KombiAbraeum"},
    {'F', InContours<HatchedLines | RingsAtBorder>,         Offered | InsideContours | TakesAngle | NeedsPlainArea,      2757, 3790, "_KombiZeilen"},
    {'G', InIslands<RowsOfIsland>,                          Offered | InsideContours | NeedsPlainArea,                   3766, 3791, "_ABRIMBLOCKZ"},
    {'Q', InIslands<RectangleSpiralOfIsland>,               Offered | InsideContours | NeedsPlainArea,                   3767, 3792, "_ABRIMBLOCKR"},
    {'q', InIslands<RoundSpiralOfIsland>,                   Offered | InsideContours | NeedsPlainArea,                   3768, 3793, "_ABRIMBLOCKK"},
    {'U', InIslands<ContourSpiralOfIsland>,                 Offered | InsideContours | NeedsPlainArea,                   3769, 3794, "_AbrKontur"},
    {'y', AlongContours,                                    InsideContours | ForFinishingAlone | WithoutPattern,         4254, 4254, "_AbrEntlang"},

    // no page offers these; jobs that the program sets up itself and stored ones may have them
    {'S', InBox<RowPairs>,                         0,                          3765, 3772, "_AbrZeilen"},
    {'Y', HatchedBox<HatchedMeanders | Crosswise>, OutlineIsBox | KeptOnPages, 2151, 3777, "_SCHRINNEN"},
    {'H', InBox<Rows, Meander>,                    OutlineIsBox},
    {'I', InBox<Rows, SingleStrokes>,              OutlineIsBox},
    {'V', InBox<Columns, Meander>,                 OutlineIsBox},
    {'W', InBox<Columns, SingleStrokes>,           OutlineIsBox},
    {'h', InBox<Rows, SingleStrokes>,              OutlineIsBox | JoinsStrokes},
    {'v', InBox<Columns, SingleStrokes>,           OutlineIsBox | JoinsStrokes},
    {'k', InBox<Circles>,                          SideMatters},
    {'t', InBox<Rectangles>,                       SideMatters},
    {'r', InWholeBox<SlantedRows, Downwards>,      WithoutRamps},
    {'s', InWholeBox<SlantedRows, Upwards>,        WithoutRamps},
    {'u', InIslands<EndSpiralOfIsland>,            InsideContours | NeedsPlainArea},
};

}  // namespace

std::span<const TStrategy> AllStrategies() { return Strategies; }

TPatternBox InsetBox(const TReliefHeader& relief, double cells)
{
    return PatternBoxOf(FlatExtents(ReliefHeaderExtents(relief))).inset(cells * relief.SpacingX, cells * relief.SpacingY);
}

const TStrategy& StrategyOf(char letter, bool finishing)
{
    const auto found = std::ranges::find(Strategies, letter, &TStrategy::letter);
    if (found == std::end(Strategies)) return Strategies[0];
    return finishing && found->finishesAs ? StrategyOf(found->finishesAs) : *found;
}
