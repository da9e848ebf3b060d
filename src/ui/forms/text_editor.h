// A window to look at and change a text file. Files are Windows-1252 with CR LF, or UTF-8 as platform/text.h says.
#pragma once
#include <string>
#include <string_view>
#include <vector>

// True when the user changed the text, even if he then threw the changes away. Width in characters, lines 0: full height.
// The text cursor begins behind so many characters.
bool EditTextFile(std::string_view file, int width = 75, int lines = 0, int cursor = 0);

std::vector<std::string> SplitAtChar(std::string_view text, char separator);       // at most 41 parts; none behind a final separator
