#include "paths/spirals.h"

#include "shell/services/not_built.h"

bool AppendSpiral(std::string_view, const TSpiral&) { NotBuilt("AppendSpiral"); return false; }
bool AppendCircleClearing(std::string_view, const TCircleClearing&) { NotBuilt("AppendCircleClearing"); return false; }
bool AppendRadialClearing(std::string_view, const TRadialClearing&) { NotBuilt("AppendRadialClearing"); return false; }
