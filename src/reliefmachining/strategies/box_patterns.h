// Rectangles filled with rows, columns, spirals, rays or rings. The step has to be above 0.
//   H V    rows, columns as one meander          I h, W v   rows, columns as single strokes
//   K L    spiral in the ellipse, in all of it   M N, O P   rays to the ellipse, to the edge; M and O as one meander
//   R      rectangle spiral                      S          pairs of rows from both edges
//   k t    circles, rectangles                   r s        slanted rows from the top, from the bottom
#pragma once
#include "reliefmachining/strategies/plane_pattern.h"

TVectorArray BoxPatternPaths(const TPlanePattern& pattern, const TPatternBox& box);      // nothing for other letters
TVectorArray CircleSpiralPaths(const TPlanePattern& pattern, const TPatternBox& box);    // in the circle through its corners
TVectorArray OutlinePath(const TPatternBox& box, bool ellipse);
