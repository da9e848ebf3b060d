// What the commands that make tool paths have in common: where their contours come from, which tool cuts them, and the
// finished path at the end of its layer.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "paths/path_check.h"
#include "services/drawing_state.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/path_header.h"
#include "tools/milling_params.h"
#include "tools/operation_list.h"
#include "ui/widgets/parameter_dialog.h"

// Into SelectionFile: the selection, or without one the current layer with its texts. False: there is nothing, or the user
// said no. The flags are TEditFlags.
bool TakeContoursToMachine(int editFlags);
// The same for commands that mill beside contours. What stays open gets no path, and is marked and told. Nothing: a box said that none is closed.
std::optional<TClassifiedContours> TakeAreasToMachine(int editFlags);
std::optional<TClassifiedContours> LeaveOpenContoursOut(bool ofLayer = !SelectionActive);        // of those that are in SelectionFile already
std::string JobTitle(int text);               // of the dialog that follows: "Mill contour - Layer 0: 3 texts", with the hint at the help key
TVectorArray ContoursToMachine();             // those of SelectionFile; the shapes of a group are contours of their own
bool SelectionIsOneClosedContour();

bool TargetLayerExists(TContourMillingParams& params);           // else the user is told, and it is the highest one
std::optional<TToolRecord> ToolToMill(const TContourMillingParams& params);      // nothing: it isn't complete, the user was told
std::optional<TToolRecord> ToolOfHeader(const TContourMillingParams& params);    // the same, but without a header no tool matters
TVectorArray WithoutPathHeads(TVectorArray records);             // a path within a path would have no tool
TVectorArray WithoutLayerTexts(TVectorArray records);             // of what ExtractLayerWithTexts made of the current layer
TContourMillingParams PlainOffsetParams(TContourMillingParams params, float distance);       // for one flat path at that distance, without clearing

struct TMachinedPath {
    TToolRecord tool;
    int family = FamilyContours;
    std::optional<TVectorArray> contours = {};               // that truly got it, and so stay out beside it; else all that SelectionFile holds
    int operation = OperationMadeOnce;        // one that can run again with these settings, or none where the path comes into no layer
    int goesDownInTurns = 0;                  // as TPathSettings has it
    TVectorArray tooNarrow = {};              // contours that had no room for it, and stay out, too
};
TVectorArray WithPathHeader(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);      // if the settings want one
// Finished paths at the end of their layers, all or none, as one step of undo; then the originals go or return to their layer.
constexpr int MessagePathsAdded = 6663;       // behind older ones, which are cut as well: the user is told
struct TLayerPaths {
    int layer = 0;
    TVectorArray records;
};
struct TUnmilled {                            // of the originals: what got no path, and doesn't go with the others
    TVectorArray contours;
    bool texts = false;                       // in those of the layer, as they can only go together
};
bool StoreLayerPaths(const std::vector<TLayerPaths>& paths, bool deletesOriginals, const TUnmilled& staying = {});
// At the end of the target layer, with such a header, and then the originals go or return to their
// layer. An empty path changes nothing. False: a full disk, and the drawing is as it was.
bool StoreMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path, const TUnmilled& staying = {});
bool AppendMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);     // the originals are the caller's

void EndMachining();                          // tells what failed and shows the drawing as it is now
