// How shapes were milled before, to be proposed when they are milled again.
#pragma once
#include <optional>
#include <vector>

#include "documents/known_paths.h"
#include "paths/milling_params.h"
#include "services/vector_records.h"
#include "tools/operation_list.h"

// A pocket whose contours are others by now, with what was drawn into it. In one that is as it was, new shapes may be holes as well.
struct TChangedPocket { TVectorArray contours, maybeHoles; };
TChangedPocket ChangedPocket();               // of the current layer, selected or not

struct TMadeBefore { TContourMillingParams settings; bool isOld; float depth; };        // in its path's layer; old: they or its tool have changed since
// Of the last path that was made from them; of texts some are enough, as others were written since. What was made once is asked about by its command.
std::optional<TMadeBefore> SettingsToMakeAnew(const TVectorArray& contours, int operationKind);
TKnownContours ContoursSince(const TMadePath& path, const TMadePaths& made);          // what those that it was made from have become, without deleted ones
// Closed ones that have no path but that of an older such pocket. At first these are letters and pictograms, as others may be holes that come later.
TVectorArray FreeShapesWithin(const TVectorArray& pocket);
std::optional<TMadePath> LastPathOf(const TVectorArray& contours, int command);          // or of what they were before they were changed

struct TInlayPart {                           // a pocket, or the piece that fits into one
    int layer = 0, operation = NoOperation;
    TContourMillingParams settings;
    bool isOfThese = false;                   // its contours are among those that were asked about,
    bool isOld = false;                       // and they or its tool have changed since
    bool isForThese = false;                  // a pocket in a part, and the same shapes lie beside that
};
std::vector<TInlayPart> InlayParts(const TVectorArray& contours);          // of the drawing, as they were made; those of these contours last

