#include "store/projects.h"

#include "shell/services/not_built.h"

bool SaveProject() { NotBuilt("SaveProject"); return false; }
void OpenProject() { NotBuilt("OpenProject"); }
void CloseProjectPrompt() { NotBuilt("CloseProjectPrompt"); }
bool WriteProjectFile(std::string_view) { NotBuilt("WriteProjectFile"); return false; }
bool ExtractProjectFile(std::string_view) { NotBuilt("ExtractProjectFile"); return false; }
std::string ReadProjectNote(std::string_view) { NotBuilt("ReadProjectNote"); return {}; }
