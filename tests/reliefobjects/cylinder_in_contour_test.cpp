#include "reliefobjects/objects.h"

TEST_CASE("a cylinder in a contour has its profile's height at the distance from its axis")
{
    WriteProfile("ROOF.PLI", {Start(0, 3), P(4, 1)});
    CheckHeights(Computed("KOZYLI \"ROOF.PLI\" 0.5 10 15 50 15 4", Rectangle(4, 7, 36, 23)),
                 {{20, 15, 3.5f}, {20, 13, 2.5f}, {8, 15, 2.5f}, {20, 22, 1.5f}, {38, 15, Nothing}});
}

TEST_CASE_FIXTURE(TObjectUser, "a cylinder in a contour insists on an axis, which can be taken from the pool")
{
    pool(Rectangle(4, 7, 36, 23));
    ChooseEntry(7);
    Script::PressButton("Nein");
    Script::Call([] { pool({Start(1, 1), P(10, 15), P(30, 15)}); });
    ChooseEntry(4);
    clickAt(20, 16);
    ChooseEntry(7);
    run(NewCylinder);
    CHECK(ReadObjectProperties(1) == "KOZYLI \"LINE0001.PLI\" 0 10 15 30 15 4");
}
