// Shapes that touch each other, taken apart into single lines: where more than two of them end, any could go on.
#pragma once
#include <cstddef>
#include <vector>

#include "services/vector_records.h"

// Takes them out of the lines, each closed. The edge between two tiles belongs to both, so it counts how often each line was drawn.
// Where lines would be left over, these divide what lies within their outline or lead away from it, and only the outline is taken.
// Stopped by goesOn it gives some of them.
std::vector<TVectorArray> TakeTouchingShapes(TVectorArray& lines, const std::vector<int>& timesDrawn, bool (*goesOn)(size_t step) = nullptr);
