// Parts that were cut out and stand elsewhere by now, or have copies, and what is drawn in them.
#pragma once
#include <vector>

#include "documents/known_paths.h"
#include "tools/made_paths.h"

TKnownContours ShapesToCutOut(const TMadePaths& made);     // selected, or of the current layer, and not cut out so far
std::vector<TPathMap> WaysBetween(const TKnownContour& then, const TKnownContour& now);           // if it is as large
TKnownContours MovedBy(const TPathMap& way, const TKnownContours& contours);

// "Select all" takes the current layer alone: the holes and texts of others stay behind. The user is asked whether they go along. False: nothing does.
bool TakeDrawnAlong();
