#include "formats/import_export.h"

#include "shell/services/not_built.h"

void OpenCommandLineFile(std::string_view) { NotBuilt("OpenCommandLineFile"); }
