#include "store/vectors.h"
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

TEST_CASE("sharp corners stay sharp beside other contours, as long as their tips touch nothing")
{
    const auto square = Rectangle(0, 0, 10, 10);
    TVectorArray spike;
    AddContour(spike, {{-20, 2}, {-20, -2}, {-10, 0}});                // its tip reaches to x = -4.9
    const struct { TVectorArray contours; bool sharp; } cases[] = {
        {square + Rectangle(12.5, 0, 22.5, 10), true},
        {square + Rectangle(11.8, 11.8, 20, 20), false},               // the tips would cross
        {spike + Rectangle(-3.5, -5, 5, 5), true},                     // nearer to the other contour than to its own
        {spike + Rectangle(-4.5, -5, 5, 5), false},
    };
    for (const auto& c : cases) {
        CAPTURE(Text(c.contours));
        const auto lines = OffsetSelectionForRadiusCorrection(c.contours, false, 1);
        REQUIRE(!lines.empty());
        CHECK((lines.size() == c.contours.size()) == c.sharp);
        for (const auto& r : lines) CHECK(DistanceTo(c.contours, r.x, r.y) > 0.999);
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
