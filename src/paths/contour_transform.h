// The simple offset: every line of a contour moves sideways, and corners come to lie where the moved lines meet. Loops
// stay. For small distances, also one after the other; the cutter's exact way is in paths/.
#pragma once
#include "services/vector_records.h"

enum TContourTransformMode {
    TransformShown = 1,
    TransformFilters = 2,                     // corners that fail are told, and what comes too near to the source goes
    TransformQuietly = 4,                     // the same, but nothing is told
    TransformPointsToSquares = 8,
};
// To the left for a positive distance, to the right for a negative one. Only contours of kind 10 take part.
TVectorArray TransformContours(const TVectorArray& records, int mode, float distance);
TVectorArray TransformInSteps(const TVectorArray& records, int mode, float distance);

// The lines that keep the distance from a reference drawing.
TVectorArray FilterSegments(const TVectorArray& records, const TVectorArray& reference, float distance);
