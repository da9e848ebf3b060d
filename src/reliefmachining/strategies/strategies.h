// The strategies of relief machining: one row a letter says how it lays out its paths in the plane, who offers it and
// what else hangs on it. The letters are stored in the user's settings.
#pragma once
#include <optional>
#include <span>
#include <string_view>

#include "reliefmachining/strategies/pass_pipeline.h"
#include "reliefmachining/strategies/plane_pattern.h"

enum TStrategyTraits {
    InsideContours = 1,                       // else on the whole relief
    Offered = 2,                              // on the pages, with contours or without
    ForFinishingAlone = 4,                    // offered for a job of that pass only
    TakesAngle = 8, TakesRadius = 16,         // asked for when it is chosen
    SideMatters = 32,                         // from the outside inwards, or the other way
    OutlineIsBox = 64, OutlineIsEllipse = 128,          // of a cut round the area; without one there is no such cut
    NeedsPlainArea = 256,                     // contours that cross are refused
    RoundsCorners = 512,                      // its corners lie farther apart than its sides
    WithoutRamps = 1024,
    JoinsStrokes = 2048, JoinsWhenRoughing = 4096,      // to one meander
    WithoutPattern = 8192,                    // no side, spacing or outline to choose
    KeptOnPages = 16384,                      // where it is stored, though none offers it
    SpiralElsewhere = 32768,                  // on the whole relief a rectangle spiral takes its place, not meanders
};

struct TStrategy {
    char letter;
    std::optional<TVectorArray> (*paths)(const TPlanePattern& plane, const TReliefHeader& relief, const TReliefJob& job);
    int traits = 0, menuText = 0, name = 0;
    std::string_view icon;
    char finishesAs = 0;                      // the letter that the finishing pass takes in its place

    bool has(int trait) const { return (traits & trait) != 0; }
};

std::span<const TStrategy> AllStrategies();   // in the order of the menus
const TStrategy& StrategyOf(char letter, bool finishing = false);              // the first one for a letter that nobody has
TPatternBox InsetBox(const TReliefHeader& relief, double cells = 0.8);          // its own, so far inside its edge
