// Outlines as customers' drawings bring them: in pieces, or open at a corner.
#pragma once
#include "services/vector_records.h"

// Outlines in flat pieces, or with a gap that is small against them, are closed by straight lines, and all else stays as it is.
struct TClosedOutlines {
    TVectorArray records;
    float gap = -1;                           // the largest; below 0: there are none
};
TClosedOutlines WithClosedOutlines(const TVectorArray& drawn);
