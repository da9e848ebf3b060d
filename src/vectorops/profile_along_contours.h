// A profile cut all along the inside of contours: lines over the area, each point as deep as the profile is high at its
// distance from the nearest contour.
#pragma once
#include <optional>
#include <string_view>

#include "vectorops/profiles/profile_curves.h"

// Points lie at most a step apart; of those with the same depth only the first and the last stay. Nothing: stopped by the user.
std::optional<TVectorArray> ProfileAlongLines(const TVectorArray& lines, const TVectorArray& contours, const TProfileTable& profile, float step);

// Hatches the contours and appends the path to the output. The profile is the one in VekAR12.TMP. False with ErrorCode.
bool ApplyProfileAlongContours(std::string_view contourFile, std::string_view output, float spacing, float stepFactor = 1);
