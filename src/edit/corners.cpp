#include "edit/corners.h"

#include "shell/services/not_built.h"

void RoundCorner() { NotBuilt("RoundCorner"); }
