// Makes a vector font of an installed TrueType or OpenType font. The curves stay curves, and at the usual
// letter spacing the letters stand as far apart as their designer meant them to.
#pragma once
#include <string_view>

class OutlineFont;                                    // platform/outlines.h

void ImportTrueTypeFont();                            // asks for the font and leads through the import
// Writes the font and makes it current. False when there is no letter in it, or the file can't be written.
bool ConvertTrueTypeFont(const OutlineFont& font, std::string_view title, std::string_view file);
