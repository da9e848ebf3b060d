// What all kinds of stamps share: the contours they are made from, and the 3-D path layers they end in.
#pragma once
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "paths/offset_engine.h"
#include "store/correction_parameters.h"

void LoadStampSource();                       // from the current layer
bool HasStampSource();                        // else the user is told; whether open contours will do he is asked
void OfferMirroredTexts();                    // once for each source: a stamp prints the other way round
void TakeSourceAsDrawn();                     // for what is milled out. The next raised stamp is offered mirrored again
// Closed and welded. Nothing comes back with ErrorCode: there are none, or the settings' check found crossings and marked them.
TVectorArray StampContours(const TCorrectionParams& correction);
// Turned so that the tool, on the side that the settings give, runs inside or outside of them; then PrepareOffsets.
std::optional<TPreparedOffsets> PrepareStampOffsets(const TVectorArray& contours, bool inside, float limit, const TCorrectionParams& correction);

// Areas that can be finished one after the other: each an outer contour, or for a raised stamp a counter, with all that lies in it.
enum TTileOrder { TilesInRows = 0, TilesInColumns = 1, TilesFromCorner = 2 };
struct TTiles {
    std::vector<TVectorArray> inside;         // oriented; the tool works inside of them
    TVectorArray outermost;                   // of a raised stamp: it works around them
};
TTiles SplitContoursIntoTiles(const TVectorArray& oriented, bool raised, int order);

// These layers get their records, all or none; with emptiesOthers the rest is emptied.
bool StoreStampLayers(std::map<int, TVectorArray> layers, bool emptiesOthers);
void EndStamp();                              // tells what failed, and shows the paths
