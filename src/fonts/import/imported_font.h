// What a reader makes of a font file's bytes, and the steps that the imports of fonts take with it.
#pragma once
#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "fonts/hze_font.h"
#include "services/vector_records.h"

struct TImportedGlyph {
    TVectorArray records;                     // see glyph_vectors.h
    float width = 0;
};
struct TImportedFont {
    std::array<TImportedGlyph, LastGlyph + 1> glyphs;     // by their codes
    std::string title;
    bool damaged = false;                     // what could be read is there
};

bool HasGlyphs(const TImportedFont& font);
// It becomes the current font. One without glyphs is refused and a damaged one reported, under the name of its source.
// Returns its file; empty: there is none, as when the user keeps an older font of that name.
std::string InstallFont(const TImportedFont& font, std::string_view name, std::string_view source);
// Asks for the file, installs the font under its name and offers to make the list of fonts anew.
std::string ImportFontFile(std::string_view extension, const std::function<TImportedFont(std::string_view bytes)>& read);
