// A modal window that shows lines of text, some of them marked by their first character: "!" highlighted,
// "|" in the second highlight colour, "%" in the fixed-pitch font, "&name width height" a named picture.
#pragma once
#include <string>
#include <string_view>
#include <vector>

void ShowInfoWindow(std::string_view title, const std::vector<std::string>& lines);
