// Pictures by name: icons of commands and buttons, and the drawings that explain the lines of a dialog. They are
// kept as outlines, so that they are crisp at any size, and drawn over what is there: no colour needs replacing.
// Names ignore case; a name without a picture draws nothing.
#pragma once
#include <span>
#include <string_view>

#include "platform/outline_picture.h"

void DrawNamedBitmap(int x, int y, int width, int height, std::string_view name, int opacity = 255);
bool HasNamedBitmap(std::string_view name);

// The same for a picture that is made on the spot. The shapes count in pixels from x, y.
void DrawSmoothShapes(int x, int y, int width, int height, std::span<const TOutlineShape> shapes);
