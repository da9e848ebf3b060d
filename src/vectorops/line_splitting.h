// Lines cut wherever they cross each other, so that every piece can be picked by itself.
#pragma once
#include <optional>

#include "services/vector_records.h"

// Only contours are left, and points nearer than 0.002 mm to each other become one. Nothing: stopped by the user.
std::optional<TVectorArray> SplitLinesAtCrossings(const TVectorArray& records);
void SplitSelectionAtCrossings();             // 59
