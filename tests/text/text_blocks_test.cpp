#include "text/text_blocks.h"

#include <doctest/doctest.h>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "store/vectors.h"
#include "text/plate_fit.h"

using doctest::Approx;

namespace {

void MakeFont()                               // every letter is as wide as it is high
{
    ResetFontHeader();
    SetGlyphProgram('A', ProgramOfRecords({Start(0, 0), P(0, 10)}));
    FontHeader.glyphs['A' - 32].width = 1000;
    SaveFont("Test.HZE");
}

// Lines of so many letters, stacked with a spacing of 15.
TTextStore Block(std::initializer_list<const char*> texts)
{
    MakeFont();
    TTextStore store;
    TTextLineRecord line;
    line.font = "Test.HZE";
    line.letterSpacing = 0;
    line.alignment = 90;                      // centred on the base line
    for (const auto* text : texts) {
        line.text = text;
        store.lines.push_back({line, {}});
        line.y -= 15;
    }
    return store;
}

}  // namespace

TEST_CASE("a change reaches the whole block, which stays stacked")
{
    const struct { bool blockMode; TLineProperty property; float heights[3], y[3]; } cases[] = {
        {true,  PropertyHeight, {20, 20, 20}, {0, -30, -60}},
        {false, PropertyHeight, {10, 20, 10}, {0, -30, -49.5f}},         // the third line still gives the second one room
        {false, PropertySide,   {10, 20, 10}, {0, -15, -30}},            // alone: the others stay where they are
    };
    for (const auto& c : cases) {
        CAPTURE(c.blockMode);
        WriteTextStore(Block({"A", "AA", "A"}));
        TextBlockMode = c.blockMode;
        auto line = ReadTextLine(2);
        line.height = 20;
        UpdateTextBlock(2, line, c.property);
        for (int i = 0; i < 3; i++) {
            CHECK(+ReadTextLine(i + 1).height == Approx(c.heights[i]));
            CHECK(+ReadTextLine(i + 1).y == Approx(c.y[i]));
        }
    }
}

TEST_CASE("texts are fitted to the plate")
{
    const TFreeArea area{10, 10, 110, 50};    // 100 x 40
    const struct { char sizes, spacing, distortion; const char* note; float height, factor, firstY, lastY; } cases[] = {
        {'E', 'A', 'A', "as high as it can be",  10, 1, 40, 10},         // 40 high with three lines
        {'V', 'A', 'A', "larger in proportion",  10, 1, 40, 10},
        {'E', 'A', 'E', "height and width",      10, 2.5f, 40, 10},
        {'A', 'A', 'E', "the width alone",       10, 2.5f, 0, -30},
        {'A', 'E', 'A', "the spacing",           10, 1, 40, 10},
    };
    for (const auto& c : cases) {
        CAPTURE(c.note);
        auto store = Block({"A", "AAAA", "AA"});
        TTextToolSettings settings{.FixedSpacing = 0};
        settings.Sizes = c.sizes, settings.Spacing = c.spacing, settings.Distortion = c.distortion;
        REQUIRE(FitLines(store, settings, area) == FitDone);
        for (const auto& slot : store.lines) {
            CHECK(+slot.line.height == Approx(c.height));
            CHECK(+slot.line.widthFactor == Approx(c.factor));
            CHECK(+slot.line.x == Approx(60));
        }
        CHECK(+store.lines.front().line.y == Approx(c.firstY));
        CHECK(+store.lines.back().line.y == Approx(c.lastY));
    }
}

TEST_CASE("a line of fixed width doesn't reach beyond the plate either")
{
    for (const char sizes : {'E', 'V'}) {
        auto store = Block({"A", "AA"});
        store.lines[0].line.widthKind = 'B';
        store.lines[0].line.lineWidth = 200;
        TTextToolSettings settings{.FixedSpacing = 0};
        settings.Sizes = sizes;
        REQUIRE(FitLines(store, settings, {10, 10, 110, 50}) == FitDone);
        CHECK(+store.lines[0].line.lineWidth == Approx(100));
    }
}

TEST_CASE("mirrored texts stay so when they are fitted, and on their plate")
{
    for (const char distortion : {'A', 'E'}) {
        auto store = Block({"A", "AAAA"});
        for (auto& slot : store.lines) slot.line.widthFactor = -1;
        TTextToolSettings settings{.FixedSpacing = 0, .Distortion = distortion, .Horizontal = 'l'};
        REQUIRE(FitLines(store, settings, {10, 10, 110, 50}) == FitDone);
        CHECK(+store.lines[1].line.widthFactor == Approx(distortion == 'E' ? -2.5f : -1));
        CHECK(+store.lines[1].frame.corners[0].x == Approx(110));
        CHECK(+store.lines[1].frame.corners[1].x == Approx(distortion == 'E' ? 10 : 70));
    }
}

TEST_CASE("texts that can't be fitted stay as they are")
{
    const TFreeArea low{0, 0, 100, 25};
    TTextToolSettings settings{.FixedSpacing = 0};
    settings.Spacing = 'E';
    auto store = Block({"A", "A", "A"});
    store.lines[1].line.height = 5;
    CHECK(FitLines(store, settings, low) == FitTooHigh);
    CHECK(+store.lines[1].line.height == 5);
    store.lines[2].line.radius = 20;
    CHECK(FitLines(store, settings, low) == FitNotStraight);
    store.lines.clear();
    CHECK(FitLines(store, settings, low) == FitNoText);
}
