// Rectangle spirals without sharp corners, so that the machine needn't stop in each. Each is a single stroke, in a
// rectangle that has to have an area.
#pragma once
#include "reliefmachining/strategies/plane_pattern.h"

TVectorArray BlendedRectSpiralPaths(const TPlanePattern& pattern, const TPatternBox& box);          // ever wider towards the middle
TVectorArray RoundedRectSpiralPaths(const TPlanePattern& pattern, TPatternBox box);                 // with one radius
