// A section of a contour as a smooth curve, which the user shapes by its points.
#pragma once
#include "shell/services/vector_records.h"

void CutContourBetweenPoints();               // 649
