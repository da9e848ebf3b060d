#include "reliefobjects/objects.h"

TEST_CASE("hammer blows lie in rows, on one side of the contours")
{
    const auto area = Rectangle(5, 5, 35, 25);
    SUBCASE("without variation they are alike, and begin at the left edge")
    {
        CheckHeights(Computed("HAMMER 2 0 0.5 4 2 0 0 1 10 10 4 1 0", area),
                     {{15, 20, 2.5f}, {25, 10, 2.5f}, {17, 20, 0.5f + std::sqrt(2.0f)}, {20, 20, Nothing}, {15, 23, Nothing}, {4, 20, Nothing}}, 0.1f);
    }
    SUBCASE("a flat extension widens their tops") { CheckHeights(Computed("HAMMER 2 1 0 4 2 0 0 1 10 10 4 1 0", area), {{16.5f, 20, 2}}); }
    SUBCASE("around them")
    {
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 40, 30}};
        const auto grid = Computed("HAMMER 1 0 0 4 4 0 0 1 3 3 4 0 1", area);
        CheckHeights(grid, {{2, 15, 1}, {20, 28, 1}, {6, 15, Nothing}, {20, 24, Nothing}});
    }
    SUBCASE("a random number stands for one pattern")
    {
        const auto pattern = [&](const std::string& seed) { return Computed("HAMMER 1 0 0 5 5 1 1 " + seed + " 4 4 4 5 0", area).cells; };
        CHECK(pattern("7") == pattern("7"));
        CHECK(pattern("7") != pattern("8"));
    }
}
