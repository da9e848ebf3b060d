#include "shell/services/command_names.h"

#include "shell/services/not_built.h"

std::string_view CommandNameOf(int) { NotBuilt("CommandNameOf"); return {}; }
bool ActsOnSelection(int) { NotBuilt("ActsOnSelection"); return {}; }
