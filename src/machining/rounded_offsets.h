// Offsets of contours in memory, and offsets there and back, which round the corners that they pass.
// What fails is left in ErrorCode, and nothing comes back; 100: there is no room for any.
#pragma once
#include "services/vector_records.h"

// To the left of the contours for a positive distance, to the right for a negative one. The angle is in degrees: outer
// corners that turn less stay sharp.
TVectorArray OffsetBy(const TVectorArray& contours, float distance, float roundingAngle);

TVectorArray OffsetAndReturn(const TVectorArray& contours, float distance, float roundingAngle);      // to the left, and twice as far to the right
// Each contour by itself, its inner and its outer corners. ErrorCode 1: one isn't closed, and the user was told.
TVectorArray RoundContoursEach(const TVectorArray& contours, float radius, float roundingAngle);
