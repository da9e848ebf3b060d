// Contours run the other way round. Lines with depths of their own keep them, a group's shapes stay what they are,
// and whatever is no contour stays where it is. Tool paths, ramps and passes are left alone: backwards, they would begin deep.
#pragma once
#include <span>

#include "store/layer_files.h"

bool ReverseEachContour(TVectorArray& records);           // false: some had to stay as they were
// After a mirror, so that closed contours keep their turning sense, in tool paths of level rounds, too, and threads stay right-handed.
// Relief objects stay: heights run along their contours.
bool ReverseMirroredContours(TVectorArray& records);
bool Mirrors(std::span<const TPointTransform> way);       // all of it together
TVectorArray ReversedShape(TVectorArray shape);           // a single one, whatever it is
