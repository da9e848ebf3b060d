#include "relief/filters.h"

#include "shell/services/not_built.h"

void ApplyReliefFilter(TReliefFilter) { NotBuilt("ApplyReliefFilter"); }
void ReliefFilterMenu() { NotBuilt("ReliefFilterMenu"); }
void ReliefBlurTwoPass() { NotBuilt("ReliefBlurTwoPass"); }
void ReliefDifferenceMenu() { NotBuilt("ReliefDifferenceMenu"); }
void MedianFilterReliefGrid(TReliefGrid&) { NotBuilt("MedianFilterReliefGrid"); }
void RoundToSteps(TReliefGrid&, float) { NotBuilt("RoundToSteps"); }
