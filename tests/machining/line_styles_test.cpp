// Dashes, dots and outlines of lines; hatching for lasers; the track that a tool leaves on the screen.
#include "machining/machined_path.h"
#include "machining/stroke_outlines.h"
#include "machining/workshop.h"
#include "paths/contours.h"
#include "paths/dashes.h"
#include "paths/hole_properties.h"
#include "services/general_settings.h"
#include "store/redraw.h"

namespace {

TVectorArray Line(float x1, float y1, float x2, float y2) { return {{KindContour, x1, y1, 0}, {KindPoint, x2, y2, 0}}; }

}  // namespace

TEST_CASE_FIXTURE(TMachinist, "an outline holds all that is near its strokes and nothing else")
{
    std::mt19937 random(7);
    const TVectorArray drawings[] = {
        Line(20, 20, 50, 20),
        Line(20, 20, 20, 20),
        Line(20, 20, 50, 20) + Line(50, 20, 20, 20) + Line(30, 20, 60, 20),                                   // on top of each other
        Line(20, 20, 20, 40) + Line(20, 20, 35, 20) + Line(20, 30, 35, 30) + Line(10, 15, 40, 45),
        Rectangle(20, 20, 50, 40) + Rectangle(24.5, 24.5, 30, 30),
        Moved(Star(random, 40, 3, 25), 0, 40, 30),
        Moved(Blob(random, 600, 15, 2), 0, 40, 30),
    };
    for (const auto& strokes : drawings) {
        CAPTURE(&strokes - drawings);
        Draw(strokes);
        run(LinesToContours, "");
        const auto outline = Drawing();
        int wrong = 0;
        for (double y = 0.13; y < 60; y += 0.9)
            for (double x = 0.07; x < 80; x += 0.9)
                if (const double distance = DistanceTo(strokes, x, y); std::abs(distance - 2) > 0.01) wrong += Winding(outline, x, y) != (distance < 2);
        for (const auto& r : outline) wrong += std::abs(DistanceTo(strokes, r.x, r.y) - 2) > 0.01;
        CHECK(wrong == 0);
    }
}

TEST_CASE("dashes are fitted to their line, and a pattern without length gives none")
{
    const auto dashes = SplitContours(ApplyDashPattern(Line(0, 0, 10.1f, 0), DashPatternOf({0.75f, -0.25f}), true));
    REQUIRE(dashes.size() == 10);
    CHECK(+dashes[9].front().x == doctest::Approx(9.09));
    CHECK(+dashes[9].back().x == doctest::Approx(9.09 + 0.7575));
    CHECK(ApplyDashPattern(Line(0, 0, 10, 0), DashPatternOf({0, 0}), true).empty());
}

TEST_CASE_FIXTURE(TMachinist, "selected lines become dots, and dots symbols")
{
    Draw(Rectangle(20, 20, 30, 30));
    run(DashStyles, "#2 5");
    CHECK(SplitContours(ReadVectorFile("VekAR1.TMP")).size() == 8);
    run(DashStyles, "#3 2 1 2");
    CHECK(std::abs(Area(Drawing())) == doctest::Approx(8 * 2));
}

TEST_CASE_FIXTURE(TMachinist, "a laser sweeps the inside of contours and spares their islands")
{
    const auto ring = Rectangle(20, 20, 30, 30) + Turned(Rectangle(23, 23, 27, 27));
    milling.MachiningSide = SideRecessed, milling.LaserSpacing = 0.3f;
    Draw(ring);
    run(LaserHatch, "f1");
    const TBlock block(PointsOf(Paths()), {.FEt = 1, .FrS = 0.16f});
    CHECK(block.between(ring, 0, Far).least == 1);
    CHECK(block.between(ring, -Far, -0.17).most == 0);
    CHECK(Text(Drawing()) == Text(ring));

    milling.Allowance = 5;                    // left there by "Mill contour"
    run(LaserHatch, "f1");
    CHECK(+GetParam(MillingBlock).Allowance == 0.1f);
}

TEST_CASE_FIXTURE(TMachinist, "the track on the screen is as wide as the cut, on the side where it will be")
{
    const auto marked = [](TVectorArray contour, int mark) {
        contour[0].z = float(mark);
        return contour;
    };
    auto wide = EndMill;
    wide.FrS = wide.SnR = 2;
    const auto box = Rectangle(20, 20, 60, 50);
    const struct { TVectorArray drawing; float from, to; } cases[] = {
        {box, 19, 21},
        {marked(box, MarkOutside), 18, 20},
        {marked(Turned(box), MarkOutside), 18, 20},
        {WithPathHeader(box, {}, {wide}), 18, 22},
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        Draw(c.drawing, false);
        RedrawInMode(ModeDrawing);
        const auto shown = [](float y) {
            const auto at = WorldToScreen(43.3f, y);
            return PixelColorIndex(at.x, at.y);
        };
        const int plate = shown(26.3f);
        run(CommandMillingTrack, "");
        for (const float y : {c.from + 0.3f, c.to - 0.3f}) CHECK(shown(y) != plate);
        for (const float y : {c.from - 0.3f, c.to + 0.3f}) CHECK(shown(y) == plate);
        CHECK(Text(Paths(0)) == Text(c.drawing));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a contour too small for the tool is crossed out in the milling track, and only the offset engine complains")
{
    auto tiny = Rectangle(20, 20, 21.6f, 21.6f);
    tiny[0].z = float(MarkInside);
    for (const bool engine : {false, true}) {
        auto settings = GetParam(GeneralBlock);
        settings.ViewOptions = engine ? uint8_t(ViewContourOffsets) : uint8_t(0);
        PutParam(GeneralBlock, settings);
        Draw(tiny + tiny, false);
        run(CommandMillingTrack, "");
        CHECK((ErrorCode > 0) == engine);
    }
}
