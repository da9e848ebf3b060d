#include "reliefobjects/objects.h"

namespace {

const TVectorArray Field = Rectangle(4, 7, 36, 23);        // 8 mm from the middle to the long edges

// As it is stored behind the contours: straight along x, rising evenly.
TVectorArray Curve(float y, float startHeight, float endHeight, float mark = -10001)
{
    TVectorArray curve{P(14, y, mark)};
    for (const float i : {0.0f, 1.0f, 2.0f, 3.0f}) curve.push_back(Line(14 + 4 * i, y, std::lerp(startHeight, endHeight, i / 3)));
    return curve;
}

}  // namespace

TEST_CASE("balances are 0 on the contours, full on their ridge, and between them as the transition has it")
{
    const struct { std::string transition; float halfway, quarter; } cases[] = {{"0", 2, 1}, {"1", 3, 1.75f}, {"2", 2, 0.625f}};
    for (const auto& c : cases) {
        CAPTURE(c.transition);
        for (const auto& grid : {Computed("LINIEA 4 14 15 26 15 4 " + c.transition + " 1", Field),
                                 Computed("POLYLA 0 4 " + c.transition + " 1 0 1", Field + Curve(15, 4, 4))})
            CheckHeights(grid, {{20, 15, 4}, {20, 19, c.halfway}, {20, 9, c.quarter}, {31, 15, c.halfway}, {4, 15, 0}, {20, 24, Nothing}});
    }
}

TEST_CASE("a line balance leaves no cell out between its steps, and may peak in a point")
{
    CheckHeights(Computed("LINIEA 4 20 15 20 15 4 0 3", Field), {{20, 19, 2}, {28, 15, 2}, {28.25f, 15, 1.9375f}, {28.5f, 15, 1.875f}}, 0.02f);
    CHECK(ReadAndWritten("LINIEA 5 1 2 3.5 4 -2 1 0") == "LINIEA 5 1 2 3.5 4 -2 1 1");
}

TEST_CASE("a polyline balance follows the heights along its curves")
{
    const auto two = Field + Curve(11, 1, 1) + Curve(15, 6, 6, PenUpDepth);
    SUBCASE("on its base height") { CheckHeights(Computed("POLYLA 0.5 4 0 1 0 1", Field + Curve(15, 1, 4)), {{14, 15, 1.5f}, {22, 15, 3.5f}, {22, 19, 2}}); }
    SUBCASE("of the nearest one") { CheckHeights(Computed("POLYLA 0 4 0 1 0 1", two), {{20, 11, 1}, {20, 14, 5.25f}}); }
    SUBCASE("of the one that gives most") { CheckHeights(Computed("POLYLA 0 4 0 1 0 2", two), {{20, 11, 3}, {20, 14, 5.25f}}); }
    SUBCASE("smoothed") { CheckHeights(Computed("POLYLA 0 4 0 3 1 1", Field + Curve(15, 4, 4)), {{20, 15, 4 - 0.25f / 3}, {20, 19, 2}}); }
    SUBCASE("not without one") { CHECK(Computed("POLYLA 0 4 0 1 0 1", Field + TVectorArray{P(1, 1, -10001), Line(1, 1)}).empty()); }
}

TEST_CASE_FIXTURE(TObjectUser, "the line of a line balance is entered in its dialog")
{
    pool(Field);
    ChooseEntry(7);
    acknowledge();                            // there is none yet
    ChooseEntry(1);
    type("14 15");
    type("26 15");
    ChooseEntry(2);
    type("4");
    ChooseEntry(3);
    ChooseEntry(7);
    run(NewLineBalance);

    CHECK(ReadObjectProperties(1) == "LINIEA 4 14 15 26 15 4 1 2");
    CheckHeights(relief(), {{20, 15, 4}, {20, 19, 3}});
}

TEST_CASE_FIXTURE(TObjectUser, "height curves are entered, moved, raised and deleted in the dialog, and stored with the contours")
{
    pool(Field);
    ChooseEntry(1);
    for (const char* point : {"10 10", "30 10", "15 10", "25 10", "14 15", "26 15"}) type(point);
    cancel();                                 // straight as it is
    cancel();
    ChooseEntry(2);                           // the start of the second one
    clickAt(13, 16);
    type("12 16");
    cancel();
    ChooseEntry(4);
    clickAt(18, 16);
    Script::TurnWheel(120);
    Script::TurnWheel(120);
    clickAt(18, 16);
    cancel();
    ChooseEntry(5);
    clickAt(27, 15);
    type("3");
    cancel();
    ChooseEntry(3);
    clickAt(25, 9);
    Script::PressKeys("\r");
    ChooseEntry(13);
    ChooseEntry(14);
    run(NewPolylineBalance);

    CHECK(ReadObjectProperties(1) == "POLYLA 0 1 1 3 1 2");
    CHECK(objects().ends_with("10(4 7) 10(12 16 -10001) 12(12 16 0.5) 12(18 15 0.7) 12(22 15 0.5) 12(26 15 3)"));
    CheckHeights(relief(), {{26.5f, 15, 3}, {2, 2, 0}}, 0.1f);
}
