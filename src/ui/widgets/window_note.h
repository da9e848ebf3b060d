// What the user has to know while deciding, above all what can ruin a workpiece: a few lines in the window itself.
#pragma once
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

void DrawWindowNote(int x, int y, std::span<const std::string> lines);             // 16 pixels a line
std::string WithNote(std::string_view title, std::initializer_list<int> texts);    // the title of a parameter dialog that shows one
