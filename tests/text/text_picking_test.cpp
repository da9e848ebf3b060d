#include "text/text_picking.h"

#include <doctest/doctest.h>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "store/text_store.h"
#include "text/text_layout.h"

using doctest::Approx;

TEST_CASE("a text is hit inside its frame, be it turned or on an arc")
{
    ResetFontHeader();
    SetGlyphProgram('A', ProgramOfRecords({{KindContour, 0, 0, 0}, {KindPoint, 0, 10, 0}}));
    FontHeader.glyphs['A' - 32].width = 1000;
    SaveFont("Test.HZE");
    const struct { float angle, radius; char side; float x, y; bool hit; } cases[] = {
        {0, 0, 'P', 15, 5, true}, {0, 0, 'P', 15, -1, false},
        {90, 0, 'P', -5, 15, true}, {90, 0, 'P', 15, 5, false},
        {0, 20, 'N', 0, 5, true}, {0, 20, 'N', 18, -5, true}, {0, 20, 'N', 0, -5, false},       // over the arc: its middle is empty
    };
    for (const auto& c : cases) {
        CAPTURE(c.x);
        CAPTURE(c.radius);
        TTextStore store;
        auto& line = store.lines.emplace_back().line;
        line.font = "Test.HZE";
        line.letterSpacing = 0;
        line.alignment = c.radius == 0 ? 76 : 90;
        line.angle = c.angle, line.radius = c.radius, line.side = c.side;
        line.text = "AAAA";
        line.layer = 3;
        WriteTextStore(store);
        CHECK((PickTextLineAtPoint("HS01.TMP", -1, {KindPoint, c.x, c.y}) == 1) == c.hit);
        CHECK(PickTextLineAtPoint("HS01.TMP", 4, {KindPoint, c.x, c.y}) == 0);
    }
}

TEST_CASE("the text cursor stands between the letters")
{
    ResetFontHeader();
    FontHeader.glyphs['A' - 32].width = 1000;
    SaveFont("Test.HZE");
    TTextLineRecord line;
    line.font = "Test.HZE";
    line.alignment = 76;
    line.letterSpacing = 2;
    line.text = "A\x1E" "AA";                 // a control code takes no room
    const auto frame = LayoutTextLine({}, line);
    const struct { int character; float x; } cases[] = {{0, 0}, {1, 11}, {2, 11}, {3, 23}, {4, 34}};
    for (const auto& c : cases) {
        CAPTURE(c.character);
        const auto caret = CaretInLine({}, line, frame, c.character);
        CHECK(+caret.bottom.x == Approx(c.x));
        CHECK(+caret.top.y == Approx(10));
    }
}
