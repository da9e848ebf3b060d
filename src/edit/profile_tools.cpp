#include "edit/profile_tools.h"

#include "shell/services/not_built.h"

void RunPolygonDrawMenu() { NotBuilt("RunPolygonDrawMenu"); }
bool CopyProfileToVectorFile(std::string_view, std::string_view) { NotBuilt("CopyProfileToVectorFile"); return false; }
std::string ChooseProjectProfile(std::string_view) { NotBuilt("ChooseProjectProfile"); return {}; }
void ChooseImportOrExportGraphic() { NotBuilt("ChooseImportOrExportGraphic"); }
