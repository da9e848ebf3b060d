#include "tools/made_paths.h"

#include <doctest/doctest.h>

#include "store/contour_reversal.h"
#include "store/layer_files.h"
#include "store/vectors.h"

TEST_CASE("a large path is found again when it was turned by a fraction of a degree, as a plate may be clamped askew")
{
    const auto made = Rectangle(0, 0, 2000, 1000);
    auto now = made;
    TransformRecords({TurnPoints, float(0.2 * Degree), 0, 1000, 500}, now);
    const auto found = FindMadePath(made, now);
    REQUIRE(found);
    CHECK_FALSE(found->edited);
    auto contour = made;
    MoveWithPath(contour, found->since);
    for (size_t i = 0; i < now.size(); i++) CHECK(PointDistance(contour[i], now[i]) < 0.001f);
}

TEST_CASE("a path that may have come there in two ways was rather turned or mirrored than stretched, and one that only runs backwards was edited")
{
    const auto path = Rectangle(10, 10, 50, 30), square = Rectangle(10, 10, 50, 50);
    auto mirrored = path, backwards = path, squareBackwards = square;
    TransformRecords({MirrorPointsX, 200}, mirrored);
    for (auto* records : {&mirrored, &backwards, &squareBackwards}) *records = ReversedShape(*records);
    const struct { const char* what; TVectorArray made, now; bool edited; TPlanePoint corner; } cases[] = {
        {"mirrored", path, mirrored, false, {150, 10}}, {"backwards", path, backwards, true, {50, 10}},
        {"a square, backwards", square, squareBackwards, true, {50, 10}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        const auto found = FindMadePath(c.made, c.now);
        REQUIRE(found);
        CHECK(found->edited == c.edited);
        CHECK(Length(found->since({50, 10}) - c.corner) < 0.001);
    }
}
