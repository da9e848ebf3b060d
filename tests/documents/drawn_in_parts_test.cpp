#include "documents/drawn_in_parts.h"

#include <doctest/doctest.h>

#include "edit/contour_points.h"
#include "paths/contours.h"
#include "paths/shapes.h"

TEST_CASE("the point of a name belongs to it, also where its largest letter is a W")
{
    TVectorArray name;
    AddContour(name, {{0, 0}, {0, 20}, {4, 20}, {4, 4}, {10, 4}, {10, 0}});
    AddContour(name, {{16, 20}, {22, 0}, {26, 0}, {29, 13}, {32, 0}, {36, 0}, {42, 20}, {38, 20}, {34, 7}, {31, 20}, {27, 20}, {24, 7}, {20, 20}});
    const auto point = Moved(AroundCentre(24, [](double) { return 1.5; }), 0, 12.5f, 1.5f);
    name.insert(name.end(), point.begin(), point.end());
    CHECK(DrawnInParts(ContoursIn(name), true).surely.size() == 3);
}

TEST_CASE("a bolt circle joins its holes to no picture")
{
    const auto circle = [](double radius, float x) { return Moved(AroundCentre(72, [=](double) { return radius; }), 0, x, 0); };
    const auto drawn = JoinContours({circle(20, 0), circle(6, 0), circle(2, 20), circle(2, -20)});
    CHECK(DrawnInParts(ContoursIn(drawn), true).surely.size() == 1);       // the line itself
}

TEST_CASE("the screw holes above and below the figure of a house number are none of its dots")
{
    TVectorArray figure;
    AddContour(figure, {{0, 62}, {38, 62}, {38, 52}, {18, 0}, {7, 0}, {27, 52}, {0, 52}});
    const auto disc = [](double radius, float y) { return Moved(AroundCentre(24, [=](double) { return radius; }), 0, 19, y); };
    const auto drawn = [&](double radius) {
        return DrawnInParts(ContoursIn(JoinContours({figure, disc(radius, 72), disc(radius, -10)})), true).surely.size();
    };
    CHECK(drawn(2.2) == 1);
    CHECK(drawn(5) == 3);
}

TEST_CASE("what holds the insides of a picture is none of its borders")
{
    const auto ell = [](double x, double y, double size) {
        TVectorArray records;
        AddContour(records, {{x, y}, {x + size, y}, {x + size, y + size / 3}, {x + size / 3, y + size / 3}, {x + size / 3, y + size}, {x, y + size}});
        return records;
    };
    TVectorArray motorbike, ball;
    AddContour(motorbike, {{0, 0}, {20, 0}, {20, 20}, {40, 20}, {40, 0}, {60, 0}, {60, 20}, {52, 45}, {42, 45}, {42, 42}, {49, 42}, {52, 25},
                           {30, 25}, {30, 40}, {10, 40}, {10, 25}, {0, 25}});
    AddContour(ball, {{0, 0}, {40, 0}, {40, 40}, {0, 40}});
    CHECK(BordersAmong(ContoursIn(JoinContours({motorbike, ell(3, 3, 12), ell(43, 3, 12)}))).empty());
    CHECK(BordersAmong(ContoursIn(JoinContours({ball, ell(2, 2, 36)}))).empty());
    CHECK(BordersAmong(ContoursIn(JoinContours({ball, ell(5, 5, 30)}))).size() == 1);
}
