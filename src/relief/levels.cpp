#include "relief/levels.h"

#include "shell/services/not_built.h"

int RawLevelOfDepth(const TReliefHeader&, float, bool) { NotBuilt("RawLevelOfDepth"); return {}; }
TVectorArray TraceReliefLevel(const TReliefGrid&, int) { NotBuilt("TraceReliefLevel"); return {}; }
void ReliefOutlineToVectors() { NotBuilt("ReliefOutlineToVectors"); }
void ReliefHeightPickLine() { NotBuilt("ReliefHeightPickLine"); }
void LevelCurvesMenu() { NotBuilt("LevelCurvesMenu"); }
