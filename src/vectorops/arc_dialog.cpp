#include "vectorops/arc_dialog.h"

#include "shell/services/not_built.h"

bool RunRadiusPictureDialog(float&, float&, float&) { NotBuilt("RunRadiusPictureDialog"); return false; }
