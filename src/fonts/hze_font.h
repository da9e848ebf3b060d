// The program's own vector fonts: one .HZE file each in the data folder, with a program of pen
// moves for every character from 32 to 255. One font is current at a time; LoadHzeFont changes it
// and everything else here reads or changes the current one.
// Lengths are font units: a capital letter is 10 of them high.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/text.h"

constexpr std::string_view DefaultFontFile = "G1500010.HZE";
constexpr int FirstGlyph = 32, LastGlyph = 255;
constexpr int LongestFontName = 12;           // without its extension

#pragma pack(push, 1)
struct TGlyphEntry {
    int32_t offset = 0;                       // of the glyph program, from the start of the glyph data
    uint16_t width = 0;                       // hundredths of a font unit
};
struct THzeFontHeader {
    TText<7> maker = "Merowa";
    uint8_t formatValue[6] = {0x9C, 0, 0, 0x0A, 0x85, 0x2C};     // 180900000 as a 6-byte real; nobody reads it
    uint8_t format = 1;
    TText<32> title = "KeinName";
    TGlyphEntry glyphs[225];                  // 32 to 256; the last one only ends the glyph data
    int8_t pairKerning[256] = {};             // tenths of a font unit, at BuiltinKerningPairIndex
    uint8_t kerningClearance = 0;             // hundredths of a font unit
    uint8_t formatReciprocal[6] = {0x65, 0x02, 0x2A, 0x10, 0xF0, 0x3D};
};
#pragma pack(pop)
static_assert(sizeof(THzeFontHeader) == 1661);

extern THzeFontHeader FontHeader;             // of the current font; importers fill it in

// Loading. False when the font isn't there or is damaged: an empty one without a file is current then.
// A damaged one is reported and keeps its bytes.
std::string FontFileName(std::string_view name);      // "Times.neu" -> "Times.HZE"
bool LoadHzeFont(std::string_view name);
bool LoadTextFont(std::string_view name);              // false, too, when it has no characters: a text in it would have no strokes
std::string_view FontForNewText(std::string_view name);        // the one that was used last, or the usual one when that is gone
void ReportDamagedFont();                             // the current one; the user is told once
void FreeFontCache();                                 // the next LoadHzeFont reads the file again
const std::string& GetLoadedFontName();               // empty when no font is current
void SetDefaultFontHeader();
void ResetFontHeader();                               // an empty font without a file
std::string AskFontTargetName(std::string_view name); // the file a new font goes to; empty: the user keeps the old one
bool SaveFont(std::string_view file);                 // the font in memory, which becomes current under that name

// Characters.
bool GlyphDefined(int character);
float GlyphWidth(int character);
std::string_view GlyphProgram(int character);         // as stored; valid until the font changes
void SetGlyphProgram(int character, std::string_view program);       // in memory: SaveFont when all are there

struct TCapital { int character; bool changed; };
TCapital UpperCaseCharCode(int character);

// Kerning, in tenths of a font unit: from a table of character classes when the font has one,
// else from 92 pairs that every font has.
int KerningOf(int first, int second);
int KerningInText(int first, int second);             // letters with accents have no class, and follow their plain ones
void SetKerning(int first, int second, int value);
void SetBuiltinKerning(int first, int second, int value);
int BuiltinKerningPairIndex(int first, int second);   // -1: no such pair
int KerningPairIndex(bool classes, int first, int second);
void CreateKerningClassTable();
