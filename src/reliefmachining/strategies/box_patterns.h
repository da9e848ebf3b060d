// Patterns that fill a rectangle, which has to have an area. The step has to be above 0.
#pragma once
#include "reliefmachining/strategies/plane_pattern.h"

enum TStrokeOrder { SingleStrokes, Meander };
enum TReach { ToEllipse, ToEdge };            // of the rectangle: the largest ellipse in it, or all of it
enum TSlant { Upwards, Downwards };

TVectorArray Rows(const TPlanePattern& pattern, const TPatternBox& box, TStrokeOrder order);
TVectorArray Columns(const TPlanePattern& pattern, const TPatternBox& box, TStrokeOrder order);
TVectorArray RowPairs(const TPlanePattern& pattern, const TPatternBox& box);             // from both edges
TVectorArray SlantedRows(const TPlanePattern& pattern, const TPatternBox& box, TSlant slant);
TVectorArray RectangleSpiral(const TPlanePattern& pattern, const TPatternBox& box);
TVectorArray Rectangles(const TPlanePattern& pattern, const TPatternBox& box);
TVectorArray RoundSpiral(const TPlanePattern& pattern, const TPatternBox& box, TReach reach);
TVectorArray Rays(const TPlanePattern& pattern, const TPatternBox& box, TReach reach, TStrokeOrder order);
TVectorArray Circles(const TPlanePattern& pattern, const TPatternBox& box);
TVectorArray CircleSpiral(const TPlanePattern& pattern, const TPatternBox& box);         // in the circle through its corners

TVectorArray OutlinePath(const TPatternBox& box, bool ellipse);
