#include "edit/construction.h"

#include "shell/services/not_built.h"

void DispatchConstructCommand(int) { NotBuilt("DispatchConstructCommand"); }
