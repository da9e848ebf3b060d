#include "reliefobjects/object_storing.h"
#include "reliefobjects/objects.h"

TEST_CASE("projected strokes stand on the relief under their path")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(2, 0)});
    WriteProfile("FLAT.PLI", {Start(0, 1), P(2, 1)});
    auto slope = AllocReliefGrid(TestHeader(), 0);         // half as high as its y
    for (int row = 0; row < slope.rows(); row++) std::ranges::fill(slope.row(row), int16_t(row * 125));
    UpdateGridRange(slope);

    SUBCASE("and keep their shape across a slope, with round ends and corners")
    {
        CheckHeights(Computed("STREKA \"ROOF.PLI\" 1 1 0.5 0", Rectangle(10, 10, 30, 20), slope),
                     {{20, 10, 7.5f}, {20, 9, 6.5f}, {20, 11, 6.5f}, {10, 14, 9.5f}, {30.75f, 9, 6.25f}, {20, 15, Nothing}});
    }
    SUBCASE("without steps where a straight line is made of short ones")
    {
        const TVectorArray uphill{Start(10, 5), P(10, 10), P(10, 10), P(10, 11), P(10, 12), P(10, 20)};
        CheckHeights(Computed("STREKA \"FLAT.PLI\" 1 1 0 0", uphill, slope), {{10, 9, 5.5f}, {11, 10.5f, 6.25f}, {11, 11, 6.5f}});
    }
    SUBCASE("closed ones are filled to the profile's top")
    {
        const auto open = TVectorArray{Start(33, 5), P(33, 25), Start(39, 5), P(39, 25)};
        CheckHeights(Computed("STREKA \"ROOF.PLI\" 1 1 0.5 1", Rectangle(10, 10, 30, 20) + open, slope), {{20, 15, 10}, {36, 15, Nothing}});
    }
}

TEST_CASE_FIXTURE(TObjectUser, "a character projection is laid on the objects before it")
{
    const TVectorArray point{Start(20, 15), P(20, 15)};
    REQUIRE(StoreReliefObject(*LoadReliefObject(point, "ORNPKT 10 1 4 \"\" 0")));
    pool({Start(5, 15), P(35, 15)});
    ChooseEntry(4);                           // a preview leaves no trace
    ChooseEntry(5);
    run(NewCharacterProjection);

    CHECK(ReadObjectProperties(2) == "STREKA \"LINE0001.PLI\" 1 1 0 0");
    CheckHeights(relief(), {{20, 15, 11}, {26, 15, 9}, {7, 15, 1}, {20, 21, 8}});
}
