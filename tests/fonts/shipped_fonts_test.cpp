// The fonts that the build makes: what a sign maker would see first when one of them went wrong.
#include <doctest/doctest.h>

#include <cmath>

#include "fonts/glyph_interpreter.h"
#include "fonts/hze_font.h"
#include "services/whole_files.h"

namespace {

struct TInkBox { float left = 1e9f, right = -1e9f, bottom = 1e9f, top = -1e9f; };

TInkBox BoxOf(const TVectorArray& lines)
{
    TInkBox box;
    for (const TVectorRecord p : lines)
        box = {std::min(box.left, float(p.x)), std::max(box.right, float(p.x)), std::min(box.bottom, float(p.y)), std::max(box.top, float(p.y))};
    return box;
}

TVectorArray Letter(int character)
{
    TVectorArray lines;
    InterpretGlyph({.character = character}, lines);
    return lines;
}

int DoubledPoints(const TVectorArray& lines)
{
    int doubled = 0;
    for (size_t i = 1; i < lines.size(); i++)
        doubled += lines[i].kind == 10 && std::hypot(lines[i].x - lines[i - 1].x, lines[i].y - lines[i - 1].y) < 0.0005f;
    return doubled;
}

bool ContoursClose(const TVectorArray& lines)
{
    TVectorRecord start{};
    for (size_t i = 0; i < lines.size(); i++) {
        if (lines[i].kind == 11) start = lines[i];
        const bool last = i + 1 == lines.size() || lines[i + 1].kind == 11;
        if (last && std::hypot(lines[i].x - start.x, lines[i].y - start.y) > 0.001f) return false;
    }
    return true;
}

}  // namespace

TEST_CASE("every shipped font has the letters of a German sign, each in its place")
{
    int fonts = 0;
    for (const auto& entry : FindEntries(ProgramFolder + "*.HZE")) {
        const std::string& name = entry.name;
        CAPTURE(name);
        CopyFileBytes(ProgramFolder + name, name);
        REQUIRE(LoadHzeFont(name));
        fonts++;

        CHECK(BoxOf(Letter('E')).top == doctest::Approx(10).epsilon(0.001));
        for (const char character : TextFromUtf8("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789ÄÖÜäöüß.,:;-+/()&!?%€°§@éè")) {
            const int code = uint8_t(character);
            CAPTURE(code);
            const auto lines = Letter(code);
            const auto box = BoxOf(lines);
            REQUIRE_FALSE(lines.empty());
            CHECK(DoubledPoints(lines) == 0);
            CHECK((name == DefaultFontFile || ContoursClose(lines)));
            CHECK(box.right == doctest::Approx(GlyphWidth(code)).epsilon(0.01));
            CHECK(box.bottom > -5);
            CHECK(box.top < 15);
        }
        for (const auto& [accented, plain] : {std::pair{"Ä"_t, 'A'}, {"ö"_t, 'o'}, {"ü"_t, 'u'}})
            CHECK(BoxOf(Letter(uint8_t(accented[0]))).top > BoxOf(Letter(plain)).top + 1);
        CHECK(KerningOf('A', 'V') < KerningOf('H', 'H') - 10);
    }
    CHECK(fonts >= 4);
}
