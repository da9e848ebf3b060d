// A small window at the right edge in which the user picks a height of the current relief, while the relief shows
// what that height separates. Levels are millimetres, with the relief's z offset when that is switched on.
#pragma once
#include <optional>

#include "shell/services/relief_header.h"

enum TReliefLevelMark { MarkReachedCells, FlattenAbove, FlattenBelow };        // how the relief is drawn meanwhile

struct TLevelLimits { float min = 0, max = 0; };
// Nothing when the user cancelled.
std::optional<float> ChooseReliefLevel(float level, TLevelLimits limits, const TReliefHeader& header, TReliefLevelMark mark = MarkReachedCells);

struct TLevelBand { float level = 0, width = 0; };
std::optional<TLevelBand> ChooseReliefLevelRange(TLevelBand band, TLevelLimits limits, const TReliefHeader& header);
