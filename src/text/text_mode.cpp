#include "text/text_mode.h"

#include "shell/services/not_built.h"

void RunTextMode(int) { NotBuilt("RunTextMode"); }
