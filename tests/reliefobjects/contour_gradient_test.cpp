#include "paths/orientation.h"
#include "reliefobjects/objects.h"

TEST_CASE_FIXTURE(TObjectUser, "a contour gradient follows its profile to one side of the contour")
{
    constexpr float halfCell = 0.13f;
    WriteProfile("RAMP.PLI", {Start(0, 0), P(4, 4)});
    for (const auto& square : {Rectangle(10, 8, 24, 22), ReversedContours(Rectangle(10, 8, 24, 22))}) {
        CheckHeights(Computed("KONTUR \"RAMP.PLI\" 1 0 4 1", square), {{12, 15, 3}, {17, 19, 4}, {17, 15, Nothing}, {9, 15, Nothing}}, halfCell);
        CheckHeights(Computed("KONTUR \"RAMP.PLI\" 1 1 4 0", square), {{8, 15, 2}, {6.5f, 4.5f, 3.5f}, {12, 15, Nothing}}, halfCell);
        CheckHeights(Computed("KONTUR \"RAMP.PLI\" 0 1 4 0", square), {{8, 6, 2.9f}, {6.5f, 4.5f, Nothing}}, halfCell);
    }
    CHECK(Computed("KONTUR \"RAMP.PLI\" 1 1 4 0", Rectangle(10, 8, 24, 22) + Rectangle(20, 15, 30, 25)).empty());
}
