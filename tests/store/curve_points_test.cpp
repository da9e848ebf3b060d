#include "store/curve_points.h"

#include <cmath>

#include "store/plane_geometry.h"
#include "store/vectors.h"

using doctest::Approx;

TEST_CASE("arcs get as many lines as their size asks for, and end on their end")
{
    const struct { int resolution; float radius; double sweep; size_t points; } cases[] = {
        {8, 10, 2 * Pi, 126}, {26, 10, 2 * Pi, 408}, {8, 1, Pi / 2, 6}, {8, 300, 2 * Pi, 999}, {8, 200, 2 * Pi, 503},
        {8, 10, -2 * Pi, 126}, {8, 10, 0, 1}, {8, 300, 1e9, 1000},
    };
    const int before = ArcResolution;
    for (const auto& c : cases) {
        CAPTURE(c.radius);
        CAPTURE(c.sweep);
        ArcResolution = c.resolution;
        TVectorArray points;
        ArcToPoints(points, P(c.radius, 0, -2), c.radius, c.radius, 0, c.sweep);
        CHECK(points.size() == c.points);
        CHECK(+points.back().x == Approx(c.radius * std::cos(c.sweep)).epsilon(1e-5));
        for (const auto& point : points) {
            CHECK(DistanceFromCircle({KindPoint, 0, 0, c.radius}, point) < 0.001f);
            CHECK(+point.z == -2);
        }
    }
    ArcResolution = before;
}

TEST_CASE("drawing tools get at least ten lines, and none without length")
{
    TVectorArray points;
    ArcToPointsDistinct(points, P(5, 0), 5, 5, 0, 0.1);
    CHECK(points.size() == 10);
    points.clear();
    ArcToPointsDistinct(points, P(0.001f, 0), 0.001, 0.001, 0, 0.5);
    CHECK(points.size() == 1);
}

TEST_CASE("an arc through three points runs by the middle one")
{
    const auto clockwise = ArcThrough3Points(P(0, 0), P(1, 1), P(2, 0));
    CHECK(clockwise.radius == Approx(1));
    CHECK(clockwise.start == Approx(Pi));
    CHECK(clockwise.sweep == Approx(-Pi));
    CHECK(ArcThrough3Points(P(0, 0), P(1, -1), P(2, 0)).sweep == Approx(Pi));
    CHECK(ArcThrough3Points(P(0, 0), P(1, 0), P(2, 0)).sweep == 0);

    const auto far = ArcThrough3Points(P(40000, 0), P(40005, 5), P(40010, 0));
    CheckPoint(ArcEndPoint(P(40000, 0), far), 40010, 0);
}

TEST_CASE("from its centre an arc takes the shorter way")
{
    CHECK(ArcFromCentre(P(1, 0), P(0, 1), P(0, 0)).sweep == Approx(Pi / 2));
    CHECK(ArcFromCentre(P(1, 0), P(0, -1), P(0, 0)).sweep == Approx(-Pi / 2));
    CHECK(ArcFromCentre(P(1, 0), P(1, 0), P(0, 0)).sweep == Approx(2 * Pi));
}

TEST_CASE("an arc is extended along its circle, a line along itself")
{
    const auto end = ArcExtensionPoint(P(10, 0), P(0, 10), P(-10, 0), false);
    CheckPoint(end, float(10 * std::cos(Pi + Pi / 180)), float(10 * std::sin(Pi + Pi / 180)));
    CHECK(+ArcExtensionPoint(P(10, 0), P(0, 10), P(-10, 0), true).y < 0);
    CheckPoint(ArcExtensionPoint(P(0, 0), P(1, 0), P(2, 0), false), 2.02f, 0);
    CheckPoint(ArcExtensionPoint(P(0, 0), P(1, 0), P(2, 0), true), -0.02f, 0);
}

TEST_CASE("an ellipse in a box is a closed contour")
{
    const auto contour = EllipseInBoxToPoints({{KindBoxMin, 0, 0}, {KindBoxMax, 20, 10}});
    CHECK(contour.front().kind == KindContour);
    CheckPoint(contour.front(), 20, 5);
    CHECK(contour.back().kind == KindPoint);
    CHECK(SamePoint(contour.back(), contour.front()));
}

TEST_CASE("Bezier curves end on their last control point")
{
    const TVectorRecord controls[] = {P(0, 0, 0), P(0, 10, 1), P(10, 10, 2), P(10, 0, 3)};
    TVectorArray points;
    BezierToPoints(points, controls, 2);
    REQUIRE(points.size() == 2);
    CheckPoint(points[0], 5, 7.5f);
    CheckPoint(points[1], 10, 0);
    BezierToPoints3D(points, controls, 1);
    CHECK(points.back().kind == KindLine);
    CHECK(+points.back().z == 3);
}

TEST_CASE("splines are smooth and begin and end on their outer points")
{
    for (size_t between = 0; between <= 10; between++) {
        CAPTURE(between);
        TVectorArray controls;
        for (size_t i = 1; i <= between; i++) controls.push_back(P(float(i), i % 2 ? 4.0f : -4.0f));
        TVectorArray points{P(0, 0)};
        SplineToPoints(points, P(0, 0), controls, P(float(between + 1), 0), 50);
        CheckPoint(points.back(), float(between + 1), 0);
        const float threshold = CornerThreshold(25);
        for (size_t i = 1; i + 1 < points.size(); i++) CHECK_FALSE(IsCorner(points[i - 1], points[i], points[i + 1], threshold));
    }
}

TEST_CASE("a curve through points meets all of them and leaves towards the outer ones")
{
    const TVectorRecord through[] = {P(0, 0), P(10, 5), P(20, 0), P(30, 5)};
    TVectorArray points;
    CurveThroughPoints(points, P(0, -1), through, P(30, 9), 20);
    REQUIRE(points.size() == 60);
    for (int i = 1; i < 4; i++) CheckPoint(points[size_t(i) * 20 - 1], through[i].x, through[i].y);
    CHECK(+points[0].y > +points[0].x);        // it starts upwards, away from the point before
    CHECK(std::abs(points[59].x - points[58].x) < +(points[59].y - points[58].y));
}
