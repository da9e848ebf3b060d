#include "edit/path_view_3d.h"

#include "shell/services/not_built.h"

bool ShowPaths3D(int) { NotBuilt("ShowPaths3D"); return false; }
