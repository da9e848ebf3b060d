#include "store/plane_geometry.h"

#include "store/vectors.h"

using doctest::Approx;

TEST_CASE("a circle goes through three points, wherever they lie")
{
    const struct { TVectorRecord a, b, c; float x, y, radius; } cases[] = {
        {P(0, 0), P(1, 0), P(0, 1), 0.5f, 0.5f, 0.70711f},
        {P(40000, 40000), P(40010, 40000), P(40005, 40005), 40005, 40000, 5},     // maps lie far out
    };
    for (const auto& c : cases) {
        const auto circle = CircleThrough3Points(c.a, c.b, c.c);
        CHECK(circle.kind == KindPoint);
        CHECK(+circle.x == Approx(c.x));
        CHECK(+circle.y == Approx(c.y));
        CHECK(+circle.z == Approx(c.radius));
    }
    const auto none = CircleThrough3Points(P(0, 0), P(5, 0), P(9, 0));
    CHECK(none.kind == KindEmpty);
    CHECK(+none.z == 9999.999f);
}

TEST_CASE("segments cross where they touch, lines beyond their ends too")
{
    const auto touch = IntersectSegments(P(0, 0), P(10, 0), P(10, 0), P(10, 5));
    REQUIRE(touch);
    CHECK(+touch->x == 10);
    CHECK_FALSE(IntersectSegments(P(0, 0), P(10, 0), P(0, 1), P(10, 1)));
    CHECK_FALSE(IntersectSegments(P(0, 0), P(10, 0), P(12, -1), P(12, 1)));
    const auto beyond = LineCrossing(P(0, 0), P(10, 0), P(12, 1), P(12, 2));
    REQUIRE(beyond);
    CHECK(+beyond->x == 12);
    CHECK(+beyond->y == 0);
}

TEST_CASE("the distance to a segment is measured from the nearer end once the point lies beside it")
{
    CHECK(SegmentDistance(P(0, 0), P(10, 0), P(4, 3)) == Approx(3));
    CHECK(SegmentDistance(P(0, 0), P(10, 0), P(13, 4)) == Approx(5));
    CHECK(SegmentDistance(P(1, 1), P(1, 1), P(4, 5)) == Approx(5));
    CHECK_FALSE(PointSegmentDistanceSq(P(0, 0), P(10, 0), P(11, 1)));
    CHECK(*PointSegmentDistanceSq(P(0, 0), P(10, 0), P(5, 2)) == Approx(4));
    CHECK(+NearestPointOnSegment(P(0, 0), P(10, 0), P(11, 1))->x == 10);
}

TEST_CASE("contours know their direction")
{
    const TVectorArray square{P(0, 0), P(10, 0), P(10, 10), P(0, 10), P(0, 0)};
    CHECK(ContourIsCounterClockwise(square));
    CHECK_FALSE(ContourIsCounterClockwise(TVectorArray(square.rbegin(), square.rend())));
    CHECK_FALSE(ContourIsCounterClockwise(std::span(square).first(3)));
}

TEST_CASE("corners are turns beyond the angle, or neighbours of very different length")
{
    const float threshold = CornerThreshold(30);
    CHECK(IsCorner(P(0, 0), P(5, 0), P(5, 5), threshold));
    CHECK_FALSE(IsCorner(P(0, 0), P(5, 0), P(10, 1), threshold));
    CHECK(IsCorner(P(0, 0), P(1, 0), P(12, 0), threshold));
    CHECK_FALSE(IsCorner(P(0, 0), P(0, 0), P(5, 0), threshold));
}

TEST_CASE("a tool cuts wider the deeper it goes, up to its shank")
{
    const struct { float tip, flank, ball, shank, depth, width; bool clamped; } cases[] = {
        {0.2f, 30, 0, 6, 1, 0.77735f, false},
        {0.2f, 30, 0, 6, 20, 6, true},
        {0, 0, 2, 2, 1, 1.73205f, false},     // within the ball
        {0, 0, 2, 2, 5, 2, false},
        {0, 30, 1, 6, 2, 1.73205f, false},    // ball up to 60 degrees, then the flank
        {0.2f, 30, 0, 6, -3, 0.2f, false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.depth);
        TToolRecord tool{.FEt = c.depth, .FrS = c.tip, .FWi = c.flank, .FrK = c.ball, .SnR = c.shank};
        CHECK(CuttingWidthAtDepth(tool) == Approx(c.width));
        CHECK(bool(tool.WidthClamped) == c.clamped);
        CHECK(+tool.FEt >= 0);
    }
}

TEST_CASE("numbers are rounded to even halves")
{
    CHECK(RoundToDecimals(1.25f, 1) == 1.2f);
    CHECK(RoundToDecimals(0.5f, 0) == 0);
    CHECK(RoundToDecimals(1.23456f, 3) == 1.235f);
}
