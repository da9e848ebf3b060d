#include "tools/tool_type_chooser.h"

#include "shell/services/not_built.h"

std::optional<TToolRecord> ChooseToolType(int, int) { NotBuilt("ChooseToolType"); return {}; }
