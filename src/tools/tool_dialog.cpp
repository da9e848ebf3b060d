#include "tools/tool_dialog.h"

#include "shell/services/not_built.h"

bool ChooseTool(std::string_view, std::span<TToolRecord>, int&, int) { NotBuilt("ChooseTool"); return false; }
bool SelectToolFromLibrary(int&, int, int) { NotBuilt("SelectToolFromLibrary"); return false; }
bool OpenToolLibrary(int, int) { NotBuilt("OpenToolLibrary"); return false; }
void ToolOfCurrentLayer() { NotBuilt("ToolOfCurrentLayer"); }
int PickToolOfDialog(int tool, int) { NotBuilt("PickToolOfDialog"); return tool; }
std::string_view PathKindPicture(int) { NotBuilt("PathKindPicture"); return {}; }
std::string_view DepthPassPicture(int) { NotBuilt("DepthPassPicture"); return {}; }
