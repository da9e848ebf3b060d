#include "machining/mill_path.h"

#include "shell/services/not_built.h"

void MillPathCommand() { NotBuilt("MillPathCommand"); }
