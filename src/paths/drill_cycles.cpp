#include "paths/drill_cycles.h"

#include "shell/services/not_built.h"

void AppendDrillHole(TVectorArray&, float, float, const TToolRecord&, const TDrillCycle&) { NotBuilt("AppendDrillHole"); }
