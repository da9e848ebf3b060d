// A smooth curve through points, and what makes its points fewer or rounder.
#pragma once
#include "store/curve_points.h"

struct TCurve {                               // goes through all points
    TVectorArray points;
    TVectorRecord before, after;              // handles: the curve's directions at its ends
    int divisions = CurveDivisions;           // lines for each segment
};
TCurve CurveThrough(TVectorArray points);     // at least three, with handles that go on as it bends at its ends
TVectorArray PointsOn(const TCurve& curve);   // with depths when all its points have one

TVectorArray WithCornersCut(const TVectorArray& points);      // every inner point becomes two, a third of the way along its segments
TVectorArray ThinnedOut(const TVectorArray& points, double tolerance);
