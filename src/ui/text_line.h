// How high a line of text in the dialog font is, rings and tails included. Whoever clips or clears one leaves it this room.
#pragma once

constexpr int TextAbove = 4, TextBelow = 10;   // a text placed at y covers y - TextAbove to y + TextBelow
constexpr int RowTop = 3;                      // a field's row of 16 pixels is cleared from here on, and its text begins there
constexpr int TextInRow = RowTop + TextAbove, RowBottom = TextInRow + TextBelow;
