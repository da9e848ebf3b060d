#include "vectorops/contour_transform.h"

#include "shell/services/not_built.h"

TVectorArray TransformContours(const TVectorArray&, int, float) { NotBuilt("TransformContours"); return {}; }
TVectorArray TransformInSteps(const TVectorArray&, int, float) { NotBuilt("TransformInSteps"); return {}; }
bool TransformVectorFile(std::string_view, std::string_view, int, float) { NotBuilt("TransformVectorFile"); return false; }
TVectorArray FilterSegments(const TVectorArray&, const TVectorArray&, float) { NotBuilt("FilterSegments"); return {}; }
bool FilterSegmentsAgainstFile(std::string_view, std::string_view, std::string_view, float) { NotBuilt("FilterSegmentsAgainstFile"); return false; }
