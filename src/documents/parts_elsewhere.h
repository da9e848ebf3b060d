// Parts that were cut out and stand elsewhere by now, were turned or mirrored where they are, or have copies.
#pragma once
#include <optional>
#include <vector>

#include "documents/known_paths.h"
#include "tools/made_paths.h"

struct TFinishedPart {
    const TMadePath* cut;
    TKnownContour outline;                    // as it was cut out
    bool isMissing;
    bool isElsewhere = false;                 // so it wasn't deleted
    TKnownContours milled = {}, drawn = {};   // in it: what its paths were made from, and what is there by now
    bool isLookedFor() const { return isMissing && !isElsewhere; }
};

struct TPartElsewhere {
    TFinishedPart* part = nullptr;
    TPathMap way;
    enum { WasMoved, WasCopied, TurnedOnSpot } how = WasMoved;
    TKnownContour now = {};
    bool isSure = false;                      // its openings tell. On the spot, a single one may have been moved there
};

struct TPartsElsewhere {
    std::vector<TFinishedPart> parts;
    std::vector<TPartElsewhere> gone;
};
TPartsElsewhere FindPartsElsewhere(const TMadePaths& made);            // by what is selected, or lies in the current layer

std::vector<TPathMap> WaysBetween(const TKnownContour& then, const TKnownContour& now);           // if it is as large; the likeliest first
std::optional<TPathMap> WayOfScaled(const TKnownContour& then, const TKnownContour& now);         // if it has the same form in another size
bool MayBeDrawnAnew(const TKnownContour& then, const TPathMap& scale);     // in that size, by chance
TKnownContours MovedBy(const TPathMap& way, const TKnownContours& contours);
bool AreDrawn(const TKnownContours& contours, const TMadePaths& made);
