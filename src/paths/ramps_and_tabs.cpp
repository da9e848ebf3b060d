#include "paths/ramps_and_tabs.h"

#include "shell/services/not_built.h"

bool AppendDepthPasses(std::string_view, std::string_view, std::string_view, const TRampedPasses&) { NotBuilt("AppendDepthPasses"); return false; }
