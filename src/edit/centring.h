// The selection centred on another contour, a box that guide lines catch, and the coordinates of a point as text.
#pragma once
#include <optional>

#include "services/vector_records.h"

void CentreOnPickedContour();                             // 703; there is a selection
std::optional<TExtentsRecord> InputPointWithPreview();    // a box, which stays drawn
bool EditPointCoordinates(TVectorRecord& point);          // "10 20 -2" in the status line; false: cancelled
