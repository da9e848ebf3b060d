// A small window at the right edge in which the user picks a height of the current relief, while the relief shows
// what that height separates. Levels are those of LevelOfRaw. Nothing comes back after a cancel.
#pragma once
#include <optional>

#include "relief/relief_drawing.h"
#include "services/relief_header.h"

struct TLevelLimits { float min = 0, max = 0; };
std::optional<float> ChooseReliefLevel(float level, TLevelLimits limits, const TReliefHeader& header, TReliefLevelMark mark = FlattenAbove);
// A level of the current relief, perhaps between two of its steps. Proposed: 0 its bottom, 1 its top.
std::optional<double> ChooseRawLevel(float share, TReliefLevelMark mark);
