#include "vectorops/arc_fitting.h"

#include "shell/services/not_built.h"

TVectorArray FitArcsInRecords(const TVectorArray& records, const TArcFitting&, const TRadiusFeedTable&) { NotBuilt("FitArcsInRecords"); return records; }
bool FitArcsInVectorFile(std::string_view, std::string_view, const TArcFitting&) { NotBuilt("FitArcsInVectorFile"); return false; }
bool CleanAndFitArcsInVectorFile(std::string_view, std::string_view, const TArcFitting&) { NotBuilt("CleanAndFitArcsInVectorFile"); return false; }
float ArcToleranceFactor(float) { NotBuilt("ArcToleranceFactor"); return 1; }
