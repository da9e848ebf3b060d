// The dialog in which tools are chosen and edited, for the tool table and for tables of others. Tables change only
// when it is left with OK.
#pragma once
#include <span>
#include <string_view>

#include "services/tool_record.h"
#include "store/tool_table.h"
#include "tools/tool_library.h"

enum TToolPage { ToolPagePlain = 0, ToolPageInfeeds = 1, ToolPageDrilling = 2, ToolPageDepthPasses = 3, ToolPageStartsAtDepth = 128 };   // the last is added

// The index is the tool that is chosen, before and after; after a cancel it is what it was.
bool ChooseTool(std::string_view title, std::span<TToolRecord> tools, int& index, int page);
bool SelectToolFromLibrary(int& index, int last, int page);
bool OpenToolLibrary(int index, int page);
// A pointed one is marked for lines and letters that are cut as they were drawn, a cutter for parts, a ball nose for round edges, a drill or a
// cutter for holes; where a command has looked for it, the proposed one. The chosen one comes into the layer's row, and the layer's own takes its
// former row, unless that is used, too, or is one for every drawing.
bool ChooseToolOfLayer(std::string_view title, int layer, TToolUse wanted = ToolForLines, float room = AnyRoom);
bool ChooseToolForHoles(std::string_view title, int layer, float diameter);        // where none goes into them, a drill that does is marked
void ToolOfCurrentLayer();                                // or those of the paths in it
// For commands that can't do without a tool of the list, which opens by itself where that isn't complete. False: it still isn't, and the command
// ends. Asked before their dialog, they propose what fits the tool.
bool RequireTool(int number, int needs = NeedsEverything, TToolUse use = ToolForParts, float room = AnyRoom);
int PickToolOfDialog(int tool, int page);                 // ToolChooserHook

std::string_view PathKindPicture(int pathKind);
std::string_view DepthPassPicture(int mark);
