// The selection centred on another contour, and the coordinates of a point as text.
#pragma once
#include "services/vector_records.h"

void CentreOnPickedContour();                             // 703; there is a selection
bool EditPointCoordinates(TVectorRecord& point);          // "10 20 -2" in the status line; false: cancelled
