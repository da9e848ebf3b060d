// A section of a contour as a smooth curve, which the user shapes by its points.
#pragma once

void CutContourBetweenPoints();               // 649
