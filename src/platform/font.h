// Letters as masks of pixels, made once for each font and size. Texts are in the program's own set.
#pragma once
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

enum class FontFace : uint8_t { Mono, Sans, SansBold };

class Font {
public:
    struct Glyph {
        int left = 0, top = 0;             // from the pen's place on the base line to the mask's corner, y downwards
        int width = 0, height = 0;
        float advanceX = 0, advanceY = 0;
        uint32_t mask = 0;                 // first byte in masks
    };

    int height = 0, ascent = 0;            // of a line, in pixels
    std::array<Glyph, 256> glyphs;
    std::vector<uint8_t> masks;            // one byte a pixel, 255 covers it

    int textWidth(std::string_view text) const;
};

// Width is that of an average letter, 0 takes the face's own. The angle is in tenths of a degree, counter-clockwise.
// Fonts are kept, so asking again costs next to nothing.
const Font& fontOf(FontFace face, int height, int width = 0, int angle = 0);
