#include "text/text_layout.h"

#include <doctest/doctest.h>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "platform/script.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "store/vectors.h"
#include "support/limits.h"
#include "support/main_screen.h"
#include "text/character_picker.h"
#include "text/text_objects.h"
#include "ui/drawing.h"

using doctest::Approx;

namespace {

// Letters with one upright line at their left edge, so that a text's vectors show where each letter stands:
// A is 10 wide, a is 5, the blank 4. A and V are kerned by -1.
void MakeFont()
{
    ResetFontHeader();
    for (const char c : {'A', 'V', 'a'}) SetGlyphProgram(c, ProgramOfRecords({Start(0, 0), P(0, 10)}));
    FontHeader.glyphs[' ' - 32].width = 400;
    FontHeader.glyphs['A' - 32].width = FontHeader.glyphs['V' - 32].width = 1000;
    FontHeader.glyphs['a' - 32].width = 500;
    SetBuiltinKerning('A', 'V', -10);
    SaveFont("Test.HZE");
}

TTextLineRecord Line(std::string_view text)
{
    TTextLineRecord line;
    line.font = "Test.HZE";
    line.alignment = 76;                      // left, on the base line
    line.letterSpacing = 2;
    line.text = text;
    return line;
}

std::string Vectors(TTextLineRecord line)
{
    TVectorArray records;
    const auto frame = LayoutTextLine({}, line);
    WriteTextLineVectors({}, line, frame, records);
    return Text(records);
}

}  // namespace

TEST_CASE("a line is as wide as its letters, their spacing and its control codes")
{
    MakeFont();
    const struct { const char* text; char caseMode; float width; } cases[] = {
        {"A", 'K', 10}, {"AA", 'K', 22}, {"AV", 'K', 21}, {"A A", 'K', 28}, {"A\x1E\x1E" "V", 'K', 21},
        {"\x19" "A\x19" "A", 'K', 7.5f + 1.5f + 10},              // the first letter at 75 percent
        {"\x13" "AA\x13" "A", 'K', 10 + 3 + 10 + 3 + 10},           // half as much space again
        {"\x1A" "A", 'K', 10.5f}, {"A\x1B" "A", 'K', 21.5f},
        {"Aa", 'G', 10 + 2 + 7.5f},                               // a as a small A
        {"\x04\x1E", 'K', 0.01f},
    };
    for (const auto& c : cases) {
        CAPTURE(c.width);
        auto line = Line(c.text);
        line.caseMode = c.caseMode;
        CHECK(MeasureTextLine({}, line) == Approx(c.width));
        line.height = 20;                     // twice the height, twice the width
        if (c.width > 1) CHECK(MeasureTextLine({}, line) == Approx(2 * c.width));
    }
}

TEST_CASE("the width kind decides what gives way")
{
    MakeFont();
    const struct { char kind; float factor, width, newFactor, newWidth; } cases[] = {
        {'V', 2, 5, 2, 44},
        {'B', 1, 44, 2, 44},
        {'T', 1, 44, 1, 44},
        {'T', 1, 11, 0.5f, 11},
        {'T', -1, -11, -0.5f, -11},           // mirrored
    };
    for (const auto& c : cases) {
        CAPTURE(c.kind);
        auto line = Line("AA");
        line.widthKind = c.kind;
        line.widthFactor = c.factor;
        line.lineWidth = c.width;
        CHECK(MeasureTextLine({}, line) == Approx(c.newWidth));
        CHECK(float(LineAsDrawn({}, line).widthFactor) == Approx(c.newFactor));
        CHECK(float(line.lineWidth) == Approx(c.newWidth));
        if (c.kind != 'T') continue;
        line.text = "A";                      // has room again
        CHECK(float(LineAsDrawn({}, line).widthFactor) == Approx(c.factor));
    }
}

TEST_CASE("a scaled text keeps its looks, on an arc too")
{
    MakeFont();
    for (const char kind : {'V', 'B', 'T'}) {
        CAPTURE(kind);
        auto line = Line("AA");
        line.x = 5;
        line.widthKind = kind;
        line.lineWidth = 11;
        line.radius = -20;
        WriteTextStore({{}, {{line, {}}}});
        REQUIRE(TransformTextObjects(-1, {ScalePoints, 2, 2}));
        auto larger = ReadTextLine(1);
        TVectorArray scaled, expected;
        WriteTextLineVectors({}, line, LayoutTextLine({}, line), expected);
        WriteTextLineVectors({}, larger, LayoutTextLine({}, larger), scaled);
        TransformRecords({ScalePoints, 2, 2}, expected);
        CHECK(Text(scaled) == Text(expected));
    }
}

TEST_CASE("letters stand on their line, whatever its alignment, angle and side")
{
    MakeFont();
    const struct { uint8_t alignment; float angle; char side; const char* vectors; } cases[] = {
        {76, 0, 'P', "11(0 0) 10(0 10) 11(12 0) 10(12 10)"},
        {82, 0, 'P', "11(-22 0) 10(-22 10) 11(-10 0) 10(-10 10)"},
        {154, 0, 'P', "11(-11 -5) 10(-11 5) 11(1 -5) 10(1 5)"},
        {204, 90, 'P', "11(10 0) 10(0 0) 11(10 12) 10(0 12)"},
        {76, 0, 'N', "11(0 0) 10(0 -10) 11(-12 0) 10(-12 -10)"},
    };
    for (const auto& c : cases) {
        auto line = Line("AA");
        line.alignment = c.alignment;
        line.angle = c.angle;
        line.side = c.side;
        CHECK(Vectors(line) == c.vectors);
    }
}

TEST_CASE("a round text follows its circle")
{
    MakeFont();
    const struct { float radius; char side; uint8_t alignment; float x, y, topX, topY; } cases[] = {     // of the middle of the base line, and above it
        {-20, 'N', 90, 0, 20, 0, 30},         // over a circle around the reference point
        {-20, 'P', 90, 0, -30, 0, -20},       // below it, tops to the centre
        {-20, 'N', 218, 0, 10, 0, 20},        // inside the circle
        {20, 'N', 90, 0, 0, 0, 10},           // the reference point lies on the circle
        {20, 'P', 90, 0, -10, 0, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.radius);
        CAPTURE(c.alignment);
        auto line = Line("A");
        line.radius = c.radius;
        line.side = c.side;
        line.alignment = c.alignment;
        const auto frame = LayoutTextLine({}, line);
        TVectorArray records;
        WriteTextLineVectors({}, line, frame, records);
        REQUIRE(records.size() == 2);
        CheckPoint(records[0], c.x - 5, c.y);                   // the letter's line stands 5 before its middle
        CheckPoint(records[1], c.topX - 5, c.topY);
    }
    auto line = Line("AAAA");
    line.radius = -20;
    line.side = 'N';
    const auto frame = LayoutTextLine({}, line);
    CheckPoint({10, frame.corners[0].x, frame.corners[0].y, 0}, 0, 20);
    CHECK(frame.arcs[0].sweep + 0 == Approx(-46.0 / 20));            // clockwise over the top
}

TEST_CASE("a mirrored text keeps the direction of its contours")
{
    MakeFont();
    auto line = Line("A");
    line.widthFactor = -1;
    CHECK(Vectors(line) == "11(0 10) 10(0 0)");
}

TEST_CASE("texts become vectors of their layers, and leave the store only when all is written")
{
    MakeFont();
    auto first = Line("A"), second = Line("V");
    first.layer = 2;
    second.layer = 3;
    WriteTextLine(1, first);
    WriteTextLine(2, second);
    WriteVectorFile("Layer2.TMP", TVectorArray{Start(1, 1), P(2, 2)});
    {
        WriteVectorFile("Layer3.TMP", TVectorArray(1000, P(1, 1)));
        const TFullDisk full(1000 * sizeof(TVectorRecord) + 5);
        CHECK_FALSE(ConvertTextStoreToVectors(-1));
        ErrorCode = 0;
        CHECK(VectorRecordCount("Layer2.TMP") == 2);     // or its letters would be milled twice
    }
    CreateEmptyFile("Layer3.TMP");
    CHECK(ConvertTextStoreToVectors(2));
    CHECK(Text(ReadVectorFile("Layer2.TMP")) == "11(1 1) 10(2 2) 11(0 0) 10(0 10)");
    CHECK(VectorRecordCount("Layer3.TMP") == 0);         // that text stays one
    REQUIRE(ReadTextStore().lines.size() == 1);
    CHECK(ReadTextLine(1).text == "V");
    CHECK(ConvertTextStoreToVectors(-1));
    CHECK(VectorRecordCount("Layer3.TMP") == 2);
    CHECK(LayerRecordCounts[3] == 2);
    CHECK_FALSE(TextStorePresent());
}

TEST_CASE("a text reaches as far as its letters, tails included")
{
    MakeFont();
    SetGlyphProgram('j', ProgramOfRecords({Start(0, -3), P(5, 10)}));
    SaveFont("Test.HZE");
    WriteTextLine(1, Line("j"));
    const auto box = TextObjectsExtents(-1);
    CHECK(+box.min.y == Approx(-3));
    CHECK(+box.max.y == Approx(10));
}

TEST_CASE("a damaged font leaves its texts as they are")
{
    MakeFont();
    auto sound = Line("A"), hurt = Line("Text");
    hurt.font = "Hurt.HZE";
    hurt.widthKind = 'B';
    hurt.lineWidth = 80;
    hurt.widthFactor = 1.5f;
    WriteTextLine(1, hurt);
    WriteTextLine(2, sound);
    CreateEmptyFile("Hurt.HZE");
    Script::Start();
    Script::PressButton("OK");                // it is damaged
    Script::PressButton("OK");                // so no text is converted

    LayoutTextLine({}, hurt);
    CHECK(+hurt.widthFactor == 1.5f);
    CHECK_FALSE(ConvertTextStoreToVectors(-1));
    CHECK(ErrorCode == ErrorAborted);
    CHECK(VectorRecordCount("Layer0.TMP") == 0);
    REQUIRE(ReadTextStore().lines.size() == 2);
    CHECK(ReadTextLine(1).text == "Text");
    ErrorCode = 0;
}

TEST_CASE("the character table is whole on a small window")
{
    const TMainScreen screen(2, 800, 600);
    MakeFont();
    SetGlyphProgram('?', ProgramOfRecords({Start(0, 0), P(0, 10)}));
    SaveFont("Test.HZE");
    const int x = WorkLeft + 9 + 31 * 22, y = WorkTop + 33;       // its cell ends the first row
    int ink = 0;
    Script::Call([&] {
        for (int i = 1; i < 20; i++) ink += (DrawingTarget().PixelAt(x + i, y + 16) & 0xFFFFFF) != 0xFFFFFF;
    });
    Script::Click(x + 10, y + 10);
    CHECK(CharacterChooser("Test.HZE") == '?');
    CHECK(ink > 0);
}
