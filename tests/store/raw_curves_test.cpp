#include "store/raw_curves.h"

#include <utility>

#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "store/plane_geometry.h"
#include "store/vectors.h"

TEST_CASE("starts and points that add nothing are dropped")
{
    const struct { TVectorArray raw; const char* text; } cases[] = {
        {{Start(0, 0), P(10, 0), Start(10, 0), P(10, 10)}, "11(0 0) 10(10 0) 10(10 10)"},
        {{Start(0, 0), P(9, 0), P(9, 9), P(0, 0), Start(0, 0), P(3, 0)}, "11(0 0) 10(9 0) 10(9 9) 10(0 0) 11(0 0) 10(3 0)"},
        {{Start(0, 0), P(10, 0), Start(10, 0, 1), P(10, 10)}, "11(0 0) 10(10 0) 11(10 0 1) 10(10 10)"},
        {{Start(0, 0), P(10, 0), P(10.0005f, 0), P(10, 0, 1)}, "11(0 0) 10(10 0) 10(10 0 1)"},
        {{Start(0, 0), P(9, 0), P(9, 9), P(0, -0.001f), P(0, 0)}, "11(0 0) 10(9 0) 10(9 9) 10(0 0)"},       // else it would stay open
        {{Start(0, 0), {20, 5, 0}, {21, 0, 3}, P(1, 1)}, "11(0 0) 10(1 1)"},           // an ellipse without height
        {{Start(0, 0), P(1, 0), {KindLayer, 17.4f}, P(1, 0)}, "11(0 0) 10(1 0) 128(1 0) 10(1 0)"},
        {{Start(0, 0), {19, 3, 3}, {24, 5, 5}, Line(1, 0, -2), {KindPenUp, 5, 5}, {KindPathEnd}}, "11(0 0) 12(1 0 -2) 27(5 5) 9(0 0)"},
        {{Start(0, 0), P(1, 0), {KindPathEnd}, Start(1, 0), P(2, 0)}, "11(0 0) 10(1 0) 9(0 0) 11(1 0) 10(2 0)"},
        {{Start(0, 0), {25, 5, 0}, {26, 5, 5}}, "11(0 0) 10(3.75 1.25) 10(5 5)"},
    };
    const int before = std::exchange(CurveDivisions, 2);
    for (const auto& c : cases) CHECK(Text(ResolveRawRecords(c.raw)) == c.text);
    CHECK(Text(ResolveRawRecords(cases[0].raw, 0.001f, RawStartsStay)) == Text(cases[0].raw));
    CurveDivisions = before;
}

TEST_CASE("arcs begin at the current point and close their contour")
{
    const TVectorArray circle{Start(10, 0, -1), {13, 10, 0, float(2 * Pi)}};
    const auto points = ResolveRawRecords(circle);
    CHECK(points.size() == 409);
    for (const auto& p : points) CHECK(PointDistance(p, {}) == doctest::Approx(10));
    CHECK(+points.back().z == -1);

    const TVectorArray nearly{Start(10, 0), {13, 10, 0, float(2 * Pi - 0.001)}};
    CHECK_FALSE(SamePoint(ResolveRawRecords(nearly).back(), nearly[0]));
    const auto closed = ResolveRawRecords(nearly, 0.001f, RawArcsCloseContours | RawCurvesWithDepth);
    CHECK(SamePoint(closed.back(), nearly[0]));
    CHECK(closed.back().kind == KindLine);
}

TEST_CASE("a smooth curve meets its points, one that never ends becomes lines")
{
    const TVectorArray curve{Start(0, 0), {17, 0, 5}, {18, 10, 5}, {18, 20, 0}, {17, 30, 0}};
    const auto points = ResolveRawRecords(curve);
    CHECK(points.size() == 1 + 2 * CurveDivisions);
    CheckPoint(points[size_t(CurveDivisions)], 10, 5);
    CheckPoint(points.back(), 20, 0);
    CHECK(Text(ResolveRawRecords({curve.begin(), curve.end() - 1})) == "11(0 0) 10(10 5) 10(20 0)");

    const auto smooth = SmoothPolyline({P(0, 0, 0), P(10, 10, 2), P(20, 0, 4)}, 10);
    CHECK(smooth.size() == 21);
    CHECK(Text({smooth[0], smooth[10], smooth[20]}) == "10(0 0) 12(10 10 2) 12(20 0 4)");
}

TEST_CASE("contours that turn one way are told from others")
{
    const struct { TVectorArray contour; bool same; } cases[] = {
        {{Start(0, 0), P(0, 5), P(5, 5), P(5, 0), P(0, 0)}, true},
        {{Start(0, 0), P(9, 0), P(9, 4), P(4, 4), P(4, 9), P(0, 9), P(0, 0)}, false},  // an L
        {{Start(0, 0), P(5, 0), P(9, 0), P(9, 9), P(0, 0)}, false},                    // straight on counts as right
        {{Start(0, 0), P(5, 0)}, false},
    };
    for (const auto& c : cases) CHECK(AllTurnsSameDirection(c.contour) == c.same);
}
