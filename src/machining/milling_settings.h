// The settings and the tool of a machining command: what it proposes, asks about and keeps for the next one.
#pragma once
#include <optional>

#include "machining/contours_to_machine.h"
#include "paths/milling_params.h"
#include "services/tool_record.h"
#include "store/tool_table.h"

int16_t ProposedTool(int last, bool chosen = false);      // the layer's own, if it is complete and nobody has ever chosen one for the command
TContourMillingParams ProposedMilling();      // the last settings, with that tool
// Beside these contours: the width of the widest cutter of the list, up to that of the settings, that gets farthest. AnyRoom: it makes no difference.
float RoomForCutter(const TVectorArray& contours, const TContourMillingParams& params);
void KeepMilling(TContourMillingParams params, const TContourMillingParams& proposed = ProposedMilling());   // but not what was only proposed
bool TargetLayerExists(TContourMillingParams& params);           // else the user is told, and it is the highest one
std::optional<TToolRecord> ToolToMill(const TContourMillingParams& params, TToolUse use = ToolForParts);      // nothing: it isn't complete, the user was told
std::optional<TToolRecord> ToolOfHeader(const TContourMillingParams& params, TToolUse use = ToolForParts);     // the same, but without a header none matters
int16_t ToolToFollow(int16_t proposed, bool clears = false);         // lines: the current layer's own or the first of the list that is pointed, else the
                                              // proposed one. What clears letters needs a tip without a ball
TContourMillingParams ProposedToFollow();     // ProposedMilling, with a pointed tool where its own is too thick for these lines
bool MayCutAsDrawn(const TToolRecord& tool, const TVectorArray& lines = ContoursToMachine());        // asks where it is too thick
// The same, and asks about outlines of parts that a cutter would run on.
bool MayFollowLines(const TToolRecord& tool, bool onThem = true, const TVectorArray& lines = ContoursToMachine());
TContourMillingParams PlainOffsetParams(TContourMillingParams params, float distance);       // for one flat path at that distance, without clearing
