// Small windows in which the options of a text are chosen.
#pragma once
#include <string_view>

// One of nine places on a grid: low 6 bits 12 left, 26 centre, 18 right; with 64 base line, 128 middle, 192 top.
// When cancelled it stays as it was.
int ChooseAlignment(std::string_view title, int alignment);
