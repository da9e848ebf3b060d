#include "reliefobjects/objects.h"

TEST_CASE("the heights of a 3-D line raise its profile, scale it, or carry it")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)});
    const TVectorArray ramp{Start(10, 10), Line(10, 10, 0), Line(30, 10, 4)};

    CheckHeights(Computed("LINE3D \"ROOF.PLI\" 9 9 1 4", ramp), {{15, 10, 1}, {15, 11, 0.5f}, {15, 13, Nothing}, {32, 10, 3}});
    CheckHeights(Computed("LINE3D \"ROOF.PLI\" 9 9 0 4 2", ramp), {{15, 10, 2}, {25, 12, 3}, {10, 10, Nothing}, {32, 10, Nothing}});
    CheckHeights(Computed("LINE3D \"ROOF.PLI\" 9 9 0 4 0", ramp), {{15, 10, 3}, {15, 12, 2}});
    CheckHeights(Computed("LINE3D \"ROOF.PLI\" 1 3 0 4 1", {Start(10, 10), P(10, 10)}), {{10, 10, 3}, {8, 10, 2}});
}

TEST_CASE_FIXTURE(TObjectUser, "the dialog of a 3-D line gives each path heights from its start to its end")
{
    pool({Start(10, 10), P(25, 10), P(25, 15), Start(10, 20), Line(30, 20, 7)});
    ChooseEntry(7);                           // a preview with other heights leaves nothing behind
    ChooseEntry(4);
    type("3");
    ChooseEntry(8);
    run(NewLine3D);

    CHECK(ReadObjectProperties(1) == "LINE3D \"LINE0001.PLI\" 1 3 1 5 1");
    CHECK(objects() == "11(10 10 -1001) 12(10 10 1) 12(25 10 2.5) 12(25 15 3) 10(10 20 -10000) 12(10 20 1) 12(30 20 3)");
    CheckHeights(relief(), {{20, 20, -2}}, 0.03f);
}
