#include "paths/holes.h"

#include "shell/services/not_built.h"

bool AppendHoleAtPoint(TVectorArray&, const TVectorRecord&, const TToolRecord&, float, float) { NotBuilt("AppendHoleAtPoint"); return false; }
bool AppendSpiralDrillAtPoint(TVectorArray&, const TVectorRecord&, const TToolRecord&, float, float, bool, float) { NotBuilt("AppendSpiralDrillAtPoint"); return false; }
bool AppendCountersinkAtPoint(TVectorArray&, const TVectorRecord&, const TToolRecord&, const TCountersink&, float) { NotBuilt("AppendCountersinkAtPoint"); return false; }
bool AppendHole(TVectorArray&, float, float, const TToolRecord&, const THolePasses&) { NotBuilt("AppendHole"); return false; }
