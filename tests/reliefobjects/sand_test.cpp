#include "reliefobjects/objects.h"

TEST_CASE("sand puts a grain of any height of its range into one cell of so many")
{
    for (const int density : {1, 4}) {
        const auto grid = Computed("SAND__ 1 0.5 " + std::to_string(density) + " 4", Rectangle(5, 5, 35, 25));
        auto grains = grid.cells;
        std::erase(grains, EmptyCell);
        CHECK(double(grains.size()) == doctest::Approx(120.0 * 80 / density).epsilon(0.1));
        CHECK(std::ranges::min(grains) == doctest::Approx(1005).epsilon(0.006));
        CHECK(std::ranges::max(grains) == doctest::Approx(1495).epsilon(0.004));
        CheckHeights(grid, {{4, 15, Nothing}, {20, 26, Nothing}});
    }
}
