#include "reliefobjects/kernels/control_surface.h"
#include "reliefobjects/objects.h"

namespace {

// Over 3 x 3 control points, 10 mm apart from 10, 5.
TVectorArray ElementWithNet(const TVectorArray& contour, const std::function<float(float x, float y)>& height)
{
    auto element = contour;
    for (const float y : {5.0f, 15.0f, 25.0f}) {
        element.push_back(P(10, y, y == 5 ? -10001 : PenUpDepth));
        for (const float x : {10.0f, 20.0f, 30.0f}) element.push_back(Line(x, y, height(x, y)));
    }
    return element;
}

}  // namespace

TEST_CASE("a surface runs through its control points")
{
    const auto peak = [](float x, float y) { return x == 20 && y == 15 ? 4.0f : 0.0f; };
    const auto inside = Rectangle(11, 6, 29, 24);
    SUBCASE("linear, and nothing beyond the net")
    {
        CheckHeights(Computed("SURFAS 1 3 3 0 4", ElementWithNet(Rectangle(5, 6, 29, 24), peak)),
                     {{20, 15, 5}, {15, 15, 3}, {25, 10, 2}, {8, 15, Nothing}, {29.75f, 15, Nothing}});
    }
    SUBCASE("a spline is round at the top, and keeps a plane")
    {
        const auto hill = Computed("SURFAS 0 3 3 1 4", ElementWithNet(inside, peak));
        CheckHeights(hill, {{20, 15, 4}, {20.5f, 15, 4}, {20, 14.5f, 4}}, 0.06f);
        CHECK(HeightAt(hill, 15, 15) > 2.1f);
        const auto plane = ElementWithNet(inside, [](float x, float y) { return x / 10 + y / 5; });
        CheckHeights(Computed("SURFAS 0 3 3 1 4", plane), {{11, 6, 2.3f}, {29, 23.5f, 7.6f}, {17, 19, 5.5f}});
    }
    SUBCASE("the records count, not what the line claims")
    {
        CHECK(ReadAndWritten("SURFAS 2.5 500 0 1 4", ElementWithNet(inside, peak)) == "SURFAS 2.5 3 3 1 4");
        CheckHeights(Computed("SURFAS 2.5 5 4 1 4", inside), {{20, 15, 2.5f}});
    }
}

TEST_CASE_FIXTURE(TObjectUser, "the points of a new surface are typed, wheeled and moved in its dialog")
{
    pool(Rectangle(10, 10, 30, 20));
    cancel();                                 // keeps the proposed net: 4 x 3 points from 9, 9.5 to 31, 20.5
    ChooseEntry(2);                           // linear
    ChooseEntry(6);
    clickAt(9, 15);
    type("3");
    cancel();
    ChooseEntry(5);
    clickAt(31, 15);
    Script::TurnWheel(120);
    Script::PressKey(Key::F1);
    cancel();
    ChooseEntry(4);
    clickAt(9, 9.5f);
    type("8 9");
    cancel();
    ChooseEntry(8);
    ChooseEntry(9);
    run(NewSurface);

    CHECK(ReadObjectProperties(1) == "SURFAS 0 4 3 0 4");
    const auto rows = ControlRowsOf(ReadObjectLayer().load(0)->secondPart);
    REQUIRE(rows.size() == 3);
    CHECK(objects().find("10(8 9 -10001) 12(8 9") != std::string::npos);
    CHECK(+rows[1][3].z == doctest::Approx(0.1));
    CheckHeights(relief(), {{12, 15, 1.773f}, {20, 15, 0}, {9.5f, 15, 0}});
}
