// Takes the stairs out of a traced outline by averaging neighbouring points. Sharp corners stay where they are.
#pragma once
#include "pictures/tracing/point_stages.h"

struct TOutlineSmoothing {
    int level = 40;                           // 1 leaves it as it is, 200 is the strongest
    float factor = 0.75f;                     // times its points: the highest level for a short outline without corners
    float cornerFactor = 0.52f;               // a corner is what one pass would move by more pixels than this; from 2 on there are none
};
TTracedLine SmoothedOutline(const TTracedLine& outline, const TOutlineSmoothing& how);      // as many points; begins at a corner, if there is one
