// Two controllers want their paths prepared: one takes the drawing on its side, the other machines
// every contour around a cylinder as a panel of its own.
#pragma once
#include <string_view>

void RotatePathFile90(std::string_view source, std::string_view destination);    // counter-clockwise
void SplitIntoRotaryGroups(std::string_view path_file, float degrees_per_mm);    // in place
