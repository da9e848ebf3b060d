#include <random>

#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_shapes.h"
#include "fonts/import/lz1_bin.h"
#include "fonts/import/type1.h"
#include "fonts/zei_font.h"
#include "formats/exported.h"
#include "store/vectors.h"

using namespace std::string_literals;

namespace {

std::string Lz1File()
{
    std::string file;
    for (const int32_t number : {2, int32_t('A'), 1, 0, 2, 0, int32_t('S'), 3, 0, 5, 0}) AddBytes(file, number);
    for (const auto& r : TVectorArray{Start(1, 0), P(6, 10), Start(0, 0), {15, 1, 0}, {14, 2, 0}, {14, 4, 0}, {15, 5, 0}}) AddBytes(file, r);
    return file;
}

std::string BinFile(int code)
{
    std::string file(2561, '\0');
    file[size_t(1024 + 4 * code)] = 1;
    return file + "M\x20\x05\x40\x05" "N?" "D\x60\x05\x20\x05" "\x80" "E\x20\x05\0\0"s;
}

// Of one character at code 33, 4.5 wide.
std::string ZeiFile(const std::string& records)
{
    std::string file(627, '\0');
    file.replace(21 + 6, 4, "\0\x32\x04\0"s);
    for (size_t slot = 2; slot <= 100; slot++) file[21 + 6 * slot + 4] = char(records.size());
    return file + records + '\0';
}

// A Type 1 font has its private part encrypted, and the programs of its glyphs once more.
std::string Encrypted(const std::string& plain, uint16_t key)
{
    std::string cipher;
    for (const char c : "Voxa" + plain) {
        cipher += char(uint8_t(c) ^ (key >> 8));
        key = uint16_t((uint8_t(cipher.back()) + key) * 52845u + 22719u);
    }
    return cipher;
}

std::string Type1File()
{
    const auto glyph = [](const std::string& name, int width, int height) {     // a rectangle that begins at x 10
        const auto number = [](int value) { return char(value + 139); };
        const std::string program{number(10), number(100), 13, number(0), 22, number(width), 6, number(height), 7, number(-width), 6, 9, 14};
        return '/' + name + ' ' + std::to_string(program.size() + 4) + " RD " + Encrypted(program, 4330) + " ND\n";
    };
    const auto segment = [](char type, const std::string& bytes) {
        std::string head{'\x80', type};
        AddBytes(head, int32_t(bytes.size()));
        return head + bytes;
    };
    const std::string open = "%!PS-AdobeFont-1.0: Block\n/FontInfo 2 dict dup begin /FamilyName (Block) def end def\n/FontName /Block def\n/FontType 1 def\n"
                             "/FontMatrix [0.001 0 0 0.001 0 0] def\n/Encoding StandardEncoding def\n/FontBBox {0 0 100 100} def\ncurrentfile eexec\n";
    const std::string secret = "dup /Private 2 dict dup begin\n2 index /CharStrings 4 dict dup begin\n" + glyph(".notdef", 1, 1) + glyph("E", 40, 50) +
                               glyph("adieresis", 20, 25) + glyph("ornament", 100, 10) + "end\nend\n";
    return segment(1, open) + segment(2, Encrypted(secret, 55665)) + "\x80\x03";
}

}  // namespace

TEST_CASE("LZ1 and BIN fonts")
{
    const auto lz1 = ReadLz1Font(Lz1File());
    CHECK(!lz1.damaged);
    CHECK(Text(lz1.glyphs['A'].records) == "11(1 0) 10(6 10)");
    CHECK(Text(lz1.glyphs['S'].records) == "11(0 0) 17(1 0) 18(2 0) 18(4 0) 17(5 0)");
    CHECK(lz1.glyphs['S'].width == doctest::Approx(4));
    CHECK(lz1.glyphs[' '].width == 3);

    const auto bin = ReadBinFont(BinFile('A'), BinAllCodes);
    CHECK(!bin.damaged);
    CHECK(Text(bin.glyphs['A'].records) == "11(13.663 -0.008) 10(0 6.831)");
    CHECK(bin.glyphs['A'].width == doctest::Approx(13.663).epsilon(0.001));
    CHECK(ReadBinFont(BinFile(0), BinControlCodes).glyphs[' '].width == doctest::Approx(6.831).epsilon(0.001));
    CHECK(!HasGlyphs(ReadBinFont(BinFile('#'), BinAllCodes)));
}

TEST_CASE("the records of a ZEI character")
{
    const auto move = "\x0A\x02\x03\0\x7D" "A\0\0\x07\x0A"s;      // to -3.25, 0.07
    const struct { std::string name, records, glyph; bool damaged = false; } cases[] = {
        {"relative line", move + "\x0A\x01\x01\0\0" "E\x02\0\x64\x0A"s, "11(-3.25 0.07) 10(-2.25 -1.93)"},
        {"arc, and on from its end", move + "\x0D\x03\x02\0\0\0\0\0\x5A\0\0\x65\x0D" "\x0A\x01\0\0\0" "E\x01\0\0\x0A"s,
         "11(-3.25 0.07) 13(2 0 1.571) 10(-5.25 3.07)"},
        {"circle", "\x06\x15\x02\0\0\x06"s, "11(2 0) 13(2 0 6.283)"},
        {"clockwise rectangle", "\x0B\x16\x04\0\0\0\x02\0\0i\x0B"s, "11(-2 -1) 10(-2 1) 10(2 1) 10(2 -1) 10(-2 -1)"},
        {"zero length, value, step", "\0\x04\x18\x09\x04" "\x0C\x65\x01\0\0\x32\x02\0\x03\0\0\x0C"s, "11(0 0) 12(1 2.5 3)"},
        {"unknown type", "\x06\x15\x02\0\0\x06\x03\x63\x03\x06\x15\x05\0\0\x06"s, "11(2 0) 13(2 0 6.283)", true},
        {"cut off", "\x0A\x02\x03\0\0E"s, "", true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        const auto font = LoadZeiTable(ZeiFile(c.records));
        CHECK(Text(font.glyphs['!'].records) == c.glyph);
        CHECK(font.glyphs['!'].width == 4.5f);
        CHECK(font.damaged == c.damaged);
    }
    CHECK(Text(FontOfZei(ZeiFile(cases[0].records)).glyphs['!'].records) == "11(0 0.07) 10(1 -1.93)");
}

TEST_CASE("a Type 1 font: capitals 10 high, characters at their codes, the other glyphs in a second font")
{
    constexpr int smallAUmlaut = 132;
    const auto fonts = ConvertType1Font(Type1File(), "", "");
    CHECK(Text(fonts.main.glyphs['E'].records) == "11(0 0) 10(8 0) 10(8 10) 10(0 10) 10(0 0)");
    CHECK(fonts.main.glyphs[smallAUmlaut].width == doctest::Approx(4));
    CHECK(fonts.main.glyphs[' '].width == doctest::Approx(8));
    CHECK(fonts.special.glyphs[32].width == doctest::Approx(20));
    CHECK(fonts.special.title == "SonderZ. Block");

    const auto assigned = ConvertType1Font(Type1File(), "FullName Block Bold\r\nCapHeight 100\r\n", "C 66 ; N ornament ;\r\nC 900 ; N E ;");
    CHECK(assigned.main.title == "Block Bold");
    CHECK(assigned.main.glyphs['B'].width == doctest::Approx(10));
    CHECK(assigned.main.glyphs['E'].records.empty());
    CHECK(assigned.special.glyphs[32].width == doctest::Approx(4));
}

TEST_CASE("cut and damaged font files give glyphs that can be drawn, or none")
{
    const struct { std::string file; TImportedFont (*read)(std::string_view); } formats[] = {
        {Lz1File(), ReadLz1Font},
        {BinFile('A'), [](std::string_view bytes) { return ReadBinFont(bytes, BinAllCodes); }},
        {BuildZeiFromVectors({Start(0, 0), P(3, 4), {KindArc, 2, 0, 1}, Line(5, 5, 1)})->at(0), FontOfZei},
        {Type1File(), [](std::string_view bytes) { return ConvertType1Font(bytes, "", "").main; }},
    };
    std::mt19937 random(7);
    for (const auto& [file, read] : formats) {
        CHECK(!HasGlyphs(read("")));
        for (int i = 0; i < 60; i++) {
            auto bytes = i % 3 ? file : file.substr(0, random() % file.size() + 1);
            for (int k = 0; k < 4; k++) bytes[bytes.size() - 1 - random() % std::min<size_t>(bytes.size(), k % 2 ? 60 : 3000)] = char(random());
            bool finite = true;
            for (const auto& glyph : read(bytes).glyphs)
                for (const auto& r : LinesOfGlyph(glyph.records)) finite = finite && std::isfinite(r.x + r.y);
            CHECK(finite);
        }
    }
}
