#include "paths/ramps_and_tabs.h"

#include "shell/services/not_built.h"

bool AppendDepthPasses(TVectorArray&, const TVectorArray&, const TVectorArray&, const TRampedPasses&) { NotBuilt("AppendDepthPasses"); return false; }
TVectorArray BuildEntryRamp(const TVectorArray&, const TEntryRamp&) { NotBuilt("BuildEntryRamp"); return {}; }
void AppendFlatPass(TVectorArray&, const TVectorArray&, float) { NotBuilt("AppendFlatPass"); }
