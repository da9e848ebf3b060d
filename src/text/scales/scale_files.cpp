#include "text/scales/scale_files.h"

#include "shell/services/not_built.h"

void RunScaleGenerator(TScaleKind) { NotBuilt("RunScaleGenerator"); }
