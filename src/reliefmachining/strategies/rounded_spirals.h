// Rectangle spirals without sharp corners, so that the machine needn't stop in each: in strategy C the corners are
// blended, ever wider towards the middle, in T they have one radius. Each is a single stroke.
#pragma once
#include "reliefmachining/strategies/plane_pattern.h"

TVectorArray RoundedBoxPaths(const TPlanePattern& pattern, const TPatternBox& box);      // nothing for other letters
