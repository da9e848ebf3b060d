// What is done to a contour before it is cut.
#pragma once
#include "services/tool_record.h"
#include "services/vector_records.h"

// The tool's feed goes down for the last stretch of a contour, as the settings say, and so a part doesn't break out at
// full speed; behind it the feed is as before. Contours that aren't larger than the limit in both directions stay as they are.
void ReduceFeedAtContourEnd(TVectorArray& contour, float sizeLimit, const TToolRecord& tool);
// On ramps the feed sinks so far that the tool goes down no faster than its plunge feed; what is all but upright gets that one anyway. Whatever
// makes passes, and whatever gives a path its tool, calls this for all that it makes.
void SlowRamps(TVectorArray& path, const TToolRecord& tool, size_t first = 0);
// The last stretch rises to the depth. False: a tab is there already, or the stretch has depths of its own.
bool MarkTabAtContourEnd(TVectorArray& contour, float length, float depth);
void MoveStartToTopPoint(TVectorArray& contours);                      // of each closed one
bool AddHatchFill(TVectorArray& contours, int pen, float spacing);     // hatch lines in front of them
