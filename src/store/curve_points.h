// Curves as lines. Arcs follow ArcResolution, Bezier curves and splines have a given number of lines.
// What is appended begins after the curve's first point, which the caller has, and ends on its last.
#pragma once
#include <span>

#include "services/drawing_state.h"
#include "services/vector_records.h"

struct TArc { double radius = 0, start = 0, sweep = 0; };          // radians, positive counter-clockwise

TArc ArcThrough3Points(const TVectorRecord& from, const TVectorRecord& by, const TVectorRecord& to);   // a straight line has no sweep
TArc ArcFromCentre(const TVectorRecord& from, const TVectorRecord& to, const TVectorRecord& centre);   // the shorter way
TVectorRecord ArcEndPoint(const TVectorRecord& from, const TArc& arc);
TVectorRecord ArcExtensionPoint(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c, bool atStart);   // a degree beyond the arc

// An arc or a piece of an ellipse that starts at from and keeps its z.
void ArcToPoints(TVectorArray& out, const TVectorRecord& from, double radiusX, double radiusY, double start, double sweep);
void ArcToPoints(TVectorArray& out, const TVectorRecord& from, const TArc& arc);
// For drawing tools: at least 10 lines, no doubled points.
void ArcToPointsDistinct(TVectorArray& out, const TVectorRecord& from, double radiusX, double radiusY, double start, double sweep);
TVectorArray EllipseInBoxToPoints(const TExtentsRecord& box);      // a closed contour

// Two to five control points, the first one is where the curve begins.
void BezierToPoints(TVectorArray& out, std::span<const TVectorRecord> controls, int steps);
void BezierToPoints3D(TVectorArray& out, std::span<const TVectorRecord> controls, int steps);    // kind 12 with z

// The spline of fonts and imports: no control point gives a line, one a quadratic Bezier curve, more a
// B-spline of growing order. Each of its pieces becomes steps lines.
void SplineToPoints(TVectorArray& out, const TVectorRecord& from, std::span<const TVectorRecord> controls, const TVectorRecord& to, int steps);

// A smooth curve through all points, in x, y and z. Before and after lie beyond its ends and give its directions there.
void CurveThroughPoints(TVectorArray& out, const TVectorRecord& before, std::span<const TVectorRecord> points, const TVectorRecord& after, int steps);
