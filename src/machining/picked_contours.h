// Contours that the user picks one after the other to have them changed: those of tool paths, whatever layer these lie in, and plain ones of
// the current layer. Each keeps its place, and with that its tool and its turn.
#pragma once
#include <functional>
#include <optional>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/elements.h"
#include "tools/operation_list.h"

struct TContourPick {
    TVectorArray contour;
    TVectorRecord at;                         // where the user clicked
    TToolRecord tool;                         // of its path, else of the layer
    int operation = NoOperation;              // that made its path
    TVectorArray others;                      // contours of its path
};
// Until the user cancels; all of it is one step of undo for each layer. Nothing from the change: the contour stays as it is.
// After each change the drawing is shown anew, and may be drawn over.
void ChangePickedContours(const std::function<std::optional<TVectorArray>(TContourPick& pick)>& change, void (*drawOver)() = [] {}, bool inPaths = true,
                          int adviceForHoles = 6171);      // where a path was made with its passes at once
bool PreparePicks();                          // first: returns the selection to its layer. False: there is nothing to pick
bool CurrentLayerHasPaths();

// The closed contour from its place nearest to the point round to there again, with the depths that it has on the way.
// Nothing: it has no length.
std::optional<TVectorArray> StartingNearest(const TVectorArray& contour, const TVectorRecord& point);

// What old paths had goes over to the new ones: the closed way that lies most like theirs gets it, at the same place.
struct TClosedWay {
    TElementRange place;                      // among the paths
    TVectorArray contour;
    TExtentsRecord box;
};
std::vector<TClosedWay> ClosedWaysOf(const TVectorArray& paths);
TVectorArray WithWays(const TVectorArray& paths, const std::vector<TClosedWay>& ways);
double DifferenceOf(const TExtentsRecord& a, const TExtentsRecord& b);
TVectorRecord SamePlaceIn(const TExtentsRecord& now, const TExtentsRecord& then, const TVectorRecord& place);
