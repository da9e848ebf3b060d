// A PostScript Type 1 font becomes two vector fonts: one with the characters of the program's set, and one with all its other glyphs.
#pragma once
#include "fonts/import/imported_font.h"

struct TType1Fonts {
    TImportedFont main, special;
    int leftOut = 0;                          // glyphs for which the second has no place
};

// The metrics (.afm) give the title and the height of capitals; without them the font itself does. The assignment gives codes
// to the names of glyphs in lines such as "C 65 ; N A ;"; without it each character gets its own glyph.
TType1Fonts ConvertType1Font(std::string_view font, std::string_view metrics, std::string_view assignment);

std::string ImportType1Font();                // with the assignment in ZUORD.ASC. Returns the main font's file, or nothing
