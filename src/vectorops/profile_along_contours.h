// A profile cut all along the inside of contours: lines over the area, each point as deep as the profile is high at its
// distance from the nearest contour.
#pragma once
#include <optional>

#include "vectorops/profiles/profile_curves.h"

// Points lie at most a step apart; of those with the same depth only the first and the last stay. Nothing: stopped by the user.
std::optional<TVectorArray> ProfileAlongLines(const TVectorArray& lines, const TVectorArray& contours, const TProfileTable& profile, float step);

// Along hatch lines inside the contours, with the chosen profile. Nothing: stopped, or ErrorCode says why.
std::optional<TVectorArray> ApplyProfileAlongContours(const TVectorArray& contours, float spacing);
