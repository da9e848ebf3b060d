#include "reliefobjects/kernels/placement_shapes.h"
#include "reliefobjects/objects.h"

TEST_CASE("the shapes that are swept and stamped")
{
    const TShapePlace place{10, 20, 3, 3};
    CHECK(Text(BuildPlacementShape(PlacedRectangle, {10, 20, 3, 1})) == "11(7 21) 10(13 21) 10(13 19) 10(7 19) 10(7 21)");
    CHECK(Text(BuildPlacementShape(PlacedTriangle, place)) == "11(13 20) 10(8.5 22.598) 10(8.5 17.402) 10(13 20)");
    CHECK(Text(BuildPlacementShape(PlacedStar, place)).starts_with("11(13 20) 10(10.5 20.866) 10(8.5 22.598) 10(9 20)"));
    CHECK(std::ranges::count(BuildPlacementShape(PlacedRing, place), KindContour, [](const auto& r) { return r.kind; }) == 2);
    CHECK(BuildPlacementShape(PlacedRing + 1, place).empty());
    CHECK(BuildPlacementShape(PlacedEllipse, {0, 0, 0.005f, 1}).empty());
}

TEST_CASE("a rotation band turns about its path")
{
    const TVectorArray straight{Start(5, 15, -1001), P(35, 15)};
    SUBCASE("a ribbon lies flat, and a quarter turn later stands on its edge")
    {
        CheckHeights(Computed("DREHBA 0 3 0.5 9 0.2 0 4 0", straight), {{25, 15, 0.5f}, {25, 17, 0.5f}, {15, 15, 3}, {15, 17, Nothing}}, 0.1f);
    }
    SUBCASE("scaled to its target height, on its base") { CHECK(std::ranges::max(Computed("DREHBA 0 3 0.5 9 0.2 1 4 2", straight).cells) == 3000); }
    SUBCASE("a whole number of times along a closed one")
    {
        // 60 mm at 7 degrees become one turn, which is half done at the opposite corner.
        CheckHeights(Computed("DREHBA 0 3 0.5 7 0.2 0 4 0", Rectangle(10, 10, 30, 20)), {{25, 10, 3}, {15, 20, 3}}, 0.1f);
    }
}

TEST_CASE("a twisted band that runs far beyond the relief is built only where it shows")
{
    const auto band = Computed("DREHBA 17 2 2 18 0.2 0 4 0", {Start(-999999, 15), P(999999, 15)});
    CheckHeights(band, {{1, 15, 2}, {20, 15, 2}, {39, 15, 2}, {20, 18, Nothing}}, 0.05f);
}
