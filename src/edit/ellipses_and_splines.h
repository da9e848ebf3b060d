// Ellipses, circles by their diameter, and smooth curves through points.
#pragma once
#include "edit/open_contour.h"

void DrawEllipseCentreRadii(TConstructionState& drawing);     // 96, 234
void DrawEllipseByDragging(TConstructionState& drawing);      // 97, 235: in the box between two corners
void DrawFullCircleByDragging(TConstructionState& drawing);   // 101, 228
void DrawSpline(TConstructionState& drawing);                 // 95, 218
