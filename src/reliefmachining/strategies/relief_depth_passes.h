// Paths that follow a relief, cut level by level from the top. A pass follows the surface where that lies within its
// band of depths, stays at the band's bottom where it lies deeper, and lifts where it lies higher.
#pragma once
#include <optional>

#include "services/tool_record.h"
#include "services/vector_records.h"

struct TReliefPasses {
    float top = 0, bottom = 0;                // depths of the relief; the passes begin at 0 at the latest
    int count = 1;
    float rampAngle = 90;                     // degrees from the surface
    bool skipsTop = false;                    // what lies at the very top, within the tolerance, isn't cut
    float tolerance = 0;
    TToolRecord tool = {};                    // goes down its ramps no faster than it may plunge
};

// Nothing: stopped by the user. A flat point (kind 10) among the paths lies at the bottom.
std::optional<TVectorArray> CutDepthPassesOnRelief(const TVectorArray& draped, const TReliefPasses& passes);

// Single strokes as one meander: every second runs backwards. For plane paths, so that the links are draped too.
TVectorArray JoinAlternateStrokes(const TVectorArray& strokes);
