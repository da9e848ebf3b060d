// Font files from other people's disks and mails: cut short, mixed up, or made to do harm.
#include <doctest/doctest.h>

#include <cmath>
#include <cstring>
#include <random>

#include "fonts/glyph_interpreter.h"
#include "fonts/hze_font.h"
#include "platform/script.h"
#include "services/whole_files.h"

namespace {

std::string EngravingFont() { return ReadWholeFile(ProgramFolder + "G1500010.HZE"); }

void Overwrite(std::string& file, size_t at, int32_t value) { std::memcpy(file.data() + at, &value, sizeof(value)); }

// Draws every character. Whatever the file holds, no line may leave for nowhere.
void CheckAllCharacters()
{
    for (int character = 0; character <= 256; character++) {
        TVectorArray lines;
        InterpretGlyph({.character = character, .size = 2, .rotation = 0.5f}, lines);
        REQUIRE(lines.size() < 200000);
        for (const TVectorRecord p : lines)
            if (!(std::abs(p.x) < 1e7f && std::abs(p.y) < 1e7f)) FAIL("character ", character, " runs away");
    }
}

}  // namespace

TEST_CASE("a damaged font is reported once, keeps its bytes and counts as empty")
{
    constexpr size_t offsetOfB = 48 + 6 * ('B' - 32), offsetOfEnd = 48 + 6 * 224;
    const struct { const char* name; void (*damage)(std::string&); } cases[] = {
        {"cut in the header", [](std::string& file) { file.resize(1000); }},
        {"cut in the letters", [](std::string& file) { file.resize(5000); }},
        {"a letter before the first", [](std::string& file) { Overwrite(file, offsetOfB, -5); }},
        {"letters out of order", [](std::string& file) { Overwrite(file, offsetOfB, 20000); }},
        {"more letters than bytes", [](std::string& file) { Overwrite(file, offsetOfEnd, 2000000000); }},
        {"empty", [](std::string& file) { file.clear(); }},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        std::string file = EngravingFont();
        c.damage(file);
        WriteWholeFile("Damaged.HZE", file);
        FreeFontCache();
        Script::Start();
        Script::PressButton("OK");
        CHECK_FALSE(LoadHzeFont("Damaged"));
        CHECK(Script::Done());
        CHECK_FALSE(LoadHzeFont("Damaged"));              // without another box
        CHECK_FALSE(GlyphDefined('A'));
        CHECK(ReadWholeFile("Damaged.HZE") == file);
    }
}

TEST_CASE("one damaged letter costs that letter alone")
{
    constexpr uint8_t lineTo = 127;
    std::string file = EngravingFont();
    int32_t offset;
    std::memcpy(&offset, file.data() + 48 + 6 * ('L' - 32), sizeof(offset));
    REQUIRE(uint8_t(file[1661 + size_t(offset) + 9]) == lineTo);
    Overwrite(file, 1661 + size_t(offset) + 10, 0x7FC00000);     // not a number
    WriteWholeFile("Letter.HZE", file);
    FreeFontCache();
    Script::Start();
    Script::PressButton("OK");
    REQUIRE(LoadHzeFont("Letter"));
    TVectorArray lines;
    CHECK_FALSE(InterpretGlyph({.character = 'L'}, lines));
    CHECK(lines.empty());
    CHECK(InterpretGlyph({.character = 'M'}, lines));
    CHECK(Script::Done());
}

TEST_CASE("no font file makes the program crash, hang or draw to nowhere")
{
    constexpr int files = 300;
    constexpr uint8_t telling[] = {0, 8, 9, 11, 13, 16, 17, 18, 25, 26, 119, 127, 128, 0x7F, 0x80, 0xFF};
    std::mt19937 random(7);
    const auto below = [&](size_t limit) { return size_t(random() % limit); };
    const std::string sound = EngravingFont();
    FreeFontCache();
    Script::Start();
    Script::PressButton("OK");                // for the first damaged one; all have one name
    for (int i = 0; i < files; i++) {
        std::string file = sound;
        for (size_t changes = 1 + below(12); changes > 0; changes--) {
            const size_t at = below(4) == 0 ? below(1661) : 1661 + below(file.size() - 1661);
            file[at] = char(below(2) == 0 ? telling[below(std::size(telling))] : uint8_t(random()));
        }
        if (below(20) == 0) file.resize(below(file.size()));
        WriteWholeFile("Fuzz.HZE", file);
        ResetFontHeader();
        CAPTURE(i);
        LoadHzeFont("Fuzz");
        CheckAllCharacters();
    }
    CHECK(Script::Done());
}
