#include "reliefobjects/objects.h"

TEST_CASE("a wall has bed joints from the top down and staggered joints between them, inside its contours alone")
{
    WriteProfile("RIDGE.PLI", {Start(0, 1), P(1, 0)});
    const auto withHole = Rectangle(5, 5, 35, 25) + Rectangle(28, 8, 32, 12);
    CheckHeights(Computed("RMAUER \"RIDGE.PLI\" 10 5 0 0.5 0 5", withHole),
                 {{10, 20, 1.5f}, {10, 20.5f, 1}, {15, 22.5f, 1.5f}, {10, 22.5f, Nothing}, {10, 17.5f, 1.5f}, {15, 17.5f, Nothing},
                  {4.5f, 22.5f, Nothing}, {30, 10, Nothing}, {34, 10, 1.5f}});
    // Turned to the left by a quarter, its top is the left edge.
    CheckHeights(Computed("RMAUER \"RIDGE.PLI\" 10 5 90 0 0 5", withHole), {{10, 7.5f, 1}, {7.5f, 15, 1}, {7.5f, 10, Nothing}, {12.5f, 10, 1}});
    CHECK(Computed("RMAUER \"RIDGE.PLI\" 0 0 0 0 0 5", Rectangle(0, 0, 2000, 2000)).empty());
}

TEST_CASE("the strands of a grid pass over and under each other")
{
    WriteProfile("RIDGE.PLI", {Start(0, 1), P(1, 0)});
    const auto area = Rectangle(2, 2, 38, 28);             // with the crossing width, crossings lie at multiples of 10
    CheckHeights(Computed("GITTER \"RIDGE.PLI\" 10 0 2 2 0 0.5 0 4", area),
                 {{11, 20, 3.5f}, {10, 21.25f, 1.56f}, {21.25f, 20, 1.56f}, {20, 21, 3.5f}, {20, 10, 3.5f},
                  {15, 20, 2.5f}, {15, 15, Nothing}, {1, 20, Nothing}});
    const auto rounded = Computed("GITTER \"RIDGE.PLI\" 10 0 2 2 1 0.5 0 4", area);
    CheckHeights(rounded, {{10, 20, 3.25f}, {15, 20, 2.5f}, {37.5f, 20, 2.09f}}, 0.02f);
}

TEST_CASE("the lines of wall and grid")
{
    CHECK(ReadAndWritten("RMAUER \"Standard.LG1\" 6 3 30 1 1") == "RMAUER \"#Rad004.000\" 6 3 30 1 1 4");
    CHECK(ReadAndWritten("GITTER \"leer\" 6 30 1 3 300 2 300 300") == "GITTER \"leer\" 6 30 1 3 0 2 0 4");
}

TEST_CASE_FIXTURE(TObjectUser, "a new wall has its joints taken away from the relief")
{
    pool(Rectangle(5, 5, 35, 25));
    ChooseEntry(1);
    type("10");
    type("5");
    type("0");
    ChooseEntry(7);
    run(NewWall);

    CHECK(ReadObjectProperties(1) == "RMAUER \"LINE0001.PLI\" 10 5 0 0 0 5");
    CheckHeights(relief(), {{10, 20, -1}, {10, 22.5f, 0}});
}
