#include "paths/path_optimisation.h"

#include "shell/services/not_built.h"

bool OptimisePaths(std::string_view, const TPathThinning&) { NotBuilt("OptimisePaths"); return false; }
bool OptimisePathsShown(std::string_view, int, float) { NotBuilt("OptimisePathsShown"); return false; }
bool OptimisePathsFine(std::string_view, float) { NotBuilt("OptimisePathsFine"); return false; }
bool OptimiseAndTestCrossings(std::string_view, float) { NotBuilt("OptimiseAndTestCrossings"); return false; }
void OptimisePathsCommand() { NotBuilt("OptimisePathsCommand"); }
int OptimisePathsDialog() { NotBuilt("OptimisePathsDialog"); return 0; }
bool SnapPathsToGrid(std::string_view, int, float) { NotBuilt("SnapPathsToGrid"); return false; }
bool SmoothShortSegments(std::string_view, float) { NotBuilt("SmoothShortSegments"); return false; }
void RemoveClosePoints(TVectorArray&, float) { NotBuilt("RemoveClosePoints"); }
