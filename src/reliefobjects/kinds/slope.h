// The slope object: inside its contours a plane through three points, or a ruled surface through four.
#pragma once

void CreateFourPointSlope();
