#include "reliefobjects/objects.h"

TEST_CASE("a gradient runs from its reference to the far side")
{
    const TVectorArray atCorner{Start(10, 20), Line(10, 10, -1), P(10, 10), Line(10, 10, -2), P(20, 10), P(20, 20), P(10, 20)};
    CheckHeights(Computed("VERLAU 5 1 4", atCorner), {{10, 10, 5}, {15, 15, 3}, {15, 12, 3}, {10, 15, 3}, {20, 15, 1}});
    CheckHeights(Computed("VERLAU 5 -1 4", atCorner), {{15, 15, Nothing}});
    CHECK(Computed("VERLAU 5 1 4", Rectangle(10, 10, 20, 20)).empty());
}

TEST_CASE_FIXTURE(TObjectUser, "the reference of a gradient is picked on its contour")
{
    pool(Rectangle(10, 10, 30, 20));
    SUBCASE("the first edge, which a second pick that is given up doesn't take away")
    {
        ChooseEntry(4);
        clickAt(20, 10);
        ChooseEntry(3);
        cancel();
        ChooseEntry(7);
        run(NewGradient);
        CHECK(objects() == "11(10 20 -1001) 12(10 10 -1) 10(10 10) 10(30 10) 12(30 10 -2) 10(30 20) 10(10 20)");
        CheckHeights(relief(), {{20, 10, 1}, {12, 12.5f, 0.75f}, {25, 17.5f, 0.25f}});
    }
    SUBCASE("a stretch across the start")
    {
        ChooseEntry(5);
        clickAt(10, 15);
        clickAt(20, 10);
        ChooseEntry(7);
        run(NewGradient);
        CHECK(objects() == "11(30 20 -1001) 12(10 20 -1) 10(10 20) 10(10 10) 10(30 10) 12(30 10 -2) 10(30 20)");
    }
    CHECK(ReadObjectProperties(1) == "VERLAU 1 0 4");
}
