#include "edit/crossing_marks.h"

#include "shell/services/not_built.h"

bool MarkContourCrossings(std::string_view, bool) { NotBuilt("MarkContourCrossings"); return false; }
bool ContoursCross(std::string_view) { NotBuilt("ContoursCross"); return false; }
TCrossings FindCrossings(const TVectorArray&, bool) { NotBuilt("FindCrossings"); return {}; }
void ReduceContourPoints(TVectorArray&) { NotBuilt("ReduceContourPoints"); }
void ReduceContourPointsInFile(std::string_view) { NotBuilt("ReduceContourPointsInFile"); }
