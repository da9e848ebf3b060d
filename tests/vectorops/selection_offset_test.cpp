#include "vectorops/selection_offset.h"

#include <doctest/doctest.h>

#include "paths/shapes.h"

TEST_CASE("lines around contours keep their distance, whichever way the contours were drawn")
{
    std::mt19937 random(5);
    const auto contours = Star(random, 8, 6, 10) + Rectangle(-2, -2, 2, 2) + Moved(Blob(random, 50, 6, 0.3), 0, 30, 0);
    for (const auto& drawn : {contours, Turned(contours)})
        for (const int flags : {0, int(OutlineClearsAround)}) {
            const auto lines = OutlineSelectionBy(drawn, flags, 0.8f);
            REQUIRE(lines.size() > 50);
            double nearest = 1e30;
            for (const auto& r : lines) nearest = std::min(nearest, DistanceTo(contours, r.x, r.y));
            CHECK(nearest == doctest::Approx(0.8).epsilon(0.002));
        }
}

TEST_CASE("a line with corners lets the tool touch the point of each sharp inner corner, and there alone")
{
    TVectorArray angle;
    AddContour(angle, {{0, 0}, {20, 0}, {20, 20}, {10, 20}, {10, 10}, {0, 10}});
    const auto outline = MillPathOutline(angle, 2);
    int inCorner = 0;
    for (const auto& r : outline) {
        const double distance = DistanceTo(angle, r.x, r.y);
        if (distance > 1.999) continue;
        inCorner++;
        CHECK(std::hypot(r.x - 10, r.y - 10) == doctest::Approx(2));
    }
    CHECK(inCorner == 1);
}
