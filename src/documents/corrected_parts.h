// Parts that come once more with what is added to the drawing: mostly their drawing was corrected. Both together would give them the old holes and
// the new ones.
#pragma once
#include <optional>
#include <vector>

#include "documents/known_paths.h"
#include "tools/made_paths.h"

struct TLayersWithMore { TVectorArray withoutOtherTexts, all; };           // what is drawn there. Texts stay where none come
struct TPartsDrawnAnew {
    TKnownContours old;                       // whose drawing is to go, with their copies
    struct TCopy { TKnownContour part; TPathMap way; };       // that leads there from the new one
    std::vector<TCopy> copies;
    bool isOtherJob = false;                  // the old one's texts go, too,
    std::vector<TMadePath> paths;             // and these
};
// Nothing: the user was asked, and doesn't go on.
std::optional<TPartsDrawnAnew> PartsDrawnAnew(const TVectorArray& added, const TVectorArray& letters, const TLayersWithMore& there);
bool AreDrawnIn(const TKnownContours& parts, const TVectorArray& lines);
TElements DivideByParts(const TVectorArray& layer, const TKnownContours& parts);           // known is what is drawn in them. Paths aren't
