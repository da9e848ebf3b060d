#include "machining/radius_correction.h"

#include "shell/services/not_built.h"

void LayerCorrectionCommand() { NotBuilt("LayerCorrectionCommand"); }
