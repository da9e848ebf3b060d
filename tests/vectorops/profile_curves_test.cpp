#include "vectorops/profiles/profile_curves.h"

#include "paths/shapes.h"
#include "services/quiet_files.h"
#include "vectorops/profile_along_contours.h"
#include "vectorops/save_selection.h"
#include "vectorops/selection.h"

using doctest::Approx;

TEST_CASE("a profile is resampled over its length, and the factors stretch it")
{
    const TVectorArray slope{Start(0, 0), P(10, 5)};
    const auto plain = ResampleProfile(slope), scaled = ResampleProfile(slope, 2, 3);
    CHECK(plain.length == 10);
    CHECK(plain.samples[0] == plain.samples[1]);
    CHECK(plain.samples[1999] == Approx(5));
    CHECK(ProfileHeightAt(plain, 4) == Approx(2).epsilon(0.002));
    CHECK(ProfileHeightAt(plain, 11) == 5);
    CHECK(ProfileHeightAt(scaled, 8) == Approx(6).epsilon(0.002));
    CHECK(ProfileIsNotFlat(plain));

    const auto falling = ResampleProfile(TVectorArray{Start(0, 5), P(10, 0)});
    CHECK(ProfileMaximum(falling) == Approx(5).epsilon(0.001));
    CHECK(!ProfileIsNotFlat(falling));

    const auto wall = ResampleProfile(TVectorArray{Start(0, 0), P(0, 2), P(4, 2), P(4, 0)});
    CHECK(wall.samples[0] == 2);
    CHECK(wall.endHeight == 0.001f);
    CHECK(ResampleProfile({}).step == 1);
}

TEST_CASE("numbered and built-in profiles have their shapes")
{
    CHECK(Text(GenerateShapeProfile(ShapeRisingSlope, 5, 3)) == "11(0 0) 10(5 5) 10(8 5)");
    CHECK(Text(GenerateShapeProfile(ShapeFallingSlope, 5, 3)) == "11(0 5) 10(3 5) 10(8 0)");
    CHECK(Text(GenerateShapeProfile(ShapeLevel, 5, 3)) == "11(0 5) 10(5 5)");
    CHECK(GenerateShapeProfile(131, 5, 3).empty());
    CHECK(ProfileHeightAt(BuildShapeProfileTable(ShapeRisingArc, 5, 0), 2) == Approx(4).epsilon(0.002));
    CHECK(ProfileHeightAt(BuildShapeProfileTable(ShapeFallingArc, 5, 1), 4) == Approx(4).epsilon(0.002));

    CHECK(ResolveBuiltinProfile("OWN.PLI", 40) == "OWN.PLI");
    CHECK(Text(ReadProfileFile(ResolveBuiltinProfile("#Rad005.000", 40))) == "11(0 0) 10(10 10)");
    CHECK(ProfileHeightAt(LoadProfileTable(ResolveBuiltinProfile("", 40)), 0.4f) == Approx(0.8).epsilon(0.002));
}

TEST_CASE("a profile file is read whole, without what is no point")
{
    TVectorArray profile{{135, 7, 7, 0}, Start(0, 0), P(1e38f, 0), P(0, -1e38f)};
    for (int i = 1; i <= 3000; i++) profile.push_back(P(float(i), 1));
    WriteVectorFile("LONG.LG1", profile);
    CopyVectorFile("LONG.LG1", "LONG.PLI", CopyAnew);
    CHECK(ReadProfileFile("LONG.PLI").size() == 3001);
    CHECK(LoadProfileTable("LONG.LG1").length == 3000);
    CHECK(ReadProfileFile("MISSING.PLI").empty());
}

TEST_CASE("points are spread along lines, not along the jumps between them")
{
    std::vector<TWalkedPoint> points;
    const TVectorArray path{Start(0, 0), P(1, 0), P(5, 5, PenUpDepth), Line(5, 5.5f)};
    REQUIRE(WalkPathPoints(points, path, 0.3f, 0));
    REQUIRE(points.size() == 6);
    CHECK(points[0].x == 0.25f);
    CHECK(points[5].y == 5.5f);
    CHECK(points[5].factor == 0.01f);
    CHECK(!WalkPathPoints(points, path, 0));
    CHECK(IoErrorCode == 4);
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a profile along contours gets deeper with the distance from them")
{
    const auto square = Rectangle(0, 0, 20, 20);
    WriteProfileFile(ShapeRisingSlope, "VekAR12.TMP", 2, 0);
    const auto path = ApplyProfileAlongContours(square, 0.5f).value();
    CHECK(path.size() > 300);
    CHECK(path.size() < 500);                 // the level middle needs no points
    for (const auto& r : path)
        if (r.kind == KindLine) REQUIRE(std::abs(r.z - std::min(DistanceTo(square, r.x, r.y), 2.0)) < 0.002);
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a profile drawn backwards and with an undercut is put right and saved at the origin")
{
    Select({Start(20, 15, -1004), Line(20, 15, 1), Line(14, 14, 2), Line(15, 12, 1), Line(10, 10, 1)});
    for (int question = 0; question < 3; question++) Script::PressButton("Ja");
    Script::PressKeys("EDGE.PLI\r");
    SaveSelectionAsProfile();
    CHECK(Text(ReadProfileFile("EDGE.PLI")) == "11(0 0) 10(5 2) 10(10 5)");
    CHECK(CheckProfileFile("EDGE.PLI"));
    CHECK(Selected() == "11(10 10 -1004) 12(10 10 1) 12(15 12 1) 12(20 15 1)");
}

TEST_CASE_FIXTURE(TSelectedDrawing, "the selection is saved with the chosen point of its box at the origin")
{
    Choose(1);
    Click(21, 14);
    Choose(3);
    Script::PressKeys("PART.H2R\r");
    ChooseReferencePoint();
    CHECK(Text(*ReadVectors("PART.H2R")) == "11(-10 -5) 10(10 -5) 10(10 5) 10(-10 -5)");
    CHECK(Selected() == "11(10 10) 10(30 10) 10(30 20) 10(10 10)");
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a saved selection keeps its properties, or the user is told")
{
    const struct { const char* what; TVectorArray selected; const char *name, *saved; bool told; } cases[] = {
        {"a group", {Start(1, 1), P(3, 1), P(5, 5, PenUpDepth), P(6, 5)}, "PART.H2R", "11(0 0) 10(2 0) 11(4 4) 10(5 4)", false},
        {"cut out outside", {Start(1, 1, -2), P(3, 1), P(1, 3), P(1, 1)}, "PART.LG1", "11(0 0 -2) 10(2 0) 10(0 2) 10(0 0)", false},
        {"a path without its operation", {{KindToolCorner, 0.5f, 101, 0}, Start(1, 1), P(3, 1)}, "PATH.LG1", "151(0.5 0) 11(0 0) 10(2 0)", false},
        {"holes", {Start(1, 1, -1004), P(1, 1), Start(3, 3, -1004), P(3, 3)}, "HOLES.H2R", "11(0 0) 10(0 0) 11(2 2) 10(2 2)", true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        Select(c.selected);
        Choose(3);
        Script::PressKeys(std::string(c.name) + "\r");
        if (c.told) Script::PressButton("OK");
        ChooseReferencePoint();
        CHECK(Script::Done());
        CHECK(Text(*ReadVectors(c.name)) == c.saved);
        CHECK(Selected() == Text(c.selected));
    }
}
