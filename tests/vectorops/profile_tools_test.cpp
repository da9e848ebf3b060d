#include "vectorops/profiles/profile_tools.h"

#include "edit/arc_dialog.h"
#include "edit/user.h"
#include "vectorops/profiles/profile_curves.h"
#include "vectorops/profiles/section_profiles.h"

TEST_CASE("profiles from a few numbers run to the right and end at their foot")
{
    const auto with = [](TProfileKind kind, auto change) {
        TProfileToolParams p;
        p.height = 10, p.width = 20, p.kind = kind;
        change(p);
        return p;
    };
    using P = TProfileToolParams;
    const struct { P shape; float y0, endX, endY; size_t points; } cases[] = {
        {with(ProfileSlope, [](P& p) { p.flatStart = 5, p.angle = 45; }), 10, 15, 0, 3},
        {with(ProfileSlope, [](P& p) { p.angle = 45, p.inverted = 1; }), 0, 10, 10, 2},
        {with(ProfileCircle, [](P&) {}), 10, 10, 0, 0},                // a quarter
        {with(ProfileCircleEnd, [](P&) {}), 10, 10, 0, 0},
        {with(ProfileParabola, [](P& p) { p.parabolaX = 10; }), 10, 20, 0, 9},
        {with(ProfileBezier, [](P& p) { p.flatEnd = 5; }), 10, 25, 0, 10},
        {with(ProfileCircleSegment, [](P& p) { p.segment[0] = 10, p.segment[1] = -2, p.segment[2] = 1; }), 2, 6, 0, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(int(c.shape.kind));
        const auto profile = EmitProfilePoints(c.shape, 8);
        REQUIRE(profile.size() > 1);
        CheckPoint(profile[0], 0, c.y0);
        CHECK(float(profile.back().x) == doctest::Approx(c.endX).epsilon(1e-4));
        CHECK(std::abs(profile.back().y - c.endY) < 1e-4);
        if (c.points) CHECK(profile.size() == c.points);
        for (size_t i = 1; i < profile.size(); i++) CHECK(float(profile[i].x) >= profile[i - 1].x - 1e-4f);
    }
}

TEST_CASE("profile files of both kinds become work files, without what is no profile")
{
    const TVectorArray curve{{135, 1, 1, 0}, Start(0, 5), {137, 2, 2, 0}, {16, 10, 0, 0}};
    std::string flat;
    for (const auto& r : curve) {
        const TVectorRecord2D r2{r.kind, r.x, r.y};
        flat.append(reinterpret_cast<const char*>(&r2), sizeof r2);
    }
    WriteWholeFile("A.PLI", flat);
    WriteVectorFile("A.LG1", curve);
    CHECK(CopyProfileToVectorFile("A.PLI", "T.TMP"));
    CHECK(Text(ReadVectorFile("T.TMP")) == "11(0 5) 10(10 0)");
    CHECK(CopyProfileToVectorFile("A.LG1", "T.TMP"));
    CHECK(Text(ReadVectorFile("T.TMP")) == "11(0 5) 137(2 2) 16(10 0)");
    CHECK_FALSE(CopyProfileToVectorFile("NONE.LG1", "T.TMP"));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a damaged profile is drawn within its box")
{
    const auto& screen = DrawingTarget();
    const auto before = screen.Row(150)[99];
    DrawProfile({{68, 1, 1.15e17f, 0}, {68, 1469, 1, 0}, Line(877, 1471, 0), Line(864, 1490, 0), P(NAN, INFINITY)}, {true, 100, 100, 200, 200});
    CHECK(screen.Row(150)[99] == before);
}

TEST_CASE_FIXTURE(TDrawingUser, "an arc's third dimension follows from the two that are given")
{
    const struct { int pair; const char* steps; float radius, height; } cases[] = {
        {0, "enter 10 4 enter", 10, 4},
        {0, "enter 10 20 enter", 20.0001f, 20},                        // no higher than half the circle
        {1, "enter 10 12 enter", 10, 2},
        {2, "enter 2 12 enter", 10, 2},
        {0, "enter 10 4 J enter", 10, -4},                                   // raised
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        float radius = 1, height = 0.5f, none = -1;
        if (c.pair > 0) Script::PressKey(Key::Down), Script::PressKey(Key::Up);        // coming back opens the list
        for (int i = 0; i < c.pair; i++) Script::PressKey(Key::Down);
        Plan(c.steps);
        CHECK(RunRadiusPictureDialog(radius, height, none));
        CHECK(radius == doctest::Approx(c.radius));
        CHECK(height == doctest::Approx(c.height));
    }
}
