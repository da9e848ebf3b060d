#include "fonts/import/truetype.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <fstream>

#include "fonts/editor/kerning.h"
#include "fonts/font_list.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "paths/crossing_marks.h"
#include "platform/outlines.h"
#include "platform/script.h"
#include "services/file_handles.h"

namespace {

std::string InstalledFile(std::string_view family)
{
    for (const auto& font : InstalledFonts())
        if (font.family == family && !font.bold && !font.italic) return font.file;
    FAIL("the font isn't installed: ", std::string(family));
    return {};
}

float HeightOf(std::string_view character)
{
    TVectorArray lines;
    InterpretGlyph({.character = uint8_t(character[0])}, lines);
    float height = 0;
    for (const TVectorRecord p : lines) height = std::max(height, float(p.y));
    return height;
}

}  // namespace

TEST_CASE("an installed font becomes a vector font with its curves, its characters and its spacing")
{
    const TOutlineFont outlines(InstalledFile("Liberation Sans"));
    REQUIRE(ConvertTrueTypeFont(outlines, "Test", "Test.HZE"));
    FreeFontCache();
    REQUIRE(LoadHzeFont("Test"));
    CHECK(HeightOf("E") == doctest::Approx(10));
    CHECK(HeightOf("Ä"_t) > 12);
    CHECK(HeightOf("°"_t) == doctest::Approx(HeightOf("C")).epsilon(0.05));
    CHECK(FindCrossings(LinesOfGlyph(GlyphRecords(uint8_t("ç"_t[0]))), false).crossings == 0);      // it came as two parts
    CHECK(GlyphWidth(' ') == GlyphWidth('E'));

    const auto o = RecordsOfProgram(GlyphProgram('o')).records;
    const auto curves = std::ranges::count_if(o, [](const TVectorRecord& r) { return r.kind == 26; });
    CHECK(curves > 10);
    CHECK(std::ranges::count_if(o, [](const TVectorRecord& r) { return r.kind == 10; }) == 0);       // nor a line to close it
    REQUIRE(AutoKernImportedFont());
    CHECK(FontHeader.kerningClearance == 20);
    CHECK(KerningOf('A', 'V') < KerningOf('A', 'H') - 5);
}

TEST_CASE("a file that is no font, or only half of one, makes no font")
{
    std::ofstream("NoFont.ttf") << "This is no font.";
    std::string half(20000, 0);
    std::ifstream(InstalledFile("Liberation Sans"), std::ios::binary).read(half.data(), int(half.size()));
    std::ofstream("Half.ttf", std::ios::binary) << half;
    for (const char* file : {"NoFont.ttf", "Half.ttf", "Missing.ttf"}) {
        CAPTURE(file);
        CHECK_FALSE(ConvertTrueTypeFont(TOutlineFont(file), "Test", "Test.HZE"));
        CHECK_FALSE(FileThere("Test.HZE"));
    }
}

TEST_CASE("the user types the beginning of a family's name and gets its font")
{
    Script::Start();
    Script::PressKeys("liberation se\r");
    Script::Click(600, 600, MouseButton::Right);          // the list stays as it is, until somebody asks for it
    Script::PressButton("OK");
    ImportTrueTypeFont();
    CHECK(Script::Done());
    REQUIRE(ReadFontList().size() == 1);
    CHECK(ReadFontList()[0].file == "Liberation S.HZE");
    CHECK(ReadFontList()[0].title == "Liberation Serif");
}
