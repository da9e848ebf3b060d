#include "edit/contour_split.h"

#include "shell/services/not_built.h"

void SplitContour() { NotBuilt("SplitContour"); }
void SplitContourAtPoint() { NotBuilt("SplitContourAtPoint"); }
void InsertPoint() { NotBuilt("InsertPoint"); }
void ClosePickedContour() { NotBuilt("ClosePickedContour"); }
