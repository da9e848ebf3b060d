// Pictures by name: icons of commands and buttons, and the drawings that explain the lines of a dialog. They are
// kept as outlines, so that they are crisp at any size, and drawn over what is there: no colour needs replacing.
// Names ignore case; a name without a picture draws nothing.
#pragma once
#include <string_view>

void DrawNamedBitmap(int x, int y, int width, int height, std::string_view name, int opacity = 255);
bool HasNamedBitmap(std::string_view name);
