#include "reliefobjects/objects.h"

TEST_CASE("a mirror surface rises with the distance from its contours")
{
    WriteProfile("RAMP.PLI", {Start(0, 0), P(4, 2)});
    const auto area = Rectangle(10, 5, 30, 25);
    SUBCASE("to a plateau, on its base height, around a hole")
    {
        CheckHeights(Computed("SPIEGF \"RAMP.PLI\" 4 1 1 0 1 1 1 0", area + Rectangle(24, 19, 26, 21)),
                     {{12, 15, 2}, {12, 6, 1.5f}, {17, 13, 3}, {9, 15, Nothing}, {25, 20, Nothing}, {23, 20, 1.5f}});
    }
    SUBCASE("twice as high and half as wide, from every third column")
    {
        CheckHeights(Computed("SPIEGF \"RAMP.PLI\" 4 3 0 0 1 2 0.5 0", area), {{11.25f, 15, 2.5f}, {20, 15, 4}});
    }
    SUBCASE("around them instead")
    {
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 40, 30}};
        CheckHeights(Computed("SPIEGF \"RAMP.PLI\" 4 1 0 0 1 1 1 1", area), {{8, 15, 1}, {1, 15, 2}, {20, 15, Nothing}});
    }
    SUBCASE("averaged, without a ridge on the diagonal, and still up to the profile's height")
    {
        const auto grid = Computed("SPIEGF \"RAMP.PLI\" 4 1 0 0 66 1 5 0", area);
        CHECK(std::ranges::max(grid.cells) == 2000);
        const float bend = 2 * HeightAt(grid, 15, 10) - HeightAt(grid, 14.75f, 10.25f) - HeightAt(grid, 15.25f, 9.75f);
        CHECK(bend < 0.03f);                  // a ridge has 0.1
    }
}

TEST_CASE("the scales of a mirror surface stay within their limits")
{
    CHECK(ReadAndWritten("SPIEGF \"A.PLI\" 4 2 0 0 1 0 0.001 0") == "SPIEGF \"A.PLI\" 4 2 0 0 1 1 0.01 0");
    CHECK(ReadAndWritten("SPIEGF \"A.PLI\" 4 2 0 0 1 250 2 1") == "SPIEGF \"A.PLI\" 4 2 0 0 1 100 2 1");
}

TEST_CASE_FIXTURE(TObjectUser, "a new mirror surface begins with the values of the last one, but is active")
{
    enum { BaseHeight = 2, Mode = 9, Accept = 11, Inactive = 9 };
    pool(Rectangle(5, 5, 15, 15));
    ChooseEntry(BaseHeight);
    type("2");
    ChooseEntry(Mode);
    ChooseEntry(Inactive);
    ChooseEntry(Accept);
    run(NewMirrorSurface);
    pool(Rectangle(25, 5, 35, 15));
    ChooseEntry(Accept);
    run(NewMirrorSurface);
    CheckHeights(relief(), {{10, 10, 0}, {30, 10, 3}});
}
