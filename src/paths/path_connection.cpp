#include "paths/path_connection.h"

#include "shell/services/not_built.h"

bool (*MarkContourCrossingsProc)(std::string_view file, bool redraw) = nullptr;
bool (*ContoursCrossProc)(std::string_view file) = nullptr;

int ChainPathEnds(std::string_view, std::string_view, const TPathJoin&) { NotBuilt("ChainPathEnds"); return 0; }
int ConnectPathsIterative(std::string_view, const TPathJoin&, float) { NotBuilt("ConnectPathsIterative"); return 0; }
bool ConnectPaths(std::string_view, int, bool, float) { NotBuilt("ConnectPaths"); return false; }
bool CloseFileContours(std::string_view) { NotBuilt("CloseFileContours"); return false; }
bool SplitClosedAndOpenPaths(std::string_view, std::string_view, std::string_view, bool) { NotBuilt("SplitClosedAndOpenPaths"); return false; }
void ConnectPathsCommand() { NotBuilt("ConnectPathsCommand"); }
void RepairLayerContours() { NotBuilt("RepairLayerContours"); }
void PathCheckMenu() { NotBuilt("PathCheckMenu"); }
void ClearCrossingMarks() { NotBuilt("ClearCrossingMarks"); }
