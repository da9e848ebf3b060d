// What the dialogs and commands of the relief share: small texts on the screen, and a distance measured with the mouse.
#pragma once
#include <string>
#include <string_view>

float MeasureDistance();                      // between two points that the user picks; 0 when cancelled

void DrawLabelAtCell(int column, int row, std::string_view text, int textColor, int background);
void DrawTextSmall(int x, int y, std::string_view text);
void DrawTextRightAligned(int x, int y, std::string_view text);
void DrawInfoPanel(int x1, int y1, int x2, std::string_view title, int y2);
std::string BooleanText(int value);           // yes for 1, no for 0
