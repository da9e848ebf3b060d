// Makes a vector font of an installed TrueType or OpenType font. The curves stay curves.
#pragma once
#include <string_view>

struct TOutlineFont;                                  // platform/outlines.h

void ImportTrueTypeFont();                            // asks for the font and leads through the import
bool ConvertTrueTypeFont(const TOutlineFont& font, std::string_view hzeName);     // makes the new font current
