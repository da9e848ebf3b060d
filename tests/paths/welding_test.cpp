#include "paths/welding.h"

#include <doctest/doctest.h>

#include "paths/contours.h"
#include "paths/orientation.h"
#include "paths/shapes.h"

TEST_CASE("contours stand for the area that a sign maker sees in them")
{
    const auto square = Rectangle(0, 0, 30, 30), hole = Rectangle(10, 10, 20, 20);
    TVectorArray bowtie, looped;
    AddContour(bowtie, {{0, 0}, {10, 10}, {10, 0}, {0, 10}});
    AddContour(looped, {{0, 0}, {10.01, 0}, {10, -0.01}, {10, 10}, {0, 10}});
    const struct { const char* what; TVectorArray drawn; double area; size_t contours; } cases[] = {
        {"drawn twice", square + square, 900, 1},
        {"twice, once backwards", square + Turned(square), 900, 1},
        {"twice with its hole", square + hole + square + hole, 800, 2},
        {"only the outline twice", square + hole + square, 800, 2},
        {"only the hole twice", square + hole + hole, 800, 2},
        {"overlapping on one line", square + Rectangle(20, 0, 50, 30), 1500, 1},
        {"mostly overlapping", square + Rectangle(1, 1, 31, 31), 959, 1},
        {"a neighbour reaches into the counter", square + Turned(hole) + Rectangle(15, 12, 60, 18), 800 + 30 + 180, 2},
        {"the hole of an ear reaches into its tag", square + hole + Rectangle(15, -20, 60, 50), 45 * 70 + 450 - 100, 2},
        {"letters in a frame", Rectangle(-10, -10, 70, 50) + square + Rectangle(25, 5, 55, 35), 4800 - 1675, 2},
        {"a letter runs into its border", Rectangle(-10, -10, 40, 40) + square + Rectangle(10, -1, 20, 20), 1600 + 200, 2},
        {"an island touches the left wall", square + Rectangle(0, 10, 10, 20), 800, 2},
        {"neighbours only touch", square + Rectangle(30, 0, 40, 30), 1200, 2},
        {"an island in letters that run into each other", Rectangle(0, 0, 100, 100) + Rectangle(20, 20, 30, 30) +
         Rectangle(10, 10, 60, 60) + Rectangle(50, 10, 90, 60), 10000 - 4000 + 100, 3},
        {"both wings of a bow", bowtie, 50, 2},
        {"a tiny loop", looped, 100, 2},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.what));
        const auto welded = WeldedContours(c.drawn);
        CHECK(Area(welded) == doctest::Approx(c.area));
        CHECK(SplitContours(welded).size() == c.contours);
    }
}

TEST_CASE("a hole goes through all that is joined there")
{
    const auto disc = [](double x, double y, double radius) { return Moved(AroundCentre(64, [=](double) { return radius; }), 0, x, y); };
    const auto tag = Rectangle(0, 0, 50, 30);
    const struct { const char* what; TVectorArray joined, hole; } cases[] = {
        {"the ear of a tag", tag + disc(0, 15, 9), disc(-1, 15, 4)},
        {"an ear in the corner of two tags", tag + Rectangle(0, 0, 20, 60) + disc(20, 30, 9), disc(20, 30, 4)},
        {"a hole over the joint", tag + Rectangle(47, 0, 100, 30), disc(48, 15, 6)},
        {"the same, drawn the other way round", tag + Rectangle(47, 0, 100, 30), Turned(disc(48, 15, 6))},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.what));
        const double area = SignedArea(FilledArea(PolygonsOf(c.joined), FillNotZero).contours) - std::abs(Area(c.hole));
        CHECK(Area(WeldedContours(c.joined + c.hole)) == doctest::Approx(area).epsilon(0.001));
    }
    const auto rings = disc(0, 0, 20) + disc(0, 0, 16) + disc(25, 0, 20) + disc(25, 0, 16);
    const double apart = 2 * (Area(disc(0, 0, 20)) - Area(disc(0, 0, 16)));
    CHECK(Area(WeldedContours(rings)) > 0.8 * apart);      // they hold each other, and stay whole
}

TEST_CASE("an island that touches a wall leaves the contour around it an outer one")
{
    for (const auto& island : {Rectangle(0, 10, 10, 20), Rectangle(20, 10, 30, 20)})
        for (const auto& outer : {Rectangle(0, 0, 30, 30), Turned(Rectangle(0, 0, 30, 30))}) {
            CHECK(Area(OrientedContours(outer + island)) == 800);
            CHECK(Area(OrientedContours(island + outer)) == 800);
        }
}

TEST_CASE("the filled area of any tangle holds the places with a winding above 0, once")
{
    std::mt19937 random(5);
    for (int round = 0; round < 150; round++) {
        CAPTURE(round);
        const unsigned places = round % 2 ? 7 : 100000;   // few: many points and lines fall on each other
        const auto any = [&](unsigned count) { return 20.0 * double(random() % count) / count; };
        TVectorArray tangle;
        for (int contour = 0; contour < 3; contour++) {
            std::vector<std::pair<double, double>> points(3 + random() % 8);
            for (auto& [x, y] : points) x = any(places), y = any(places);
            AddContour(tangle, points);
        }
        TVectorArray filled;
        for (const auto& polygon : FilledArea(PolygonsOf(tangle), FillAboveZero).contours) {
            std::vector<std::pair<double, double>> points;
            for (const auto& point : polygon) points.emplace_back(point.x, point.y);
            AddContour(filled, points);
        }
        int wrong = 0;
        for (int i = 0; i < 300; i++) {
            const double x = any(99991), y = any(99991);
            wrong += DistanceTo(tangle, x, y) > 0.002 && Winding(filled, x, y) != (Winding(tangle, x, y) > 0);
        }
        CHECK(wrong == 0);
    }
}
