#include "edit/section_curve.h"

#include "shell/services/not_built.h"

void CutContourBetweenPoints() { NotBuilt("CutContourBetweenPoints"); }
