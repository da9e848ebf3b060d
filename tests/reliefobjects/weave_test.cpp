#include "reliefobjects/objects.h"

namespace {

const TVectorArray Straight{Start(0, 15), P(40, 15)};

// A thread 2 mm high and 2 mm wide, which rises by 1 mm over 10 mm with a level middle of 2 mm.
TReliefGrid Woven(const std::string& modeShapeOrder, const TVectorArray& path, const std::string& runOut = "15 5 0")
{
    WriteProfile("THREAD.PLI", {Start(0, 2), P(1, 0)});
    return Computed("RWEAVE \"THREAD.PLI\" " + modeShapeOrder + " 10 20 1.5 10 2 " + runOut + " 0 1", path);
}

}  // namespace

TEST_CASE("a thread rises or sinks at one place")
{
    CheckHeights(Woven("0 129 0", Straight), {{14, 15, 2}, {17, 15, 2.5f}, {19, 15, 3}, {21, 15, 3}, {23, 15, 2.5f}, {26, 15, 2}});
    CheckHeights(Woven("1 5 1", Straight), {{4, 15, 2}, {10, 15, 1}, {20, 15, 2}});
    CheckHeights(Woven("0 0 0", Straight), {{13.5f, 15, 2}, {15.25f, 15, 3}, {24.75f, 15, 3}, {26.5f, 15, 2}});
}

TEST_CASE("a thread dives at its ends, over half of its length at most")
{
    CheckHeights(Woven("-1 5 0", Straight, "10 129 3"), {{0, 15, 0}, {5, 15, 1}, {20, 15, 2}, {35, 15, 1}});
    CheckHeights(Woven("-1 5 0", Straight, "100 129 1"), {{10, 15, 1}, {20, 15, 2}, {40, 15, 2}});
}

TEST_CASE("where threads cross, one passes over the other")
{
    const auto across = [](float x) { return TVectorArray{P(x, 0, PenUpDepth), P(x, 30)}; };
    SUBCASE("a loop, whose crossing lies on a corner of both passages")
    {
        const TVectorArray loop{Start(5, 15), P(20, 15), P(30, 15), P(30, 25), P(20, 25), P(20, 15), P(20, 2)};
        CheckHeights(Woven("2 129 2", loop), {{17, 15, 2.5f}, {20, 12, 1.5f}});
        CheckHeights(Woven("2 129 3", loop), {{17, 15, 1.5f}, {20, 12, 2.5f}});
    }
    SUBCASE("a closed path doesn't cross itself at its start") { CheckHeights(Woven("2 129 2", Rectangle(5, 5, 35, 25)), {{5, 5, 2}, {7, 5, 2}, {5, 7, 2}}); }
    SUBCASE("in turns, and wholly even where the crossings are close")
    {
        CheckHeights(Woven("2 129 2", Straight + across(18) + across(22)), {{18, 15, 3}, {20, 15, 2}, {18, 12, 1.5f}, {22, 12, 2.5f}, {23, 15, 1}});
    }
    SUBCASE("flowing ramps meet half way")
    {
        CheckHeights(Woven("3 129 2", Straight + across(9) + across(31)), {{4, 15, 2.5f}, {15, 15, 2.5f}, {20, 15, 2}, {25, 15, 1.5f}});
    }
    SUBCASE("several paths have no middle") { CHECK(Woven("0 5 0", Straight + across(9)).empty()); }
}

TEST_CASE("a weave line swings through its three heights")
{
    WriteProfile("THREAD.PLI", {Start(0, 2), P(1, 0)});
    CheckHeights(Computed("RWEAS1 \"THREAD.PLI\" 8 0.5 0.5 0.5 2 0.5 1.5 1 1", Straight),
                 {{0, 15, 2}, {8, 15, 3.5f}, {16, 15, 5}, {24, 15, 5}, {32, 15, 4.5f}, {40, 15, 4}});
    CHECK(Computed("RWEAS1 \"THREAD.PLI\" 5 0.5 1 0.02 2 0.5 1 0 1", Straight).empty());
    WriteProfile("GUTTER.PLI", {Start(0, 0), P(0.5f, 0), P(1, 1)});
    CHECK(Computed("RWEAS1 \"GUTTER.PLI\" 5 0.5 1 0.5 2 0.5 1 0 1", Straight).empty());
}

TEST_CASE_FIXTURE(TObjectUser, "a weave takes one element, and leaves several in the pool")
{
    pool(Straight + TVectorArray{Start(20, 0), P(20, 30)});
    const auto before = pool();
    acknowledge();
    run(NewWeave);
    CHECK(objects() == "");
    CHECK(pool() == before);
}
