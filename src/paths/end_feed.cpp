#include "paths/end_feed.h"

#include "shell/services/not_built.h"

void ReduceFeedAtContourEnd(TVectorArray&, float, const TToolRecord&) { NotBuilt("ReduceFeedAtContourEnd"); }
bool MarkTabAtContourEnd(TVectorArray&, float, float) { NotBuilt("MarkTabAtContourEnd"); return false; }
void MoveStartToTopPoint(TVectorArray&) { NotBuilt("MoveStartToTopPoint"); }
bool AddHatchFill(TVectorArray&, int, float) { NotBuilt("AddHatchFill"); return false; }
