#include "vectorops/plate_dialog.h"

#include "shell/services/not_built.h"

void RunPlateDialog() { NotBuilt("RunPlateDialog"); }
