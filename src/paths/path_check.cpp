#include "paths/path_check.h"

#include "shell/services/not_built.h"

TClassifiedContours ClassifyContours(const TVectorArray&) { NotBuilt("ClassifyContours"); return {}; }
bool ClassifyContoursToFiles(std::string_view, std::string_view, std::string_view, const TContourColours&) { NotBuilt("ClassifyContoursToFiles"); return false; }
TAreaScan ScanClosedContours(const TVectorArray&, int, bool, float) { NotBuilt("ScanClosedContours"); return {}; }
bool ContourTurnsPositive(const TVectorArray&) { NotBuilt("ContourTurnsPositive"); return false; }
void ShowContourOrientation(const TVectorArray&) { NotBuilt("ShowContourOrientation"); }
void PathCheckCommand() { NotBuilt("PathCheckCommand"); }
void DrawPathCheckMarks() { NotBuilt("DrawPathCheckMarks"); }
void SplitClosedAndOpenContours() { NotBuilt("SplitClosedAndOpenContours"); }
