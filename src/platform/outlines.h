// The outlines of installed fonts, character by character, as lines and curves.
// Lengths are the font's own units, y upwards.
#pragma once
#include <memory>
#include <string>
#include <vector>

struct TInstalledFont {
    std::string family;                               // UTF-8
    bool bold = false, italic = false;
    std::string file;
    int face = 0;                                     // several may share a file
};
std::vector<TInstalledFont> InstalledFonts();         // by family, each one plain, italic, bold, bold italic as far as it has them

struct TOutlinePiece {
    enum TKind { Move, Line, Quadratic, Cubic } kind; // from where the piece before it ended
    float x1 = 0, y1 = 0, x2 = 0, y2 = 0;             // control points of curves
    float x = 0, y = 0;
};

class TOutlineFont {
public:
    TOutlineFont(const std::string& file, int face = 0);
    struct Bytes { std::string file; };
    explicit TOutlineFont(Bytes bytes);                  // outlines and names alone
    ~TOutlineFont();
    bool IsOpen() const;                                // false: no font, or a damaged one
    std::vector<TOutlinePiece> Outline(char32_t character) const;   // closed contours; empty without such a character
    float Advance(char32_t character, char32_t next = 0) const;     // to where the next one begins, kerning included

    std::string Name() const;                           // family and style
    std::vector<std::string> GlyphNames() const;        // PostScript fonts name all their glyphs
    std::string GlyphName(char32_t character) const;    // empty without such a character
    std::vector<TOutlinePiece> OutlineOfGlyph(const std::string& name) const;

private:
    std::vector<TOutlinePiece> OutlineAt(unsigned glyph) const;
    std::string NameAt(unsigned glyph) const;

    struct Inside;
    std::unique_ptr<Inside> inside;
};
