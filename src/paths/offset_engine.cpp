#include "paths/offset_engine.h"

#include "shell/services/not_built.h"

bool OffsetContours(std::string_view, const TOffsetSettings&) { NotBuilt("OffsetContours"); return false; }
float OffsetTolerance(const TExtentsRecord&, float) { NotBuilt("OffsetTolerance"); return 0; }
float OffsetToleranceOfDistance(float) { NotBuilt("OffsetToleranceOfDistance"); return 0; }
