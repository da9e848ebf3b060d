#include "paths/holes.h"

#include "shell/services/not_built.h"

bool AppendHoleAtPoint(const TVectorRecord&, const TToolRecord&, int, float, float) { NotBuilt("AppendHoleAtPoint"); return false; }
bool AppendSpiralDrillAtPoint(const TVectorRecord&, const TToolRecord&, int, float, float, bool, float) { NotBuilt("AppendSpiralDrillAtPoint"); return false; }
bool AppendCountersinkAtPoint(const TVectorRecord&, const TToolRecord&, int, const TCountersink&, float) { NotBuilt("AppendCountersinkAtPoint"); return false; }
