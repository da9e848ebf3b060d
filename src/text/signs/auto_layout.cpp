#include "text/signs/auto_layout.h"

#include "shell/services/not_built.h"

void RunAutomaticSignDialog() { NotBuilt("RunAutomaticSignDialog"); }
