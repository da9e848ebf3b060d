// Contours of the current layer, plain ones or those of tool paths, that the user picks one after the other to have them
// changed. Each keeps its place, and with that its tool and its turn.
#pragma once
#include <functional>
#include <optional>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "tools/operation_list.h"

struct TContourPick {
    TVectorArray contour;
    TVectorRecord at;                         // where the user clicked
    TToolRecord tool;                         // of its path, else of the layer
    int operation = NoOperation;              // that made its path
    TVectorArray others;                      // contours of its path
};
// Until the user cancels; all of it is one step of undo. Nothing from the change: the contour stays as it is.
// After each change the drawing is shown anew, and may be drawn over.
void ChangePickedContours(const std::function<std::optional<TVectorArray>(TContourPick& pick)>& change, void (*drawOver)() = [] {});
bool CurrentLayerHasPaths();

// The closed contour from its place nearest to the point round to there again, with the depths that it has on the way.
// Nothing: it has no length.
std::optional<TVectorArray> StartingNearest(const TVectorArray& contour, const TVectorRecord& point);
