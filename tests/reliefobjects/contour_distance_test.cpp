#include "reliefobjects/kernels/contour_distance.h"

#include "store/vectors.h"

// Its groups spare most of the lines. That must not show in the result.
TEST_CASE("distances from many short lines are those that a look at each one gives")
{
    TVectorArray flower;
    for (int i = 0; i <= 2000; i++) {
        const double angle = i * 0.00314159265, radius = 20 + 6 * std::sin(7 * angle);
        flower.push_back({i == 0 ? KindContour : KindPoint, float(radius * std::cos(angle)), float(radius * std::sin(angle)), 0});
    }
    const TContourDistance distances(flower);
    for (double x = -29.5; x < 30; x += 4.3)
        for (double y = -29.7; y < 30; y += 3.9) {
            double nearest = 1e9, closeness = 0;
            for (size_t i = 1; i < flower.size(); i++) {
                const double distance = std::hypot(flower[i].x - x, flower[i].y - y);
                nearest = std::min(nearest, distance);
                closeness += std::pow(distance, -4) / 2000;
            }
            CHECK(std::abs(distances.nearest(x, y, 100) - nearest) < 0.08);        // half a line's length
            CHECK(distances.meanCloseness(x, y, 2) / closeness == doctest::Approx(1).epsilon(0.002));
        }
    CHECK(distances.nearest(0, 0, 5) == 5);
}
