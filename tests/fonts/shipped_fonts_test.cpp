// The fonts that the build makes: what a sign maker would see first when one of them went wrong.
#include <doctest/doctest.h>

#include <cmath>
#include <map>

#include "fonts/glyph_interpreter.h"
#include "fonts/hze_font.h"
#include "paths/crossing_marks.h"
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

// How far the ink reaches to both sides, in rows a tenth of a font unit high.
using TReach = std::map<int, std::pair<float, float>>;
TReach ReachOf(const TVectorArray& lines)
{
    TReach reach;
    for (size_t i = 1; i < lines.size(); i++) {
        const auto from = lines[i - 1], to = lines[i];
        for (float steps = std::ceil(std::abs(to.y - from.y) * 10) + 1, step = 0; step <= steps && to.kind == 10; step++) {
            const float x = std::lerp(+from.x, +to.x, step / steps), y = std::lerp(+from.y, +to.y, step / steps);
            auto& [left, right] = reach.try_emplace(int(std::floor(y * 10)), x, x).first->second;
            left = std::min(left, x);
            right = std::max(right, x);
        }
    }
    return reach;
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
        CHECK(KerningOf('A', 'V') < KerningOf('H', 'H') - 5);
    }
    CHECK(fonts >= 4);
}

TEST_CASE("the shipped fonts have all of Windows-1252, and at the factory spacing no characters touch or cross")
{
    constexpr float spacing = 2.5f, leastGap = 0.3f;
    for (const auto& entry : FindEntries(ProgramFolder + "*.HZE")) {
        CAPTURE(entry.name);
        CopyFileBytes(ProgramFolder + entry.name, entry.name);
        REQUIRE(LoadHzeFont(entry.name));
        std::string missing, touching, crossing;
        std::map<int, TReach> reaches;
        std::map<int, float> lefts;
        for (int c = FirstGlyph + 1; c <= LastGlyph; c++) {
            const char32_t code = UnicodeOfChar(char(c));
            const bool unused = code == '?' && c != '?', invisible = code == 0x7F || code == 0xA0 || code == 0xAD;
            if (GlyphDefined(c)) reaches[c] = ReachOf(Letter(c)), lefts[c] = BoxOf(Letter(c)).left;
            if (!invisible && GlyphDefined(c) == unused) missing += char(c);
            if (entry.name != DefaultFontFile && FindCrossings(Letter(c), false).crossings > 0) crossing += char(c);
        }
        for (const auto& [a, first] : reaches)
            for (const auto& [b, second] : reaches) {
                const float start = GlyphWidth(a) + spacing + float(KerningInText(a, b)) / 10;
                if (start + lefts[b] - GlyphWidth(a) >= leastGap) continue;
                const auto meets = [&](const auto& row) {
                    return first.contains(row.first) && start + row.second.first - first.at(row.first).second < leastGap;
                };
                if (std::ranges::any_of(second, meets)) touching += {char(a), char(b), ' '};
            }
        CHECK(TextToUtf8(missing) == "");
        CHECK(TextToUtf8(touching) == "");
        CHECK(TextToUtf8(crossing) == "");
        CHECK(KerningInText('n', uint8_t("é"_t[0])) == KerningOf('n', 'e'));
    }
}
