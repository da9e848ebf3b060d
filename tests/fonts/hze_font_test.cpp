#include "fonts/hze_font.h"

#include <doctest/doctest.h>

#include "fonts/glyph_vectors.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"

namespace {

const std::string Square = ProgramOfRecords({{11, 0, 0, 0}, {10, 7, 0, 0}, {10, 7, 10, 0}, {10, 0, 0, 0}});

void SaveSquares(std::string_view file, std::string_view characters)
{
    ResetFontHeader();
    for (const char character : characters) SetGlyph(uint8_t(character), RecordsOfProgram(Square).records, 7);
    SaveFont(file);
}

}  // namespace

TEST_CASE("a font's file name comes from whatever a text or a dialog calls it")
{
    const struct { const char *name, *file; } cases[] = {
        {"", "G1500010.HZE"},
        {"Times", "Times.HZE"},
        {"Times.neu.HZE", "Times.HZE"},
        {"ABCDEFGHIJKLMNOPQRST", "ABCDEFGHIJKL.HZE"},
        {"C:\\Fonts\\Times.HZE", "Times.HZE"},
        {"..\\..\\Times", "Times.HZE"},       // from a drawing file that means harm
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CHECK(FontFileName(c.name) == c.file);
    }
}

TEST_CASE("a font comes back from its file as it was saved")
{
    SaveSquares("Two.HZE", "AV\xE1");
    CreateKerningClassTable();
    SetKerning('A', 'V', -25);
    SetKerning('A', 'A', 200);
    SaveFont("Two.HZE");
    CHECK(FileByteSize("Two.HZE") == 1661 + 3 * int64_t(Square.size()) + 6401);

    FreeFontCache();
    CHECK(LoadHzeFont("Two"));
    CHECK(GlyphProgram(225) == Square);
    CHECK(GlyphWidth('V') == 7);
    CHECK_FALSE(GlyphDefined('B'));
    CHECK(KerningOf('A', 'V') == -25);
    CHECK(KerningOf('A', 'A') == 127);
    CHECK(KerningOf('A', '#') == 0);
}

TEST_CASE("a font without a class table kerns the pairs of its header")
{
    SaveSquares("Pairs.HZE", "A");
    const struct { char first, second; int index; } cases[] = {
        {'A', '\'', 0}, {'A', 'T', 1}, {'F', ',', 8}, {'T', 'y', 41}, {'y', '.', 90}, {'\'', 's', 91}, {'A', 'x', -1}, {'B', 'A', -1},
    };
    for (const auto& c : cases) {
        CAPTURE(c.first);
        CHECK(BuiltinKerningPairIndex(c.first, c.second) == c.index);
    }
    SetKerning('A', 'V', -300);
    CHECK(FontHeader.pairKerning[2] == -127);
    CHECK(KerningOf('A', 'V') == -127);
    CHECK(KerningOf('V', 'x') == 0);
}

TEST_CASE("a font that isn't there, or has no characters, can't be written with")
{
    CHECK_FALSE(LoadHzeFont("Neu"));
    CHECK_FALSE(GlyphDefined('A'));
    CHECK_FALSE(FileThere("Neu.HZE"));        // or it would be one the next time
    ResetFontHeader();
    SaveFont("Leer.HZE");
    CHECK(LoadHzeFont("Leer"));
    CHECK_FALSE(LoadTextFont("Leer"));
}

TEST_CASE("changing one letter leaves the others and the kerning alone")
{
    SaveSquares("Edit.HZE", "AB\xFF");
    CreateKerningClassTable();
    SetKerning('A', 'V', -25);
    SetGlyph('A', {{11, 1, 1, 0}, {12, 5, 5, 0}, {10, 2, 2, 0}, {128, 3, 1, 0}}, 2);
    SaveFont("Edit.HZE");

    FreeFontCache();
    LoadHzeFont("Edit");
    CHECK(RecordsOfProgram(GlyphProgram('A')).records.size() == 3);      // a glyph can't hold kind 12
    CHECK(GlyphProgram('B') == Square);
    CHECK(GlyphProgram(255) == Square);
    CHECK(KerningOf('A', 'V') == -25);
}

TEST_CASE("an older font doesn't engrave its second plus-minus for an n with a tilde")
{
    SaveSquares("Old.HZE", TextFromUtf8("±ñø"));
    FreeFontCache();
    LoadHzeFont("Old");
    CHECK(GlyphDefined(uint8_t("±"_t[0])));
    CHECK_FALSE(GlyphDefined(uint8_t(CharFromUnicode(U'ñ'))));
    CHECK(GlyphDefined(uint8_t(CharFromUnicode(U'ø'))));               // somebody drew it
}

TEST_CASE("small letters have the capitals of their language")
{
    const std::string small = TextFromUtf8("azäöüéèçåáãñøýšžœÿ1ß€÷"), capitals = TextFromUtf8("AZÄÖÜÉÈÇÅÁÃÑØÝŠŽŒŸ1ß€÷");
    for (size_t i = 0; i < small.size(); i++) {
        const auto capital = UpperCaseCharCode(uint8_t(small[i]));
        CAPTURE(i);
        CHECK(capital.character == uint8_t(capitals[i]));
        CHECK(capital.changed == (small[i] != capitals[i]));
    }
}
