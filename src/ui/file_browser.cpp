#include "ui/file_browser.h"

#include "shell/services/not_built.h"

std::string BrowseLibrary(std::string_view, std::string_view) { NotBuilt("BrowseLibrary"); return {}; }
void OpenProjectList() { NotBuilt("OpenProjectList"); }
void CloseProjectList() { NotBuilt("CloseProjectList"); }
