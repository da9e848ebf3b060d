// Arcs that go on from the last point, and full circles.
#pragma once
#include "edit/open_contour.h"
#include "store/curve_points.h"

void DrawCircleThreePoints(TConstructionState& drawing);      // 98, 219
void DrawCircleTangent(TConstructionState& drawing);          // 99, 220
void DrawArcTwoPointsRadius(TConstructionState& drawing);     // 134
void DrawFullCircleCentreRadius(TConstructionState& drawing); // 100, 227
void RunArcMenu(TConstructionState& drawing);                 // 133

// What the typed numbers are; angles in degrees.
enum TArcValues { ArcRadiusStartSweep = 1, ArcRadiusStartEnd, ArcRadiusHeight };
void DrawArcFromLastPoint(TConstructionState& drawing, TArcValues values);

// From the end of the segment on, in its direction, to a point.
TArc TangentArc(const TVectorRecord& before, const TVectorRecord& last, const TVectorRecord& to);

// --- full turns, for circles and ellipses; negative radii begin on the other side ---
struct TEllipseShape { TVectorRecord centre; double radiusX = 0, radiusY = 0; };
TVectorArray EllipseOutline(const TEllipseShape& ellipse);
void AddEllipse(TConstructionState& drawing, const TEllipseShape& ellipse);
