#include "reliefobjects/objects.h"

TEST_CASE("a 3-D surface is what one sees of its turned body")
{
    const auto square = Rectangle(10, 10, 20, 20);
    SUBCASE("from above: walls are lines, and the floor lies on top")
    {
        CheckHeights(Computed("FLAE3D 1 0 0 5 0 0 0 0", square), {{10, 15, 5}, {15, 20, 5}, {15, 15, Nothing}});
        CheckHeights(Computed("FLAE3D 0.5 1 0 5 0 0 1 0", square), {{15, 15, 3.5f}, {22, 15, Nothing}});
    }
    SUBCASE("tilted the floor slopes, unless it is levelled")
    {
        const auto sloped = Computed("FLAE3D 1 0 0 2 0 45 1 0", square), level = Computed("FLAE3D 1 0 0 2 0 45 1 1", square);
        CHECK(HeightAt(sloped, 15, 14) - HeightAt(sloped, 15, 16) == doctest::Approx(2).epsilon(0.01));
        CheckHeights(level, {{15, 14, 2.828f}, {15, 18, 2.828f}, {15, 11.5f, 1.485f}, {15, 10, Nothing}});
    }
    SUBCASE("a piece of the relief below, with a factor")
    {
        CheckHeights(Computed("FLAE3D 1 0.5 0 2 90 0 2 0", Rectangle(10, 13, 20, 17), AllocReliefGrid(TestHeader(), 1500)),
                     {{15, 19, 3.5f}, {19, 15, Nothing}});
    }
}

TEST_CASE("height, turn and tilt that are no bytes follow at the end of the line")
{
    CHECK(PropertyLineOf(*NewSurface3DObject()) == "FLAE3D 0.2 0 0 1 10 35 0 0");
    CHECK(ReadAndWritten("FLAE3D 0.2 0 0 300 -30 35 0 0") == "FLAE3D 0.2 0 0 0 0 35 0 0");
    CHECK(ReadAndWritten("FLAE3D 0.2 0 0 0.4 -30 35 0 0 0.4 -30 35") == "FLAE3D 0.2 0 0 0.4 -30 35 0 0 0.4 -30 35");
}

TEST_CASE_FIXTURE(TObjectUser, "a cancelled view panel leaves the body as it was")
{
    pool(Rectangle(10, 10, 20, 20));
    ChooseEntry(1);
    ChooseEntry(2);
    cancel();
    ChooseEntry(8);
    run(NewSurface3D);
    CHECK(ReadObjectProperties(1) == "FLAE3D 0.2 0 0 1 10 35 1 0");
}
