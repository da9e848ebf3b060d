#include "edit/contour_corners.h"

#include "shell/services/not_built.h"

void ExtendToCorner() { NotBuilt("ExtendToCorner"); }
void SplitAtIntersection() { NotBuilt("SplitAtIntersection"); }
void SplitVector() { NotBuilt("SplitVector"); }
void ReplaceContourByShape(TContourShape) { NotBuilt("ReplaceContourByShape"); }
