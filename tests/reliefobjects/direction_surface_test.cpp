#include "reliefobjects/objects.h"

TEST_CASE("a direction surface stretches its profile from edge to edge")
{
    WriteProfile("RAMP.PLI", {Start(0, 0), P(1, 4)});
    const auto plate = Rectangle(10, 10, 30, 20);
    CheckHeights(Computed("SURFAR 0 1 \"RAMP.PLI\" \"*\" 4 0 0", plate), {{10, 15, 1}, {15, 12, 2}, {30, 15, 5}, {31, 15, Nothing}});
    CheckHeights(Computed("SURFAR 90 0 \"RAMP.PLI\" \"*\" 4 0 0", plate), {{15, 12.5f, 1}, {25, 17.5f, 3}});
    CheckHeights(Computed("SURFAR 45 0 \"RAMP.PLI\" \"*\" 4 0 0", plate), {{11, 17, 1}, {20, 15, 2}});
    // A hole divides its strips.
    CheckHeights(Computed("SURFAR 180 0 \"RAMP.PLI\" \"*\" 4 0 0", plate + Rectangle(14, 13, 22, 17)), {{11, 15, 3}, {18, 15, Nothing}, {28, 15, 1}});
    CHECK(ReadAndWritten("SURFAR 30 1 \"A.PLI\" \"*\" 4 0 0") == "SURFAR 30 1 \"A.PLI\" \"*\" 4 0 0");
}
