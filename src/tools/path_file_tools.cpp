#include "tools/path_file_tools.h"

#include "shell/services/not_built.h"

std::vector<TPathTool> CollectPathTools(const TVectorArray&) { NotBuilt("CollectPathTools"); return {}; }
void EditPathFileTools(std::string_view) { NotBuilt("EditPathFileTools"); }
bool EditOneTool(TToolRecord&) { NotBuilt("EditOneTool"); return false; }
int ChooseToolOrderKey() { NotBuilt("ChooseToolOrderKey"); return 0; }
void OrderPathsByTool(std::string_view, int) { NotBuilt("OrderPathsByTool"); }
void ChooseToolOrderAndSort(std::string_view) { NotBuilt("ChooseToolOrderAndSort"); }
