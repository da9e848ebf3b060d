// Makes a vector font of an installed TrueType or OpenType font. The curves stay curves.
#pragma once
#include <string>
#include <string_view>

#include "platform/outlines.h"
#include "services/vector_records.h"

TVectorArray RecordsOfOutline(const std::vector<TOutlinePiece>& outline);

std::string ImportTrueTypeFont();                     // asks for the font and leads through the import; its file, or nothing
// Writes the font, not yet kerned, and makes it current. False when there is no letter in it, or the file can't be written.
bool ConvertTrueTypeFont(const TOutlineFont& font, std::string_view title, std::string_view file);
