// Small closed outlines that patterns stamp and the rotation band sweeps. Lengths are millimetres, angles radians.
#pragma once
#include "services/vector_records.h"

struct TShapePlace { float x = 0, y = 0, radiusX = 1, radiusY = 1; };

enum TPlacementShape {
    PlacedRectangle = 0,
    PlacedTriangle = 1,                       // to 8: polygons of 3 to 10 sides
    PlacedStar = 9,                           // to 16: stars of 3 to 10 points
    PlacedEllipse = 17,
    PlacedRing = 18,
};
TVectorArray BuildPlacementShape(int shape, const TShapePlace& place);     // empty for another number, or a radius below 0.01

struct TPolygonForm {
    double startAngle = 0;
    bool onEdge = false;                      // an edge lies at the bottom, not a corner at the start angle
    bool edgesTouch = false;                  // the radii, in place of the corners
};
TVectorArray BuildRegularPolygon(int sides, const TShapePlace& place, const TPolygonForm& form = {});
// A star or ring is empty when its notch or width is as deep as a radius.
TVectorArray BuildStarOutline(int points, const TShapePlace& place, float notchDepth, double startAngle = 0);
TVectorArray BuildRingOutline(const TShapePlace& place, float ringWidth);                // 0: the ellipse alone
TVectorArray BuildEightPointStar(const TVectorRecord& centre, float scale);
TVectorArray BuildTriangleOutline(const TVectorRecord& centre, float halfBase, float apexY, float angle);
