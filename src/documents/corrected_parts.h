// Parts that come once more with what is added to the drawing: mostly their drawing was corrected. Both together would give them the old holes and
// the new ones.
#pragma once
#include <optional>
#include <vector>

#include "documents/known_contours.h"
#include "tools/made_paths.h"

struct TPartsDrawnAnew {
    TKnownContours old;                       // whose drawing is to go, with their copies
    struct TCopy { TKnownContour part; TPathMap way; };       // that leads there from the new one
    std::vector<TCopy> copies;
};
// What is there in the layers that get more. Nothing: the user was asked, and doesn't go on.
std::optional<TPartsDrawnAnew> PartsDrawnAnew(const TVectorArray& added, const TVectorArray& letters, const TVectorArray& there);
bool AreDrawnIn(const TKnownContours& parts, const TVectorArray& lines);
TElements DivideByParts(const TVectorArray& layer, const TKnownContours& parts);           // known is what is drawn in them. Paths aren't
