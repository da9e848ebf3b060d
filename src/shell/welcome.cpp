#include "shell/welcome.h"

#include "shell/services/not_built.h"

void RunStartDialog() { NotBuilt("RunStartDialog"); }
