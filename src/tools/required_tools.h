// For commands that can't do without a tool of the list: it opens where one is missing, with what fits marked.
#pragma once
#include <string_view>

#include "store/tool_table.h"
#include "tools/tool_choice.h"

// A pointed one is marked for lines and letters that are cut as they were drawn, a cutter for parts, a ball nose for round edges, a drill or a
// cutter for holes; where a command has looked for it, the proposed one. The chosen one comes into the layer's row, and the layer's own takes its
// former row, unless that is used, too, or is one for every drawing.
bool ChooseToolOfLayer(std::string_view title, int layer, TToolUse wanted = ToolForLines, float room = AnyRoom);
bool ChooseToolForHoles(std::string_view title, int layer, float diameter);        // where none goes into them, a drill that does is marked
// Where the tool isn't complete. False: it still isn't, and the command ends. Asked before their dialog, they propose what fits the tool.
bool RequireTool(int number, int needs = NeedsEverything, TToolUse use = ToolForParts, float room = AnyRoom);
