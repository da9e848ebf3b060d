#include "paths/spirals.h"

#include "shell/services/not_built.h"

bool AppendSpiral(TVectorArray&, const TSpiral&) { NotBuilt("AppendSpiral"); return false; }
bool AppendCircleClearing(TVectorArray&, const TCircleClearing&) { NotBuilt("AppendCircleClearing"); return false; }
bool AppendRadialClearing(TVectorArray&, const TRadialClearing&) { NotBuilt("AppendRadialClearing"); return false; }
