#include "paths/contour_machining.h"

#include "paths/cuts.h"
#include "paths/hole_properties.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "tools/element_classes.h"

namespace {

constexpr float Radius = 1.5f, Depth = 4;

TToolRecord Mill(float finishingShare)
{
    TToolRecord tool;
    tool.FEt = Depth, tool.FrS = Radius, tool.SnR = Radius, tool.STi = 1.5f, tool.Sof = finishingShare, tool.WSt = 1, tool.VXY = 2, tool.EVZ = 1;
    return tool;
}

TVectorArray Machined(TVectorArray contour, float mark, float finishingShare)
{
    contour[0].z = mark;
    TVectorArray path;
    CHECK(AppendMachinedContours(contour, 1, Mill(finishingShare), path));
    return path;
}

// From how far away the tool's edge comes nearest to the contour; below 0 it cuts into what is to stay.
double Clearance(const TVectorArray& path, const TVectorArray& contour, bool inside)
{
    double smallest = 1e30;
    for (const auto& cut : CutsOf(path))
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0}) {
            const double x = std::lerp(double(cut.from.x), double(cut.to.x), share), y = std::lerp(double(cut.from.y), double(cut.to.y), share);
            const bool right = (Winding(contour, x, y) != 0) == inside;
            smallest = std::min(smallest, (right ? 1 : -1) * DistanceTo(contour, x, y) - Radius);
        }
    return smallest;
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "a contour with a slower end is cut to its end, and beside its line when that is wanted")
{
    const TVectorArray slowed{Start(0, 0), P(40, 0), P(40, 30), P(0, 30), P(0, 4), {KindToolDepths, 1, 3, 5}, P(0, 0), {KindToolDepths, 2, 3, 5}};
    CHECK(Text(Machined(slowed, NoMark, 0)) == "11(0 0) 10(40 0) 10(40 30) 10(0 30) 10(0 4) 156(1 4 1) 10(0 0) 156(2 4 1)");
    CHECK(Clearance(Machined(slowed, MarkOutside, 0), Rectangle(0, 0, 40, 30), false) > -0.01);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "marked contours are cut out, milled along or cleared, to their depth and no millimetre beyond their line")
{
    std::mt19937 random(11);
    const TVectorArray angled{Start(20, 20), P(80, 20), P(80, 50), P(50, 50), P(50, 80), P(20, 80), P(20, 20)};
    const auto blob = Moved(Blob(random, 120, 25, 2), 0, 150, 100);
    auto pocket = angled;
    REQUIRE(AssignObjectProperty(pocket, "TASCHE", ""));
    for (const float share : {0.0f, 20.0f})
        for (const auto& contour : {angled, Turned(angled), blob}) {
            CAPTURE(share);
            for (const auto& [mark, inside] : {std::pair(float(MarkInside), true), std::pair(float(MarkOutside), false), std::pair(+pocket[0].z, true)}) {
                CAPTURE(mark);
                const auto path = Machined(contour, mark, share);
                CHECK(Clearance(path, contour, inside) > -0.005);
                CHECK(DeepestOf(path) == doctest::Approx(Depth));
                TVectorArray deepest;                         // at its full depth it has been everywhere beside the contour
                for (const auto& cut : CutsOf(path))
                    if (cut.from.z == cut.to.z && cut.to.z > Depth - 0.001f)
                        deepest.insert(deepest.end(), {Start(cut.from.x, cut.from.y), P(cut.to.x, cut.to.y)});
                for (size_t i = 1; i < contour.size(); i++) {
                    const auto middle = MidpointRecord(contour[i - 1], contour[i]);
                    CHECK(DistanceTo(deepest, middle.x, middle.y) < Radius + 0.05);
                }
            }
            const auto along = Machined(contour, float(MarkAsPath), share);
            CHECK(FarthestCut(along, contour) < 0.001);
            CHECK(DeepestOf(along) == Depth);
        }
}
