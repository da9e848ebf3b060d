// The system's clipboard. Texts are in the program's own set.
#pragma once
#include <string>
#include <string_view>

#include "platform/canvas.h"

void setClipboardText(std::string_view text);
std::string clipboardText();
void setClipboardPicture(const Canvas& picture);
Canvas clipboardPicture();                 // empty when it holds none
