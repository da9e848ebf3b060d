// The system's clipboard. Texts are in the program's own set.
#pragma once
#include <string>
#include <string_view>

#include "platform/canvas.h"

void SetClipboardText(std::string_view text);
std::string ClipboardText();
std::string ClipboardUtf8();                   // with the characters that the program's set lacks
void SetClipboardPicture(const TCanvas& picture);
TCanvas ClipboardPicture();                 // empty when it holds none
