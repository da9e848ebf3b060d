#include "vectorops/arc_fitting.h"

#include "shell/services/not_built.h"

void FitArcsInVectorFile(std::string_view, std::string_view, int, float, float, float) { NotBuilt("FitArcsInVectorFile"); }
