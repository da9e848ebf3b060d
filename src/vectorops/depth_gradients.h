// Depths that change along lines.
#pragma once
#include <optional>

#include "services/vector_records.h"

// Evenly from one depth to the other, over the length in the plane. Nothing: it isn't one line that has a length.
std::optional<TVectorArray> RampedAlongPath(const TVectorArray& records, float startDepth, float endDepth);
std::optional<TVectorArray> RampDepthAlongPath(const TVectorArray& records);              // asks for the depths, and may refuse

void RampDepthOfSelection();                  // 708
void ApplyLinearGradient3D();                 // 707
