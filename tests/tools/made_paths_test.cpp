#include "tools/made_paths.h"

#include <doctest/doctest.h>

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
