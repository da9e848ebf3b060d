#include "reliefobjects/kernels/stamping.h"
#include "reliefobjects/objects.h"
#include "store/plane_geometry.h"

TEST_CASE("stations lie evenly from the start of a path to its end")
{
    const auto stations = MakeStations(TVectorArray{Start(0, 0), P(0, 0), P(4, 0), P(4, 6), Start(9, 9), P(8, 9)}, 3);
    REQUIRE(stations.size() == 5);            // the second path is too short for a step
    CheckPoint(P(stations[1].x, stations[1].y), 10.0f / 3, 0);
    CheckPoint(P(stations[3].x, stations[3].y), 4, 6);
    CHECK(stations[0].direction == doctest::Approx(2 * Pi));
    CHECK(stations[2].direction == doctest::Approx(Pi / 2));
    CHECK(stations[4].direction == doctest::Approx(Pi));
}

TEST_CASE("sculpting presses a shape all along its paths")
{
    const TVectorArray upwards{Start(20, 10), P(20, 20)};
    SUBCASE("a cone, which isn't turned")
    {
        CheckHeights(Computed("SCULPT 0 \"\" 1 0 4 2 2 0 0 1 1 0 0 0.5 1", upwards), {{20, 15, 2.5f}, {22, 15, 1.5f}, {20, 21, 1.5f}, {24.5f, 15, Nothing}});
    }
    SUBCASE("a cushion that turns with the path")
    {
        CheckHeights(Computed("SCULPT 2 \"\" 1 0 4 2 2 0 0 1 1 0 0 0 1", upwards), {{20, 15, 2}, {21, 15, 1.414f}, {22.5f, 15, Nothing}, {20, 22, 1.414f}});
    }
    SUBCASE("as large as the path is deep, but not by the object's number")
    {
        const TVectorArray deep{Start(10, 15, -1001), Line(10, 15, -2), Line(30, 15, -2)};
        CheckHeights(Computed("SCULPT 0 \"\" 1 1 2 2 1 0 0 1 1 0 0 0 1", deep), {{20, 15, 2}, {20, 17, 1}, {20, 19.5f, Nothing}, {5, 15, Nothing}});
    }
    SUBCASE("or smooths the relief under it")
    {
        auto spike = AllocReliefGrid(TestHeader(), 1000);
        spike.at(60, 80) = 9000;
        CheckHeights(Computed("SCULPT 3 \"\" 2 0 4 2 1 0 0 1 1 0 0 0 0", upwards, spike), {{20, 15, 1}, {30, 15, Nothing}}, 0.2f);
    }
    SUBCASE("not a relief that is missing") { CHECK(Computed("SCULPT 1 \"GONE.HRL\" 1 0 4 2 2 0 0 1 1 0 0 0 1", upwards).empty()); }
}
