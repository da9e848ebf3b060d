#include "vectorops/rounding.h"

#include "store/plane_geometry.h"
#include "store/vectors.h"

TEST_CASE("corners become curves that begin at the distance, or in the middle of a short line")
{
    const TVectorArray stairs{Start(0, 0), P(10, 0), P(10, 10), P(11, 10), P(11, 20)};
    CHECK(Text(RoundedCorners(stairs, {RoundWithThreePoints, 2})) ==
          "11(0 0) 10(10 0) 10(10 8) 10(10.125 9.5) 10(10.5 10) 10(10.875 10.5) 10(11 12) 10(11 20)");
    CHECK(Text(RoundedCorners({Start(0, 0), P(10, 0), P(10, 10)}, {2, 2, true})) == "11(0 0) 10(8 0) 10(9.5 0.5) 10(10 2) 10(10 10)");
    CHECK(RoundedCorners({Start(0, 0), P(10, 0), P(10, 10)}, {RoundAutomatically, 2, true}).size() == 7);

    const TVectorArray noCorners{Start(0, 0), P(0, 0), Start(0, 0), Line(0, 0, 1), P(5, 5, PenUpDepth), P(6, 6)};
    CHECK(Text(RoundedCorners(noCorners, {5, 1, true})) == Text(noCorners));
}

TEST_CASE("arcs around one centre that close become a full circle")
{
    const float half = float(Pi);
    const TVectorArray circle{Start(5, 0), {KindArc, 5, 0, half}, P(-5, 0), {KindArc, 5, half, half}, P(5, 0)};
    CHECK(Text(MergeArcsIntoFullCircles(circle, 0.01f)) == "11(5 0) 13(5 0 6.283) 10(5 0)");
    const TVectorArray lens{Start(5, 0), {KindArc, 7.071f, half / 4, half / 2}, P(-5, 0), {KindArc, 7.071f, 1.25f * half, half / 2}, P(5, 0)};
    CHECK(Text(MergeArcsIntoFullCircles(lens, 0.01f)) == Text(lens));
}

TEST_CASE("an arc becomes Bezier curves that stay on its circle and end on its point")
{
    const float sweep = Radians(-100);
    const auto end = P(10 * std::cos(sweep), 10 * std::sin(sweep));
    const auto curves = ConvertArcsToBeziers({Start(10, 0), {KindArc, 10, 0, sweep}, end, P(0, 0)});
    REQUIRE(curves.size() == 11);
    for (size_t i = 0; i < 9; i += 3) {
        const auto middle = [&](auto of) { return (of(curves[i]) + 3 * of(curves[i + 1]) + 3 * of(curves[i + 2]) + of(curves[i + 3])) / 8; };
        CHECK(std::hypot(middle([](auto r) { return r.x; }), middle([](auto r) { return r.y; })) == doctest::Approx(10));
    }
    CHECK(curves[9].kind == KindBezierEnd);
    CHECK(SamePoint(curves[9], end));
}
