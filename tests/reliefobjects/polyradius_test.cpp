#include "reliefobjects/objects.h"

TEST_CASE("a polyradius is a turned body along its line")
{
    const TVectorArray axis{Start(30, 15), P(10, 15)};
    WriteProfile("ROD.PLI", {Start(0, 5), P(30, 5)});
    WriteProfile("CONE.PLI", {Start(0, 0), P(10, 5)});

    CheckHeights(Computed("POLYRA \"ROD.PLI\" 0 4 0", axis), {{20, 15, 5}, {10, 18, 4}, {30, 11, 3}, {9.5f, 15, Nothing}, {20, 21, Nothing}});
    CheckHeights(Computed("POLYRA \"CONE.PLI\" 1 4 0", axis), {{26, 15, 3}, {20, 18, 5}, {26, 18, 0}, {15, 15, 0}});
    CheckHeights(Computed("POLYRA \"ROD.PLI\" 0 4 2.5", axis), {{20, 15, 2.5f}, {20, 18, 2}});
    CHECK(Computed("POLYRA \"ROD.PLI\" 0 4 0", axis + TVectorArray{P(10, 20)}).empty());
}

TEST_CASE_FIXTURE(TObjectUser, "a polyradius takes one straight line and nothing else")
{
    pool({Start(10, 15), P(30, 15), P(30, 20)});
    acknowledge();
    run(NewPolyradius);
    CHECK(pool() == "11(10 15) 10(30 15) 10(30 20)");

    pool({Start(10, 15), P(30, 15)});
    ChooseEntry(2);
    type("2");
    ChooseEntry(5);
    ChooseEntry(6);
    run(NewPolyradius);
    CHECK(ReadObjectProperties(1) == "POLYRA \"SPIE0001.PLI\" 0 4 2");
}
