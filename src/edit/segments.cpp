#include "edit/segments.h"

#include "shell/services/not_built.h"

void RunVectorBandMenu() { NotBuilt("RunVectorBandMenu"); }
