#include "reliefobjects/objects.h"

namespace {

// A radius of 3, straight sides of 4 and a round wire of 1: links lie 8 mm apart.
TReliefGrid Chain(const std::string& studJoinBalance, float length)
{
    return Computed("RKETTE 3 4 1 " + studJoinBalance + " 0 1 3", {Start(0, 15), P(length, 15)});
}

}  // namespace

TEST_CASE("flat and upright links take turns")
{
    CheckHeights(Chain("0.5 1 1", 32), {{4, 18, 1}, {20, 12, 1}, {4, 16, 0.5f}, {2, 15, Nothing}, {12, 15, 2}, {12, 18, Nothing}, {28, 15, 2}, {33, 15, 2}});
    CheckHeights(Chain("0 2 1", 32), {{4, 16, Nothing}, {33, 15, 1}, {32.75f, 15, 1.167f}, {30, 15, 2}});
}

TEST_CASE("links are balanced to an even number")
{
    const struct { const char* balance; float length; float lastStud; } cases[] = {
        {"0", 39.75f, 36}, {"0", 39, 20},     // a last link may be a little short
        {"1", 36, 22.5f}, {"2", 30, 7.5f}, {"3", 36, 27}, {"3", 32.4f, 20.25f},
    };
    for (const auto& c : cases) {
        INFO(c.balance, " on ", c.length);
        const auto grid = Chain(std::string("0.25 1 ") + c.balance, c.length);
        float last = 40;
        while (last > 0 && std::abs(HeightAt(grid, last, 15) - 0.2f) > 0.06f) last -= 0.25f;
        CHECK(std::abs(last - c.lastStud) <= 0.25f);
    }
}

TEST_CASE("a chain needs room for two links, and for the wire in them")
{
    CHECK(Chain("0.5 2 1", 7).empty());
    CHECK(Computed("RKETTE 3 4 1.1 0.5 2 1 0 1 3", {Start(0, 15), P(32, 15)}).empty());
    CHECK(!Computed("RKETTE 2 4 0.667 0.5 2 1 0 1 3", {Start(0, 15), P(32, 15)}).empty());
}
