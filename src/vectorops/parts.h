// A drawing as parts that are cut out of the plate: each an outer contour with all that lies within it.
#pragma once
#include <vector>

#include "services/vector_records.h"

// Every contour is in one part, in the order of the drawing; a line or drill mark that lies in none is a part itself.
// The shapes of a group stay together. Closed contours are oriented.
std::vector<TVectorArray> BuildNestingParts(const TVectorArray& records);

// The same for a layer that may hold tool paths. Each of their parts is a path of its own, with a copy of the header.
std::vector<TVectorArray> PartsOfLayer(const TVectorArray& records);
