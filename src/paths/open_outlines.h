// Outlines as customers' drawings bring them: in pieces, open at a corner, or twice.
#pragma once
#include "services/vector_records.h"

// Outlines in flat pieces, or with a gap that is small against them, are closed by straight lines, and all else stays as it is.
struct TClosedOutlines {
    TVectorArray records;
    float gap = -1;                           // the largest; below 0: there are none
};
constexpr float LargestGap = 40;
TClosedOutlines WithClosedOutlines(const TVectorArray& drawn, float largestGap = LargestGap);
bool HoldOpenOutline(const TVectorArray& lines);          // whose gap is too wide for that: its ends lie closer to each other than along it

// In the selection, or without one in the current layer, as a step of undo; what lies there twice goes, too. False: their user was asked about
// a gap, and doesn't want that.
bool CloseOutlines();
bool RequireShapes();                         // the same for a selection, which has to be there; what has more than a small gap stays open
