// Contours run the other way round. Lines with depths of their own keep them, a group's shapes stay what they are,
// and whatever is no contour stays where it is. Tool paths, ramps and passes are left alone: backwards, they would begin deep.
#pragma once
#include "services/vector_records.h"

bool ReverseEachContour(TVectorArray& records);           // false: some had to stay as they were
// After a mirror, so that closed contours keep their turning sense, and threads, which lie in tool paths, stay right-handed. Relief
// objects stay: heights run along their contours.
bool ReverseMirroredContours(TVectorArray& records);
TVectorArray ReversedShape(TVectorArray shape);           // a single one, whatever it is
