// Letters as masks of pixels, made once for each font and size. Texts are in the program's own set.
#pragma once
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

extern bool DosConversion;                 // off: a byte shows as the letter that it is in Windows-1252

enum class TFontFace : uint8_t { Mono, Sans, SansBold };

class TFont {
public:
    struct TGlyph {
        int left = 0, top = 0;             // from the pen's place on the base line to the mask's corner, y downwards
        int width = 0, height = 0;
        float advanceX = 0, advanceY = 0;
        uint32_t mask = 0;                 // its first byte in masks
    };

    int height = 0;                        // of a line
    float baseX = 0, baseY = 0;            // from the line's top left corner to the base line
    std::array<TGlyph, 256> glyphs;
    std::vector<uint8_t> masks;            // one byte a pixel, 255 covers it

    int TextWidth(std::string_view text) const;        // along the line, whatever its angle
};

// Height is that of a line, width that of an average small letter; 0 takes the face's own. The angle is in
// tenths of a degree, counter-clockwise. Fonts are kept: asking again costs next to nothing.
const TFont& FontOf(TFontFace face, int height, int width = 0, int angle = 0);
