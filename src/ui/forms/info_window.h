// A window that shows lines of text, and how such lines are drawn anywhere. Their first character may mark them:
// "!" a heading, "|" in the second highlight colour, "%" in the fixed-pitch font, "&name width height" a named picture.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"

using TInfoLines = std::vector<std::string>;
constexpr int InfoLineHeight = 19;

struct TInfoSize { int width = 0, height = 0; };
TInfoSize SizeOfInfoLines(const TInfoLines& lines);
void DrawInfoLines(TCanvas& canvas, int x, int y, const TInfoLines& lines);

void ShowInfoWindow(std::string_view title, const TInfoLines& lines);
