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

TPaths InBox(const TPlanePattern& pattern, const THeader& relief, const TReliefJob&) { return BoxPatternPaths(pattern, InsetBox(relief)); }
TPaths InWholeBox(const TPlanePattern& pattern, const THeader& relief, const TReliefJob&) { return BoxPatternPaths(pattern, InsetBox(relief, 0)); }
TPaths InRoundedBox(const TPlanePattern& pattern, const THeader& relief, const TReliefJob&) { return RoundedBoxPaths(pattern, InsetBox(relief)); }
TPaths HatchedBox(const TPlanePattern& pattern, const THeader& relief, const TReliefJob&) { return BoxHatchPaths(pattern, InsetBox(relief, 0.5)); }
template <int parts> TPaths InContours(const TPlanePattern& pattern, const THeader&, const TReliefJob& job)
{
    return ContourHatchOrOffsetPaths(pattern, parts, job.boundary, job.correction);
}
TPaths InIslands(const TPlanePattern& pattern, const THeader&, const TReliefJob& job) { return IslandClearingPaths(pattern, job.boundary); }
TPaths AlongContours(const TPlanePattern&, const THeader&, const TReliefJob& job) { return job.boundary; }

constexpr TStrategy Strategies[] = {
    {'R', InBox,         Offered | SideMatters | OutlineIsBox,                                 1830, 3773, "_AbrRechteck", 'S'},
    {'K', InBox,         Offered | SideMatters | OutlineIsEllipse,                             1831, 3774, "_FAbrKreise"},
    {'L', InBox,         Offered | SideMatters | OutlineIsBox,                                 1832, 3775, "_FAbrKrEck"},
    {'B', HatchedBox,    Offered | TakesAngle | OutlineIsBox,                                  2150, 3776, "_AbraemWink"},
    {'b', HatchedBox,    Offered | TakesAngle | OutlineIsBox | JoinsWhenRoughing,              2151, 3777, "_SCHRINNEN"},
    {'M', InBox,         Offered | SideMatters | OutlineIsEllipse,                             1837, 3778, "_AbrVerbRadial"},
    {'N', InBox,         Offered | SideMatters | OutlineIsEllipse,                             1838, 3779, "_ABRAEMRADIAL"},
    {'O', InBox,         Offered | SideMatters | OutlineIsBox,                                 1839, 3780, "_AbrRadRecht"},
    {'P', InBox,         Offered | SideMatters | OutlineIsBox,                                 1840, 3781, "_ZeilRadRecht"},
    {'T', InRoundedBox,  Offered | TakesRadius | SideMatters | OutlineIsBox | RoundsCorners,   2479, 3782, "_ReSpirRund"},
    {'C', InRoundedBox,  Offered | SideMatters | OutlineIsBox | RoundsCorners,                 2606, 3783, "_ReSpirRund"},

    {'A', InContours<HatchedMeanders | ContoursThemselves>, Offered | InsideContours | TakesAngle,                  2052, 3784, "_ABRINNENMITR"},
    {'a', InContours<HatchedMeanders>,                      Offered | InsideContours | TakesAngle,                  3719, 3785, "_ABRINNENOHNER"},
    {'Z', InContours<HatchedLines | ContoursThemselves>,    Offered | InsideContours | TakesAngle,                  2053, 3786, "_ZEILENMITR"},
    {'z', InContours<HatchedLines>,                         Offered | InsideContours | TakesAngle,                  3720, 3787, "_ZEILENOHNER"},
    {'D', InContours<RingsThroughout>,                      Offered | InsideContours | NeedsPlainArea,              2054, 3788, "_AbrKontur"},
    {'E', InContours<HatchedMeanders | RingsAtBorder>,      Offered | InsideContours | TakesAngle | NeedsPlainArea, 2756, 3789, "_KombiAbraeum"},
    {'F', InContours<HatchedLines | RingsAtBorder>,         Offered | InsideContours | TakesAngle | NeedsPlainArea, 2757, 3790, "_KombiZeilen"},
    {'G', InIslands,     Offered | InsideContours | NeedsPlainArea,                            3766, 3791, "_ABRIMBLOCKZ"},
    {'Q', InIslands,     Offered | InsideContours | NeedsPlainArea,                            3767, 3792, "_ABRIMBLOCKR"},
    {'q', InIslands,     Offered | InsideContours | NeedsPlainArea,                            3768, 3793, "_ABRIMBLOCKK"},
    {'U', InIslands,     Offered | InsideContours | NeedsPlainArea,                            3769, 3794, "_AbrKontur"},
    {'y', AlongContours, InsideContours | ForFinishingAlone | WithoutPattern,                  4254, 4254, "_AbrEntlang"},

    // no page offers these; jobs that the program sets up itself and stored ones may have them
    {'S', InBox,         0,                                                                    3765, 3772, "_AbrZeilen"},
    {'Y', HatchedBox,    OutlineIsBox,                                                         2151, 3777, "_SCHRINNEN"},
    {'H', InBox,         OutlineIsBox},
    {'I', InBox,         OutlineIsBox},
    {'V', InBox,         OutlineIsBox},
    {'W', InBox,         OutlineIsBox},
    {'h', InBox,         OutlineIsBox | JoinsStrokes},
    {'v', InBox,         OutlineIsBox | JoinsStrokes},
    {'k', InBox,         SideMatters},
    {'t', InBox,         SideMatters},
    {'r', InWholeBox,    WithoutRamps},
    {'s', InWholeBox,    WithoutRamps},
    {'u', InIslands,     InsideContours | NeedsPlainArea},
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
