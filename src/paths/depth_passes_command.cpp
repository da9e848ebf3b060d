#include "paths/depth_passes_command.h"

#include "shell/services/not_built.h"

void CutDepthPassesCommand() { NotBuilt("CutDepthPassesCommand"); }
bool CutDepthPassesOfPath() { NotBuilt("CutDepthPassesOfPath"); return false; }
