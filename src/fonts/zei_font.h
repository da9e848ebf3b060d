// ZEI files hold up to 100 characters from code 32 on, each a run of small records with numbers in hundredths.
// A drawing is written as the character A of as many files as it takes.
#pragma once
#include <optional>
#include <vector>

#include "fonts/import/imported_font.h"

constexpr int ZeiDrawingCharacter = 'A';

// Glyphs as they stand in the file; steps in space are lines of kind 12. A file that is too short has none.
TImportedFont LoadZeiTable(std::string_view bytes);
TImportedFont FontOfZei(std::string_view bytes);          // flat, codes up to 127, each glyph beginning at x 0
std::string ImportFontFromZei();              // returns the new font's file, or nothing

// The bytes of each file. Nothing: they would be more than 99, or a number is too large.
std::optional<std::vector<std::string>> BuildZeiFromVectors(const TVectorArray& records);
