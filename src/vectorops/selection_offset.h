// Lines around closed contours, at a distance from them. They don't cut into any, whichever way these were drawn.
#pragma once
#include "services/vector_records.h"

// What fails is told, and then nothing comes back.
enum TOutlineFlags {
    OutlineKeepsContours = 2,                 // for the command alone
    OutlineClearsAround = 4,                  // ring after ring up to the work frame, or over the plate; else one
};
TVectorArray OutlineSelectionBy(const TVectorArray& contours, int flags, float distance);
TVectorArray OutlineSelectionOuter(const TVectorArray& contours, float distance);        // of contours that are thinned first
TVectorArray OffsetSelectionForRadiusCorrection(const TVectorArray& contours, bool rounded, float distance);      // negative: inwards

// One line that runs on into sharp inner corners until the tool touches their points, so that what has a corner there fits in.
TVectorArray MillPathOutline(const TVectorArray& contours, float distance);

// Lines of kind 12 on one side (TOffsetSide) of contours as they run. Their depth is 1 at the full distance, and less where
// there is no room for it, down to 0 in inner corners that turn more than the limit, in radians.
TVectorArray OffsetGradientOfSelection(const TVectorArray& contours, int side, float cornerLimit, float distance);

// Above a profile, whose x ascends. Where it rises from its first point, it may begin further left.
TVectorArray OffsetOpenProfileLine(const TVectorArray& profile, bool reachesLeft, float distance);

bool AskOffsetDistance(float& distance);      // false: cancelled, or too small to make a difference
