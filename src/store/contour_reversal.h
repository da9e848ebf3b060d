// Contours run the other way round. Lines with depths of their own keep them, a group's shapes stay what they are,
// and whatever is no contour stays where it is. Tool paths are left alone: backwards, a ramp would plunge.
#pragma once
#include "services/vector_records.h"

bool ReverseEachContour(TVectorArray& records);           // false: there were tool paths
