// Contours, or the plate around them, filled with the parallel lines of a tool.
#pragma once
#include <optional>

#include "paths/hatch_clearing.h"

#pragma pack(push, 1)
struct THatchSettings : THatchParams {        // the angle in degrees
    char MillContours = 'J';                  // they follow the lines, in the same path
    uint8_t LaserDirections = 4;
};
#pragma pack(pop)
static_assert(sizeof(THatchSettings) == 34);

void HatchClearingCommand();                  // 50

// The lines alone, for other commands too. Nothing: stopped, or it failed and the user was told.
std::optional<TVectorArray> HatchedLines(const TVectorArray& contours, THatchParams params, int pen, int blockwiseFlags = 0);
