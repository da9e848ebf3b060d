#include "paths/layer_depths.h"

#include "shell/services/not_built.h"

void CutLayerDepths(bool) { NotBuilt("CutLayerDepths"); }
