// A text that is marked in its field: the first character replaces it, every other key goes on with it.
#pragma once
#include <string>
#include <string_view>

int EditMarkedText(int column, int row, int width, int kind, std::string& text);       // otherwise as EditTextField

// In the status line what was refused is marked.
void MarkStatusInput(std::string_view text);
bool TakeInputMark();                          // for a field that goes on with such a text
