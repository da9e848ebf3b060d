#include "ui/forms/welcome.h"

#include "shell/services/not_built.h"

void RunStartDialog() { NotBuilt("RunStartDialog"); }
