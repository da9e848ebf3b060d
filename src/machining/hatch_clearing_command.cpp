#include "machining/hatch_clearing_command.h"

#include "shell/services/not_built.h"

void HatchClearingCommand() { NotBuilt("HatchClearingCommand"); }
