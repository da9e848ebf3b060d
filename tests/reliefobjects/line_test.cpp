#include "reliefobjects/objects.h"

namespace {

const TVectorArray Roof{Start(0, 2), P(4, 0)}, Gutter{Start(0, 0), P(4, 2)};       // profiles, 4 mm from the middle to the edge
const TVectorArray Straight{Start(10, 10), P(30, 10)}, Corner{Start(10, 10), P(30, 10), P(30, 22)};

}  // namespace

TEST_CASE("a line object raises its profile along its paths")
{
    WriteProfile("ROOF.PLI", Roof);
    WriteProfile("GUTTER.PLI", Gutter);

    SUBCASE("with round ends, on its base height")
    {
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 1 4 0.5 0", Straight),
                     {{20, 10, 2.5f}, {20, 12, 1.5f}, {20, 7, 1}, {20, 14.5f, Nothing}, {32, 10, 1.5f}, {8, 10, 1.5f}});
    }
    SUBCASE("with flat ends, but round corners")
    {
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 0 4 0 0", Corner), {{9.5f, 10, Nothing}, {30, 22.5f, Nothing}, {31.5f, 8, 0.75f}});
    }
    SUBCASE("on the left or on the right alone")
    {
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 0 4 0 1", Corner), {{20, 12, 1}, {20, 8, Nothing}, {31.5f, 8, Nothing}, {29, 12, 1.5f}, {9, 11, Nothing}});
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 1 4 0 2", Corner),
                     {{20, 12, Nothing}, {20, 8, 1}, {31.5f, 8, 0.75f}, {8.5f, 8, 0.75f}, {8.5f, 12, Nothing}});
    }
    SUBCASE("ridges cross at the higher one, gutters at the lower one")
    {
        const TVectorArray cross{Start(10, 10), P(30, 10), P(20, 2, PenUpDepth), P(20, 20)};
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 1 4 0 0", cross), {{21, 13, 1.5f}, {27, 4, Nothing}});
        CheckHeights(Computed("STRECK \"GUTTER.PLI\" 1 4 0 0", cross), {{21, 13, 0.5f}});
    }
    SUBCASE("separate lines bring their heights, and a point is a dome")
    {
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 0 4 0 0", {Start(10, 10), Line(10, 10, -1), Line(30, 10, 3)}), {{10, 10, 1}, {20, 12, 2}, {9, 10, Nothing}});
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 0 4 0 0", {Start(10, 10), P(10, 10)}), {{10, 10, 2}, {8, 10, 1}});
    }
    SUBCASE("nothing with a profile of next to no width")
    {
        WriteProfile("THIN.PLI", {Start(0, 2), P(1e-42f, 0)});
        CheckHeights(Computed("STRECK \"THIN.PLI\" 1 4 0 0", Straight), {{20, 10, Nothing}});
    }
    SUBCASE("a lone point as a dome on its own height")
    {
        CheckHeights(Computed("STRECK \"ROOF.PLI\" 1 4 0.5 0", {Start(20, 20), P(20, 20, 1.5f)}), {{20, 20, 4}});
    }
    SUBCASE("not without its profile") { CHECK(Computed("STRECK \"GONE.PLI\" 1 4 0 0", Straight).empty()); }
}

TEST_CASE("the line of a line object")
{
    CHECK(ReadAndWritten("STRECK \"A B.PLI\" 0 5 -1.25 2") == "STRECK \"A B.PLI\" 0 5 -1.25 2");
    CHECK(ReadAndWritten("STRECK \"A.PLI\" 300 255 0.1234") == "STRECK \"A.PLI\" 4 4 0.123 0");
}

TEST_CASE_FIXTURE(TObjectUser, "a line object is made in its dialog from the vectors of the pool")
{
    pool(Straight + TVectorArray{Start(10, 20), P(30, 20)});
    ChooseEntry(2);                           // flat ends
    ChooseEntry(4);
    type("0.5");
    ChooseEntry(7);
    run(NewLine);

    CHECK(ReadObjectProperties(1) == "STRECK \"LINE0001.PLI\" 0 4 0.5 0");
    CHECK(objects() == "11(10 10 -1001) 10(30 10) 10(10 20 -10000) 10(30 20)");
    CHECK(pool() == "");
    CheckHeights(relief(), {{20, 10, 1.5f}, {20, 20, 1.5f}, {20, 15, 0}, {9.5f, 10, 0}});
}
