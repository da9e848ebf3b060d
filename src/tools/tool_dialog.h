// The dialog in which tools are chosen and edited, for the tool table and for tables of others. Tables change only
// when it is left with OK.
#pragma once
#include <span>
#include <string_view>

#include "services/tool_record.h"

enum TToolPage { ToolPagePlain = 0, ToolPageInfeeds = 1, ToolPageDrilling = 2, ToolPageDepthPasses = 3, ToolPageStartsAtDepth = 128 };   // the last is added

// The index is the tool that is chosen, before and after; after a cancel it is what it was.
bool ChooseTool(std::string_view title, std::span<TToolRecord> tools, int& index, int page);
bool SelectToolFromLibrary(int& index, int last, int page);
bool OpenToolLibrary(int index, int page);
void ToolOfCurrentLayer();                                // or those of the paths in it
int PickToolOfDialog(int tool, int page);                 // ToolChooserHook

std::string_view PathKindPicture(int pathKind);
std::string_view DepthPassPicture(int mark);
