#include "paths/contour_transform.h"

#include "platform/script.h"
#include "store/vectors.h"

TEST_CASE("contours move sideways, corners to where the moved lines meet")
{
    const TVectorArray line{Start(0, 0), P(10, 0)}, square = Rectangle(0, 0, 10, 10), hole{Start(5, 5), P(5, 5)};
    const struct { TVectorArray records; int mode; float distance; const char* moved; } cases[] = {
        {line, 0, 1, "11(0 1) 10(10 1)"},
        {line, 0, -1, "11(0 -1) 10(10 -1)"},
        {{Start(0, 0), P(5, 0), P(10, 0)}, 0, 1, "11(0 1) 10(5 1) 10(10 1)"},
        {{Start(0, 0), P(10, 0), P(10, 10)}, 0, 1, "11(0 1) 10(9 1) 10(9 10)"},
        {square, 0, 1, "11(1 1) 10(9 1) 10(9 9) 10(1 9) 10(1 1)"},
        {square, 0, -1, "11(-1 -1) 10(11 -1) 10(11 11) 10(-1 11) 10(-1 -1)"},
        {hole, 0, 1, ""},
        {hole, TransformPointsToSquares, 1, "11(4 4) 10(6 4) 10(6 6) 10(4 6) 10(4 4)"},
        {{Start(0, 0), Line(10, 0, -1)}, 0, 1, ""},
        {{Start(0, 0), P(10, 0), P(0, 5, PenUpDepth), P(10, 5)}, 0, 1, "11(0 1) 10(10 1) 11(0 6) 10(10 6)"},      // two shapes of a group
        {square, TransformFilters | TransformQuietly, 11, ""},         // farther than its sides are long
    };
    for (const auto& c : cases) {
        CAPTURE(Text(c.records));
        CHECK(Text(TransformContours(c.records, c.mode, c.distance)) == c.moved);
    }
    CHECK(Text(TransformInSteps(square, 0, 1)) == "11(1 1) 10(9 1) 10(9 9) 10(1 9) 10(1 1)");
}

TEST_CASE("the loop at a notch that is too narrow for the distance goes")
{
    const TVectorArray notch{Start(0, 0), P(20, 0), P(21, 10), P(22, 0), P(40, 0)};
    const auto moved = TransformContours(notch, TransformFilters | TransformQuietly, -3);
    CHECK(+moved.front().x == 0);
    CHECK(+moved.back().x == 40);
    for (const auto& r : moved) CHECK(+r.y == doctest::Approx(-3));
}
