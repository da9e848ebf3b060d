// The tool of the list that does a job best.
#pragma once
#include <functional>
#include <vector>

#include "store/tool_table.h"

// Of those that are complete, and do the job by this quality (0: they don't), an own one before a common one, which its user mayn't have; then the
// better one, and the preferred one. -1: none.
int BestTool(const TToolTable& tools, int preferred, const std::function<int(int row)>& quality);
// This one, or the first of the table if it can't. Where that is wider than its room, the widest that isn't.
constexpr float AnyRoom = 1e9f;
int ToolToCutOut(const TToolTable& tools, int preferred, float room = AnyRoom);
// A drill as wide as the hole, the proposed one first; else what cuts it out.
int ToolForHole(const TToolTable& tools, int preferred, float diameter);
int ToolForDrillPoints(const TToolTable& tools, int preferred, float diameter);           // nobody has drawn it: any drill of the user's own will do
int ToolForSink(const TToolTable& tools, int preferred, float halfAngle, float diameter);
int ToolForThread(const TToolTable& tools, int preferred, float coreDiameter);
// The deepest of the user's cutters, where it goes as deep as it is wide and he has an engraver: letters are for that.
bool IsForPartsAlone(const TToolTable& tools, const TToolRecord& tool);
int OwnToolForReliefs(int chosen);             // ToolForReliefs, and an end mill where the user has no ball cutter
std::vector<int> CuttersInPlaceOf(const TToolTable& tools, int row);           // that cut as deep; for an own one the own ones alone
// For a cutter of the list that nobody has chosen: the user's own one. Where he has none, the first of those that lie as they came.
int OwnToolInPlaceOf(const TToolTable& tools, int row);
