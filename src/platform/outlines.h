// The outlines of installed fonts, character by character, as lines and quadratic curves.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct TInstalledFont {
    std::string family;                               // UTF-8
    bool bold = false, italic = false;
    std::string file;
    int face = 0;                                     // in a collection
};
std::vector<TInstalledFont> InstalledFonts();         // scalable ones, sorted by family: plain, italic, bold, bold italic

enum class TOutlineKind { Move, Line, Control, CurveEnd };   // a curve runs over one Control to its CurveEnd
struct TOutlinePoint {
    TOutlineKind kind;
    float x, y;                                       // font units of the file, y upwards
};

struct TOutlineFont;
struct TCloseOutlineFont { void operator()(TOutlineFont*) const; };
using TOutlineFontOwner = std::unique_ptr<TOutlineFont, TCloseOutlineFont>;

TOutlineFontOwner OpenOutlineFont(const std::string& file, int face = 0);            // empty: no such font, or damaged
std::vector<TOutlinePoint> GlyphOutline(const TOutlineFont& font, char32_t character);   // empty: none
float GlyphAdvance(const TOutlineFont& font, char32_t character);
