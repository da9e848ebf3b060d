// The part of a contour between two picked points becomes something else, or nothing.
#pragma once

enum TReplacement { ReplaceByLine = 1, ReplaceByCorner = 2, ReplaceByArc = 3, ReplaceByNothing = 8, ReplaceByCurve = 13 };
void ReplaceElement(TReplacement kind);       // 614, 615, 616, 620, 611
