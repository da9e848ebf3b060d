#include "shell/main_loop.h"

#include "shell/services/not_built.h"


void RunMainLoop() { NotBuilt("RunMainLoop"); }
void DispatchCommand() { NotBuilt("DispatchCommand"); }
