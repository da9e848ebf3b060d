// Cubic Bezier curves whose four points have heights. In records each is a start and four lines, the first at the start's place.
#pragma once
#include <span>

#include "services/vector_records.h"

TVectorArray WholeHeightCurves(std::span<const TVectorRecord> records);        // the others here count on that form
std::vector<TVectorArray> SampleHeightCurves(const TVectorArray& curves);      // the points of each, with their heights
void DrawHeightCurves(const TVectorArray& curves);         // a circle shows a height above 0, a square one below

// The view is drawn anew after each change. Heights are changed with point_tools.h.
void InputHeightCurves(TVectorArray& curves);
void MoveHeightCurvePoints(TVectorArray& curves);
void DeleteHeightCurve(TVectorArray& curves);
