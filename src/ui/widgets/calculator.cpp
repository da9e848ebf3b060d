#include "ui/widgets/calculator.h"

#include "shell/services/not_built.h"

std::string PocketCalculator() { NotBuilt("PocketCalculator"); return {}; }
void UpdateMainCaption(float) { NotBuilt("UpdateMainCaption"); }
