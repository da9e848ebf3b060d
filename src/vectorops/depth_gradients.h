// Depths that change along lines.
#pragma once
#include <optional>
#include <string_view>

#include "services/vector_records.h"

// Evenly from one depth to the other, over the length in the plane. Nothing: it isn't one line that has a length.
std::optional<TVectorArray> RampedAlongPath(const TVectorArray& records, float startDepth, float endDepth);
bool RampDepthAlongPath(std::string_view file);           // asks for the depths; true when the file was changed

void RampDepthOfSelection();                  // 708
void ApplyLinearGradient3D();                 // 707
