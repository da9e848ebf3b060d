// A small window for the reference point of a text or a plate.
#pragma once
#include <optional>
#include <string_view>

// One of nine places on a grid: low 6 bits 12 left, 26 centre, 18 right; with 64 base line, 128 middle, 192 top.
std::optional<int> ChooseAlignment(std::string_view title, int alignment);       // none: cancelled
