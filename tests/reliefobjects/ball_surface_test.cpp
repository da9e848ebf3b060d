#include "reliefobjects/object_dialog.h"
#include "reliefobjects/objects.h"

TEST_CASE("a ball surface is the cap of a stretched sphere, faded out at its contours")
{
    const auto field = Rectangle(4, 7, 36, 23);
    SUBCASE("twice as long as wide, on its base height")
    {
        CheckHeights(Computed("BALLFL 2 0 1 1 0.5 20 15 10 5 4", field), {{20, 15, 2.5f}, {20, 18, 1.5f}, {26, 15, 1.5f}, {20, 19.5f, 0.5f}, {2, 15, Nothing}});
    }
    SUBCASE("with a linear edge, around a hole too")
    {
        const auto ring = field + TVectorArray{P(18, 14, PenUpDepth), P(22, 14), P(22, 16), P(18, 16), P(18, 14)};
        CheckHeights(Computed("BALLFL 2 1 1 2 0 20 15 90000 90000 4", ring), {{10, 15, 2}, {5, 15, 1}, {22.5f, 15, 0.5f}, {20, 15, Nothing}});
    }
    SUBCASE("not without a radius") { CHECK(Computed("BALLFL 2 0 1 1 0 20 15 0 5 4", field).empty()); }
}

TEST_CASE_FIXTURE(TObjectUser, "a new ball surface fits its contour, and keeps that footprint at another height")
{
    const TVectorArray rhombus{Start(4, 15), P(20, 7), P(36, 15), P(20, 23), P(4, 15)};
    pool(rhombus);
    ChooseEntry(1);
    type("2");
    ChooseEntry(9);
    ChooseEntry(10);
    run(NewBallSurface);
    CHECK(ReadObjectProperties(1) == "BALLFL 2 2 1 2 0 20 15 34 17 4");
    CheckHeights(relief(), {{20, 15, 2}, {5, 8, 0}});

    pool(rhombus);                            // the next one begins with that height
    ChooseEntry(10);
    run(NewBallSurface);
    CHECK(ReadObjectProperties(2) == "BALLFL 2 2 1 1.3 0 20 15 34 17 4");
}

TEST_CASE_FIXTURE(TObjectUser, "a low dome after a high one stands on its own contour")
{
    const auto square = Rectangle(10, 10, 13, 13);
    pool(square);
    ChooseEntry(1);
    type("5");
    ChooseEntry(10);
    run(NewBallSurface);
    pool(square);
    ChooseEntry(1);
    type("0.5");
    ChooseEntry(10);
    SUBCASE("as a new one") { run(NewBallSurface); }
    SUBCASE("when the high one is lowered later") { CHECK(OpenReliefObjectDialog(0)); }
    const auto layer = ReadObjectLayer();
    auto heights = AllocReliefGrid(TestHeader());
    REQUIRE(layer.load(layer.objects.size() - 1)->Compute(heights, AllocReliefGrid(TestHeader(), 0)));
    CheckHeights(heights, {{11.5f, 11.5f, 0.5f}, {10.5f, 11.5f, 0.39f}}, 0.02f);
}
