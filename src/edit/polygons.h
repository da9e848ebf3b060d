// Rectangles, polygons, stars, and the shapes that a dialog describes.
#pragma once
#include "edit/open_contour.h"

enum TRectangleMode { RectangleCentreCorner = 0, RectangleCentreSize = 1, RectangleCornerSize = 2, RectangleTwoCorners = 3 };
void DrawRectangle(TConstructionState& drawing, TRectangleMode mode);

enum TPolygonVariant { PolygonOuterCorner = 1, PolygonOuterSide, PolygonInnerCorner, PolygonInnerSide };   // which circle is given, what lies at the angle
void DrawPolygonOnCircle(TConstructionState& drawing, TPolygonVariant variant);

void DrawStar(TConstructionState& drawing);                   // 122
void DrawSlotHole(TConstructionState& drawing);               // 136
void RunPolygonMenu(TConstructionState& drawing);             // 132
