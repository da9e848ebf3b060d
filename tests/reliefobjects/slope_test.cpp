#include "platform/text.h"
#include "reliefobjects/objects.h"

static std::string Slope(const std::string& values) { return std::string("SCHRÄG "_t) + values; }

TEST_CASE("a slope fills its contours")
{
    const auto area = Rectangle(10, 10, 30, 20);
    SUBCASE("with the plane through three points, and leaves holes")
    {
        CheckHeights(Computed(Slope("10 20 0 30 20 4 10 10 1 4 a 0 0 0"), area + Rectangle(14, 14, 16, 16)),
                     {{20, 15, 2.5f}, {29, 11, 4.7f}, {15, 15, Nothing}, {31, 15, Nothing}});
    }
    SUBCASE("from points that count from their centre") { CheckHeights(Computed(Slope("-10 5 0 10 5 4 -10 -5 1 4 r"), area), {{20, 15, 2.5f}}); }
    SUBCASE("twisted through four")
    {
        CheckHeights(Computed(Slope("10 20 0 30 20 0 10 10 0 4 a 30 10 8"), area), {{20, 15, 2}, {29, 15, 3.8f}, {11, 19, 0.04f}});
    }
    SUBCASE("with an unknown height from the relief below, also among four")
    {
        CheckHeights(Computed(Slope("10 20 0 30 20 0 10 10 0 4 a 30 10 -9999"), area, AllocReliefGrid(TestHeader(), 8000)), {{20, 15, 2}});
    }
    SUBCASE("and stops at the top of the cells' range") { CheckHeights(Computed(Slope("10 20 0 11 20 10 10 10 0 4 a"), area), {{29, 15, 32.767f}}); }
    SUBCASE("not from points in a row") { CHECK(Computed(Slope("10 10 0 20 20 1 30 30 5 4 a"), area).empty()); }
}

TEST_CASE_FIXTURE(TObjectUser, "a new slope begins with the corners of its contours")
{
    pool(Rectangle(10, 10, 30, 20));
    ChooseEntry(8);
    type("8");
    ChooseEntry(13);
    run(NewFourPointSlope);
    CHECK(ReadObjectProperties(1) == Slope("-10 5 0 10 5 0 -10 -5 0 4 r 10 -5 8"));
    CheckHeights(relief(), {{20, 15, 2}, {5, 5, 0}});
}
