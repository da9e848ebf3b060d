#include "vectorops/contour_commands.h"

#include "edit/user.h"
#include "paths/contours.h"
#include "paths/shapes.h"
#include "store/file_contents.h"
#include "store/path_header.h"

TEST_CASE_FIXTURE(TDrawingUser, "the sort menu changes the order of the layer's contours")
{
    const std::string a = "11(50 10) 10(60 10)", b = "11(50 20 -4) 10(60 20)", c = "11(50 30) 10(60 30)";     // b has a property
    const struct { std::string steps, after; } cases[] = {
        {"#2 @55,30", c + ' ' + a + ' ' + b},
        {"#3 @55,10", b + ' ' + c + ' ' + a},
        {"#4 @55,30", a + ' ' + c + ' ' + b},
        {"#5 @55,10", b + ' ' + a + ' ' + c},
        {"#6", c + ' ' + b + ' ' + a},
    };
    for (const auto& test : cases) {
        CAPTURE(test.steps);
        Restart(a + ' ' + b + ' ' + c);
        CountAllLayers();
        Run(SortPaths, test.steps + " ~1,1 ~2,2 esc");
        CHECK(Layer() == test.after);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "tool paths aren't sorted out of their headers")
{
    ProtectPathsOption = false;
    TVectorArray path;
    const size_t start = StartPathHeader(path, 0, {}, 50);
    path = path + Rectangle(0, 0, 5, 5) + Rectangle(9, 9, 15, 15);
    FinishPathHeader(path, start);
    WriteVectorFile("Layer0.TMP", path);
    CountAllLayers();
    Run(SortPaths, "[OK]");
    CHECK(Layer() == Text(path));
}

TEST_CASE_FIXTURE(TDrawingUser, "what is merged is cut in its turn; when nothing would be left, both sets stay")
{
    const auto outline = Rectangle(5, 5, 95, 65), hole = Rectangle(40, 10, 60, 30), other = Rectangle(50, 20, 70, 40), apart = Rectangle(75, 10, 90, 20);
    constexpr auto pick = "~1,1 ~2,2 @40,15 ~1,1 ~2,2 r@5,5 ~1,1 ~2,2 ";
    Restart(Text(hole + other + outline));
    CountAllLayers();
    Script::Click(ScreenMaxX - 180, 260);                  // "Union"
    Run(MergeShapes, std::string(pick) + "@70,35 ~1,1 ~2,2 esc");
    const auto merged = SplitContours(ReadVectorFile("Layer0.TMP"));
    REQUIRE(merged.size() == 2);
    CHECK(Text(merged[1]) == Text(outline));
    CHECK(LayerRecordCounts[0] > 0);

    Restart(Text(hole + apart + outline));
    CountAllLayers();
    Script::Click(ScreenMaxX - 60, 260);                   // "Intersection"
    Run(MergeShapes, std::string(pick) + "@90,15 ~1,1 ~2,2 esc [OK]");
    CHECK(Layer() == Text(hole + apart + outline));
}

TEST_CASE_FIXTURE(TDrawingUser, "two picked sets are merged; without a second one the first stays")
{
    const auto chooseUnion = [] { Script::Click(ScreenMaxX - 180, 260); };
    const auto drawn = Rectangle(40, 10, 60, 30) + Rectangle(50, 20, 70, 40) + Rectangle(80, 10, 90, 20);
    const struct { std::string second; double area; } cases[] = {{"@70,35 ~1,1 ~2,2", 800}, {"", 900}};
    for (const auto& c : cases) {
        CAPTURE(c.second);
        Restart(Text(drawn));
        CountAllLayers();
        chooseUnion();
        Run(MergeShapes, "~1,1 ~2,2 @40,15 ~1,1 ~2,2 r@5,5 ~1,1 ~2,2 " + c.second + " esc");
        CHECK(std::abs(Area(ReadVectorFile("Layer0.TMP"))) == doctest::Approx(c.area));
        CHECK(Selected() == "-");
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "all that isn't in the first set can be the second one")
{
    const TVectorArray triangle{Start(50, 20), P(70, 20), P(50, 40), P(50, 20)};
    Restart(Text(triangle + Rectangle(40, 10, 60, 30)));
    CountAllLayers();
    Script::Click(ScreenMaxX - 180, 260);                  // "Union"
    Run(MergeShapes, "~1,1 ~2,2 @40,15 ~1,1 ~2,2 r@5,5 ~1,1 ~2,2 f1 ~1,1 ~2,2 esc");
    CHECK(std::abs(Area(ReadVectorFile("Layer0.TMP"))) == doctest::Approx(500));
    CHECK(Selected() == "-");
}
