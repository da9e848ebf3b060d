// Offsets there and back, which round the corners that they pass.
// What fails is left in ErrorCode, and nothing comes back; 100: there is no room for any.
#pragma once
#include "services/vector_records.h"

TVectorArray OffsetAndReturn(const TVectorArray& contours, float distance, float roundingAngle);      // to the left, and twice as far to the right
// Each contour by itself, its inner and its outer corners. ErrorCode 1: one isn't closed, and the user was told.
TVectorArray RoundContoursEach(const TVectorArray& contours, float radius, float roundingAngle);
