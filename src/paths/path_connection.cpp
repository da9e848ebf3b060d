#include "paths/path_connection.h"

#include "shell/services/not_built.h"

bool (*MarkContourCrossingsProc)(std::string_view file, bool redraw) = nullptr;
bool (*ContoursCrossProc)(std::string_view file) = nullptr;

TChainedPaths ChainPathEnds(const TVectorArray&, const TPathJoin&) { NotBuilt("ChainPathEnds"); return {}; }
TChainedPaths ConnectPathsIterative(const TVectorArray&, TPathJoin, float) { NotBuilt("ConnectPathsIterative"); return {}; }
bool ConnectPaths(std::string_view, int, bool, float) { NotBuilt("ConnectPaths"); return false; }
bool CloseFileContours(std::string_view) { NotBuilt("CloseFileContours"); return false; }
void ConnectPathsCommand() { NotBuilt("ConnectPathsCommand"); }
void RepairLayerContours() { NotBuilt("RepairLayerContours"); }
void PathCheckMenu() { NotBuilt("PathCheckMenu"); }
void ClearCrossingMarks() { NotBuilt("ClearCrossingMarks"); }
