#include "fonts/glyph_shapes.h"

#include "fonts/editor/characters.h"
#include "fonts/editor/font_transforms.h"
#include "fonts/editor/kerning.h"
#include "fonts/editor/path_font.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "paths/shapes.h"
#include "store/screen.h"
#include "store/vectors.h"

TEST_CASE("a reversed glyph draws the same lines backwards, whatever its curves")
{
    const TVectorArray glyphs[] = {
        {Start(0, 0), P(5, 0), P(5, 5), Start(7, 0), P(7, 9)},
        {Start(0, 0), P(5, 0), {KindLayer, 5, 1}, P(5, 5), P(0, 5)},      // a mark for the output
        {Start(0, 0), {14, 1, 4}, {15, 6, 5}, {16, 8, 0}, P(9, 1)},
        {Start(0, 0), P(1, 0), {25, 3, 4}, {25, 6, 5}, {26, 8, 0}},
        {Start(5, 0), {KindArc, 3, 0, 2}, P(0, 0)},
        {Start(0, 0), {17, 1, 2}, {18, 3, 3}, {18, 6, 2}, {18, 9, 4}, {17, 10, 6}, P(9, 0)},
    };
    for (const auto& glyph : glyphs) {
        CAPTURE(Text(glyph));
        const auto reversed = ReversedGlyph(glyph), forwards = LinesOfGlyph(glyph), backwards = LinesOfGlyph(reversed);
        CHECK(reversed.size() == glyph.size());
        CheckPoint(backwards.front(), forwards.back().x, forwards.back().y);
        CheckPoint(backwards.back(), forwards.front().x, forwards.front().y);
        for (const auto& r : backwards) CHECK(DistanceTo(forwards, r.x, r.y) < 0.02);
    }
}

TEST_CASE("a drawing becomes a glyph with the curves that were drawn as such")
{
    OpenParameterStore();
    const TVectorArray drawing{Start(3, 3), Start(0, 0), Line(9, 0, -2), {KindArc, 4, 0, 2}, P(5, 5, -10001), P(7, 8)};
    CHECK(Text(GlyphOfLines(drawing)) == "11(0 0) 10(9 0) 13(4 0 2) 11(5 5) 10(7 8)");
}

TEST_CASE("only the contours that run the wrong way are turned")
{
    const auto outer = Rectangle(0, 0, 9, 9), hole = Turned(Rectangle(2, 2, 7, 7)), island = Rectangle(4, 4, 5, 5);
    const TVectorArray stroke{Start(12, 9), P(12, 0)};
    for (const auto& drawn : {outer + hole + island, Turned(outer) + hole + island, Turned(outer + hole + island)})
        CHECK(Text(RepairGlyphOrientation(drawn + stroke)) == Text(outer + hole + island + stroke));
}

TEST_CASE("scaling, normalising and shifting the codes of a font")
{
    ResetFontHeader();
    CreateKerningClassTable();
    SetGlyph(' ', {}, 0.5f);
    SetGlyph('E', {Start(1.5f, 1), P(8, 1)}, 9);
    SetGlyph(LastGlyph, {Start(1, 0), {KindArc, 1, 0, 3}}, 2);
    SetKerning('E', 'E', -7);

    ScaleFont(1, 2);
    CHECK(Text(GlyphRecords('E')) == "11(3 4) 10(16 4)");
    CHECK(Text(GlyphRecords(LastGlyph)) == "11(2 2) 13(2 0 3)");
    NormaliseFont();
    CHECK(Text(GlyphRecords('E')) == "11(0 4) 10(13 4)");
    CHECK(GlyphWidth('E') == 13);
    CHECK(GlyphWidth(' ') == 13);

    ShiftGlyphCodes(1);
    CHECK(!GlyphDefined('E'));
    CHECK(Text(GlyphRecords('F')) == "11(0 4) 10(13 4)");
    CHECK(GlyphRecords(' ')[1].kind == KindArc);
    CHECK(KerningOf('F', 'F') == -7);
    CHECK(KerningOf('E', 'E') == 0);
}

TEST_CASE("automatic kerning moves letters together where they leave room for each other")
{
    ResetFontHeader();
    SetGlyph('H', Rectangle(0, 0, 7, 10), 7);
    SetGlyph('A', {Start(0, 0), P(4, 10), P(8, 0)}, 8);
    SetGlyph('V', {Start(0, 10), P(4, 0), P(8, 10)}, 8);
    SetGlyph(',', Rectangle(0, -1, 1, 1), 1);
    AutoKernFont(0.5f);
    CHECK(FontHeader.kerningClearance == 50);
    CHECK(std::abs(KerningOf('H', 'H')) <= 2);
    CHECK(KerningOf('A', 'V') < -20);
    CHECK(KerningOf('A', 'A') > -5);
    CHECK(KerningOf('V', ',') < -5);
    CHECK(KerningOf(',', 'V') == 0);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the paths of a glyph keep the tool within its outline, and leave nothing standing")
{
    const auto letter = Turned(Rectangle(0, 0, 8, 10)) + Rectangle(2, 2, 6, 8);
    for (const char kind : {PathsAlongContour, PathsWithoutRemainder}) {
        const auto paths = DeriveGlyphPaths(letter, {.CutRadius = 0.3f, .TipRadius = 0.25f, .RoundCorners = 1, .PathKind = kind});
        for (const auto& r : paths) CHECK((Winding(letter, r.x, r.y) != 0 && DistanceTo(letter, r.x, r.y) > 0.299));
        for (double x = 0.3; x < 1.7; x += 0.1) CHECK(DistanceTo(paths, x, 5) < 0.25);
    }
    const auto middle = DeriveGlyphPaths(Rectangle(0, 0, 1, 10), {.CutRadius = 2, .TipRadius = 0, .RoundCorners = 0, .PathKind = PathsThroughMiddle});
    REQUIRE(!middle.empty());
    for (const auto& r : middle) CHECK(+r.x == doctest::Approx(0.5));

    CHECK(DeriveGlyphPaths(letter, {.CutRadius = 2, .TipRadius = 1, .PathKind = PathsAlongContour}).empty());
    CHECK(ErrorCode > ErrorAborted);
    CHECK(PathFontName("LG1052.HZE") == "KG1052");
    CHECK(PathFontName("KG1052.HZE") == "ZG1052");
}
