#include "reliefobjects/objects.h"

static TReliefGrid Step()                     // 0 to the left of x = 20, 4 mm from there on
{
    auto grid = AllocReliefGrid(TestHeader(), 0);
    for (int row = 0; row < grid.rows(); row++) std::ranges::fill(grid.row(row).subspan(80), 4000);
    return grid;
}

TEST_CASE("the relief below is smoothed and multiplied")
{
    const auto area = Rectangle(10, 10, 30, 20);
    SUBCASE("inside its contours: by the factor alone when the radius is less than a cell")
    {
        CheckHeights(Computed("RSSKAL 2 5 0.1 0 0 0 1", area, Step()), {{19.75f, 15, 0}, {20, 15, 8}, {25, 21, Nothing}});
    }
    SUBCASE("a step becomes a slope as wide as the radius")
    {
        const auto grid = Computed("RSSKAL 1 1 2 0 0 0 1", area, Step());
        CheckHeights(grid, {{17.5f, 15, 0}, {22, 15, 4}, {19.75f, 15, 4 - HeightAt(grid, 20, 15)}});
        CheckHeights(grid, {{20, 15, 2}}, 0.3f);
    }
    SUBCASE("less towards the edge with a run-out")
    {
        const auto grid = Computed("RSSKAL 1 1 2 0 0 4 1", area, Step());
        CheckHeights(grid, {{20, 10.25f, 4}, {20, 15, 2}}, 0.3f);
    }
    SUBCASE("along its lines, or in a band on both sides of them")
    {
        for (const auto* line : {"RSSKAL 1 1 2 0 0 0 0", "RSSKAL 1 1 2 0 0 0 3"})
            CheckHeights(Computed(line, area, Step()), {{20, 11, 2}, {20, 9, 2}, {20, 15, Nothing}, {20, 7, Nothing}}, 0.3f);
    }
}

TEST_CASE("values beyond their limits are the defaults when smoothing")
{
    CHECK(ReadAndWritten("RSSKAL 20 9 0 3 2 1.5 3") == "RSSKAL 1 5 0.5 0 2 1.5 3");
    CHECK(ReadAndWritten("RSSKAL 2") == "RSSKAL 2 5 0.5 0 0 0 1");
}

TEST_CASE_FIXTURE(TObjectUser, "each preview of the smoothing begins with the user's relief")
{
    enum { Factor = 1, Preview = 7 };
    REQUIRE(CreateFilledRelief(TestHeader(), 1000));
    pool(Rectangle(10, 10, 30, 20));
    ChooseEntry(Factor);
    type("2");
    ChooseEntry(Preview);
    ChooseEntry(Factor);
    type("3");
    ChooseEntry(Preview);
    Script::Call([] { CheckHeights(relief(), {{20, 15, 3}, {5, 5, 1}}); });
    cancel();
    run(NewSmoothing);
    CheckHeights(relief(), {{20, 15, 1}});
}
