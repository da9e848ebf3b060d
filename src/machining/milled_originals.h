// Which of the drawn contours in SelectionFile have got a path beside them. Some are open, or the cutter has no room there.
#pragma once
#include "machining/machined_path.h"

struct TMilledOriginals {
    TVectorArray contours, tooNarrow;         // those that have it, and those that had no room for it: -z of a start tells how many of these came before
    TUnmilled staying;
};
// The contours that no way comes beside at that distance, as the tool had no room there.
TVectorArray ContoursWithoutWay(const TVectorArray& contours, const TVectorArray& ways, float distance);
// From the contours that were to be milled, and those of them or of others that got none.
TMilledOriginals DivideOriginals(const TVectorArray& milled, const TVectorArray& open, const TVectorArray& narrow = {});
