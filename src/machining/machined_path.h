// What the commands that make tool paths have in common: where their contours come from, which tool cuts them, and the
// finished path at the end of its layer.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "paths/milling_params.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/path_header.h"
#include "tools/operation_list.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/parameter_dialog.h"

// Into VekAR1.TMP: the selection, or without one the current layer with its texts. False: there is nothing, or the user
// said no. The flags are TEditFlags.
bool TakeContoursToMachine(int editFlags);
// For commands that mill areas: outlines in pieces become whole, single lines are refused, open contours asked about. Texts of such lines stay out
// where the layer holds more: they are engraved as drawn, and no cutter goes round their O.
bool TakeAreasToMachine(int editFlags);
bool TakeAllAsLayer();                        // whoever has selected all of it means the layer: what is finished stays. False: a full disk
bool TakeContoursToFill(int editFlags);       // the same, but of texts within drawn outlines these alone: the plate around them stays, and is cut out later
bool StandInOutlines();                       // those texts,
void TakeOutlinesToo();                       // and what is filled is the ground around them
// Whoever cuts a name plate out doesn't mean its letters, nor the border around them: within drawn outlines both are left to be engraved. Texts
// alone can be cut out, too.
void LeaveTextsOut(const TContourMillingParams& params, bool withDrawnOnes = true);
bool TakeToMill(const TVectorArray& left);     // of a layer. False: nothing is, and the user was told
class TPathsAlong;
void LeaveFinishedOut(const TPathsAlong& along);          // what has got its path with its part
bool LeaveOpenings();                         // of a part in another layer: letters and pictograms beside them are engraved later. True: there were some
void LeaveBorders();                          // around letters: their ground stays
void LeaveTexts();                            // without the outlines around them, which are cut out later
std::string JobTitle(int text);               // of the dialog that follows: "Mill contour - Layer 0: 3 texts", with the hint at the help key
TVectorArray ContoursToMachine();             // those of VekAR1.TMP; the shapes of a group are contours of their own
bool SelectionIsOneClosedContour();

int16_t ProposedTool(int last, bool chosen = false);      // the layer's own, if it is complete and nobody has ever chosen one for the command
TContourMillingParams ProposedMilling();      // the last settings, with that tool
// Beside these contours: the width of the widest cutter of the list, up to that of the settings, that gets farthest. AnyRoom: it makes no difference.
float RoomForCutter(const TVectorArray& contours, const TContourMillingParams& params);
void KeepMilling(TContourMillingParams params, const TContourMillingParams& proposed = ProposedMilling());   // but not what was only proposed
bool TargetLayerExists(TContourMillingParams& params);           // else the user is told, and it is the highest one
std::optional<TToolRecord> ToolToMill(const TContourMillingParams& params, TToolUse use = ToolForParts);      // nothing: it isn't complete, the user was told
std::optional<TToolRecord> ToolOfHeader(const TContourMillingParams& params, TToolUse use = ToolForParts);     // the same, but without a header none matters
int16_t ToolToFollow(int16_t proposed);       // lines: the current layer's own or the first of the list that is pointed, else the proposed one
TContourMillingParams ProposedToFollow();     // ProposedMilling, with a pointed tool where its own is too thick for these lines
float DeepestPathIn(int layer);
bool MayCutAsDrawn(const TToolRecord& tool, const TVectorArray& lines = ContoursToMachine());        // asks where it is too thick
// The same, and asks about outlines of parts that a cutter would run on.
bool MayFollowLines(const TToolRecord& tool, bool onThem = true, const TVectorArray& lines = ContoursToMachine());
TVectorArray WithoutPathHeads(TVectorArray records);             // a path within a path would have no tool
TContourMillingParams PlainOffsetParams(TContourMillingParams params, float distance);       // for one flat path at that distance, without clearing

struct TRestOfLayer;
struct TMachinedPath {
    TToolRecord tool;
    int family = FamilyContours;
    int operation = NoOperation;              // that can make it again
    std::optional<TVectorArray> places = {};  // it stands at these; else it was made from what lies in VekAR1.TMP
    int menuLine = 0;                         // its text, where the command has several jobs
};
TVectorArray WithPathHeader(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);      // if the settings want one
// With what the user gave the old ones: holding tabs, lead-ins and depth passes. False: he was asked, and doesn't go on.
bool TakePlaceOfOld(const TRestOfLayer& rest, TVectorArray& paths);
// Finished paths into their layers, all or none, as one step of undo; the originals go or return to their layer. They take the place of older
// ones, or lie at the end, but before the cuts that free their part.
struct TLayerPaths {
    int layer = 0;
    TVectorArray records;
};
bool StoreLayerPaths(const std::vector<TLayerPaths>& paths, bool deletesOriginals);
// The same for one path, with such a header. An empty one changes nothing. False: a full disk, and the drawing is as it was.
bool StoreMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);
bool AppendMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path);     // the originals are the caller's

void EndMachining();                          // tells what failed and shows the drawing as it is now
