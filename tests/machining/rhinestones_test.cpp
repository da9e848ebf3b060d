#include <algorithm>

#include "machining/stone_placing.h"
#include "paths/contours.h"
#include "paths/shapes.h"
#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "vectorops/outline.h"

TEST_CASE("the step along a path gives way as its rule says, and a closed one has no stone twice")
{
    const TVectorArray line{Start(0, 0), P(10, 0)};
    const struct { TVectorArray path; float step; int16_t spacing; float growth; size_t count; float lastX; } cases[] = {
        {Rectangle(0, 0, 10, 10), 2, SpacingNearest, 1, 20, 0},
        {Rectangle(0, 0, 10, 10), 3, SpacingExact, 1, 14, 0},
        {line, 3, SpacingExact, 1, 4, 9},
        {line, 2.6f, SpacingNearest, 1, 5, 10},
        {line, 2.6f, SpacingWider, 1, 4, 10},
        {line, 3, SpacingCloser, 1, 5, 10},
        {line, 3.3f, SpacingCloser, 1, 4, 10},            // a hair too long doesn't take another
        {line, 2, SpacingNearest, 2, 4, 9},               // 0, 2, 5, 9
        {{Start(0, 0), P(2, 0), P(8, 0, PenUpDepth), P(10, 0)}, 2, SpacingExact, 1, 4, 10},       // a group's jump is no line
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        const auto stones = PlaceStonesAlongPaths(c.path, {.Step = c.step, .LeastDistance = 0.05f, .Spacing = c.spacing, .StepGrowth = c.growth}).places;
        REQUIRE(stones.size() == c.count);
        CHECK(+stones.back().x == doctest::Approx(c.lastX));
    }
}

TEST_CASE("of two stones that are too near the first goes")
{
    const auto stones = PlaceStonesAlongPaths({Start(0, 0), P(4, 0), Start(4, 1), P(6, 1)}, {.LeastDistance = 1.5f});
    CHECK(Text(stones.places) == "10(0 0) 10(2 0) 10(4 1) 10(6 1)");
}

TEST_CASE("a grid is regular, and steps that shrink or stones without number come to an end")
{
    TStoneSettings grid{.Angle = 0, .OnBorder = 'N', .Distance = 3, .Seed = 0};
    CHECK(Text(PlaceStonesOnGrid(Rectangle(0, 0, 4, 6), grid).places) == "10(1 4.5) 10(3 4.5) 10(1 1.5) 10(3 1.5)");
    grid.Angle = 90;
    CHECK(Text(PlaceStonesOnGrid(Rectangle(0, 0, 6, 4), grid).places) == "10(1.5 1) 10(1.5 3) 10(4.5 1) 10(4.5 3)");
    grid.StepGrowth = 0.9f;
    CHECK(PlaceStonesOnGrid(Rectangle(0, 0, 30, 30), grid).stepHeld);
    CHECK(PlaceStonesAlongPaths({Start(0, 0), P(30000, 0)}, {.Step = 0.1f, .LeastDistance = 0.05f}).tooMany);
}

TEST_CASE_FIXTURE(TProgramUser, "every fill covers a frame, keeps out of its hole and leaves room between the stones")
{
    const auto frame = Rectangle(0, 0, 60, 40) + Rectangle(20, 10, 40, 30);
    const TOutline outline(frame);
    const struct { TStones (*place)(const TVectorArray&, const TStoneSettings&); TStoneSettings settings; } cases[] = {
        {FillAreaWithStones, {.Fill = FillWithLines}},
        {FillAreaWithStones, {.Fill = FillWithContours}},
        {PlaceStonesOnGrid, {.Distance = 2, .StepGrowth = 1.5f}},
        {PlaceStonesOnPattern, {.Pattern = PatternSpiral, .Distance = 2}},
        {PlaceStonesOnPattern, {.Pattern = PatternCircles, .CentreX = -5, .Distance = 2, .Centred = 0}},
        {PlaceStonesOnPattern, {.Pattern = PatternRays, .Distance = 4}},
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        const auto stones = c.place(frame, c.settings).places;
        const auto within = [&](const TVectorRecord& of, float distance) {
            return std::ranges::count_if(stones, [&](const auto& stone) { return PointDistance(stone, of) < distance; });
        };
        CHECK(ErrorCode == 0);
        CHECK(std::ranges::all_of(stones, [&](const auto& s) { return outline.contains(s.x, s.y) || outline.distance(s.x, s.y, 1) < 0.001; }));
        CHECK(std::ranges::all_of(stones, [&](const auto& s) { return within(s, 1) == 1; }));
        for (const auto inside : {P(5, 5), P(55, 35), P(30, 5), P(10, 20)}) CHECK(within(inside, 2.5f) > 0);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "stones go to their layer, and become circles or one path of holes there")
{
    const auto drawing = Rectangle(10, 10, 14, 12);
    WriteVectorFile("Layer0.TMP", drawing);
    StoreToolRecord(0, {.FEt = 2, .FrS = 0.5f, .SnR = 0.5f, .WSt = 1});
    const auto mode = [&](int entry) {
        choose(Rhinestones);
        pick(entry);
        Script::PressKey(Key::F1);
        waitForButtons();
    };
    mode(1);
    mode(5);
    Script::Call([] {
        const auto circles = SplitContours(ReadVectorFile("Layer16.TMP"));
        REQUIRE(circles.size() == 6);
        for (const auto& point : circles[1]) CHECK(PointDistance(point, P(12, 10)) == doctest::Approx(0.5).epsilon(0.001));
    });
    mode(6);                                   // circles are no stones
    Script::PressButton("OK");
    choose(CommandUndo);
    mode(6);
    run();

    const auto path = ReadVectorFile("Layer16.TMP");
    CHECK(CountPathsAndMaxDepth("Layer16.TMP").paths == 1);
    CHECK(std::ranges::count(path, KindContour, &TVectorRecord::kind) == 6);
    CHECK(Text(path).find("12(14 12 2)") != std::string::npos);
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(drawing));
}
