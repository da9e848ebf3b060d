#include "reliefobjects/objects.h"

TEST_CASE("a mirror section spans its contours, however wide they are")
{
    const auto area = Rectangle(10, 10, 30, 20);
    SUBCASE("along rows") { CheckHeights(Computed("SURFA2 2 0 0 0 1 1 0 1 1 4", area), {{20, 12, 2}, {15, 12, 1}, {27.5f, 18, 0.5f}, {31, 15, Nothing}}); }
    SUBCASE("along columns, on a base") { CheckHeights(Computed("SURFA2 2 0 0 0 1 1 1 1 2 4", area), {{12, 15, 3}, {12, 12.5f, 2}}); }
    SUBCASE("with its peak at three quarters") { CheckHeights(Computed("SURFA2 2 0 0.5 0 1 1 0 1 1 4", area), {{25, 15, 2}, {17.5f, 15, 1}, {27.5f, 15, 1}}); }
    SUBCASE("tilted") { CheckHeights(Computed("SURFA2 2 0 0 0 2 1 0 1 1 4", area), {{15, 15, 1.5f}, {25, 15, 0.5f}}); }
    SUBCASE("both ways by the geometric mean, and not from below 0")
    {
        CheckHeights(Computed("SURFA2 2 0 0 0 1 1 -1 1 0 4", area), {{20, 15, 2}, {12.5f, 15, 1}});
    }
    SUBCASE("not without a height") { CheckHeights(Computed("SURFA2 0 0 0 0 1 1 0 1 0 4", area), {{20, 15, Nothing}}); }
}
