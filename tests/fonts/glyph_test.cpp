#include "fonts/glyph_interpreter.h"

#include <doctest/doctest.h>

#include <cmath>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "store/vectors.h"

namespace {

constexpr float Pi = 3.14159265f;

TVectorArray Drawn(const TVectorArray& glyph, TGlyphContext context = {})
{
    ResetFontHeader();
    SetGlyphProgram('A', ProgramOfRecords(glyph));
    TVectorArray records;
    context.character = 'A';
    CHECK(InterpretGlyph(context, records));
    return records;
}

float SharpestTurn(const TVectorArray& lines)
{
    float sharpest = 0;
    for (size_t i = 2; i < lines.size(); i++) {
        if (lines[i].kind != 10 || lines[i - 1].kind != 10) continue;
        const float before = std::atan2(lines[i - 1].y - lines[i - 2].y, lines[i - 1].x - lines[i - 2].x);
        const float after = std::atan2(lines[i].y - lines[i - 1].y, lines[i].x - lines[i - 1].x);
        sharpest = std::max(sharpest, std::abs(std::remainder(after - before, 2 * Pi)));
    }
    return sharpest * 180 / Pi;
}

}  // namespace

TEST_CASE("a glyph program reads in all its forms")
{
    const std::string program("\x0B\x64\x00\x38\xFF"                     // move to 1, -2, in hundredths
                              "\x09\xC8\x00\x00\x00\x28\x23"             // clockwise, radius 2, from 0, by 90 degrees
                              "\x80\x64\x00\xC8\x00"                     // raw 1, 2
                              "\x0C" "\x0B\x00\x00\x00\x00", 23);        // an unknown operation ends it
    CHECK(Text(RecordsOfProgram(program).records) == "11(1 -2) 13(2 0 -1.571) 128(1 2)");
    CHECK(Text(RecordsOfProgram(std::string_view(program).substr(0, 8)).records) == "11(1 -2)");      // cut in the middle of the arc
}

TEST_CASE("a glyph stands where its context puts it")
{
    const TVectorArray corner{Start(0, 0), P(1, 0), P(1, 1)};
    const struct { TGlyphContext context; const char* lines; } cases[] = {
        {{.x = 5, .y = 3, .size = 10}, "11(5 3) 10(15 3) 10(15 13)"},
        {{.x = 5, .y = 3, .size = 10, .widthFactor = 0.5f}, "11(5 3) 10(10 3) 10(10 13)"},
        {{.size = 10, .slant = 0.2f}, "11(0 0) 10(10 0) 10(12 10)"},
        {{.size = 10, .verticalShear = 0.5f}, "11(0 0) 10(10 5) 10(10 15)"},
        {{.x = 5, .y = 3, .size = 10, .rotation = Pi / 2, .centred = true}, "11(5 3) 10(5 13) 10(-5 13)"},
    };
    for (const auto& c : cases) CHECK(Text(Drawn(corner, c.context)) == c.lines);
}

TEST_CASE("each contour begins with one move, and marks for the output pass unchanged")
{
    CHECK(Text(Drawn({Start(9, 9), Start(1, 0), P(2, 0), {128, 0, 1, 0}, Start(5, 5)}, {.x = 100, .size = 2})) == "11(102 0) 10(104 0) 128(0 1)");
    CHECK(Text(Drawn({P(2, 0)})) == "11(0 0) 10(2 0)");          // no line comes from the letter before
}

TEST_CASE("curves are smooth at every size and end where they should")
{
    const struct { const char* name; TVectorArray glyph; float endX, endY; } cases[] = {
        {"circle", {{11, 10, 5, 0}, {13, 5, 0, 2 * Pi}}, 10, 5},
        {"two Bezier curves", {{11, 0, 0, 0}, {14, 0, 3, 0}, {15, 2, 5, 0}, {16, 5, 5, 0}, {14, 8, 5, 0}, {15, 10, 3, 0}, {16, 10, 0, 0}}, 10, 0},
        {"quadratic curves", {{11, 0, 0, 0}, {25, 0, 5, 0}, {26, 5, 5, 0}, {25, 10, 5, 0}, {26, 10, 0, 0}}, 10, 0},
        {"spline", {{11, 0, 0, 0}, {25, 0, 5, 0}, {25, 5, 8, 0}, {25, 10, 5, 0}, {26, 10, 0, 0}}, 10, 0},
        {"curve through points", {{11, 0, 0, 0}, {17, 0, 1, 0}, {18, 2, 4, 0}, {18, 5, 5, 0}, {18, 8, 4, 0}, {18, 10, 0, 0}, {17, 10, -1, 0}}, 10, 0},
    };
    for (const auto& c : cases)
        for (const float size : {0.3f, 1.0f, 10.0f}) {
            CAPTURE(c.name);
            CAPTURE(size);
            const auto records = Drawn(c.glyph, {.size = size});
            CHECK(SharpestTurn(records) < (size < 1 ? 20 : 10));
            CheckPoint(records.back(), c.endX * size, c.endY * size);
        }
}
