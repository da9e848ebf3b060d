#include "paths/ramps_and_tabs.h"

#include "paths/cuts.h"
#include "store/vectors.h"

namespace {

// The depth at which the tool passes a place on its way, the last time.
float DepthAt(const TVectorArray& path, float x, float y)
{
    float depth = 0;
    for (const auto& cut : CutsOf(path)) {
        const auto foot = NearestPointOnSegment(cut.from, cut.to, P(x, y));
        if (!foot || PointDistance(*foot, P(x, y)) > 0.001f) continue;
        depth = std::max(+cut.from.z, +cut.to.z);
    }
    return depth;
}

double SteepestDive(const TVectorArray& path, float ground)        // millimetres of depth a millimetre of way, below the ground
{
    double steepest = 0;
    for (const auto& cut : CutsOf(path))
        if (cut.to.z > ground + 0.001f)
            steepest = std::max(steepest, (cut.to.z - std::max(+cut.from.z, ground)) / std::max(double(PointDistance(cut.from, cut.to)), 1e-6));
    return steepest;
}

const TVectorArray Angled{Start(0, 0), P(40, 0), P(40, 20), P(20, 20), P(20, 40), P(0, 40), P(0, 0)};

}  // namespace

TEST_CASE("each pass sinks along the contour, and the tool never leaves it below the surface")
{
    const auto separate = Angled + Moved(Rectangle(0, 0, 5, 5), 0, 100, 0);
    const TVectorArray open{Start(0, 0), P(10, 0), P(10, 10)};
    const struct { TVectorArray contours; float infeed, angle; int lifts; } cases[] = {
        {Angled, 1, 60, 1}, {Angled, 1, 85, 1}, {Angled, 0.4f, 0, 1}, {Angled, 9, 80, 1}, {Angled, 0, 45, 1},
        {separate, 1, 85, 6}, {open, 1, 60, 3},
    };
    for (const auto& c : cases) {
        CAPTURE(c.infeed);
        CAPTURE(c.angle);
        TVectorArray path;
        REQUIRE(AppendDepthPasses(path, c.contours, {}, {.finalDepth = 2.5f, .infeed = c.infeed, .rampFromVertical = c.angle}));
        CHECK(DeepestOf(path) == 2.5f);
        CHECK(FarthestCut(path, c.contours) < 0.001);
        CHECK(std::ranges::count(path, uint8_t(KindContour), &TVectorRecord::kind) == c.lifts);
        for (const auto& r : c.contours) CHECK(DepthAt(path, r.x, r.y) == 2.5f);
    }
    TVectorArray path;
    AppendDepthPasses(path, Angled, {}, {.finalDepth = 2.5f, .infeed = 1, .rampFromVertical = 60});
    CHECK(SteepestDive(path, 0) < 1 / std::tan(60 * M_PI / 180) + 0.001);
    CHECK(Text({path[0], path[1], path[2]}) == "11(0 0) 12(1.732 0 0.5) 12(0 0 1)");
}

TEST_CASE("holding tabs stay where the bands meet the contour")
{
    TVectorArray path;
    AppendDepthPasses(path, Rectangle(-20, -10, 20, 10), {}, {.finalDepth = 3, .infeed = 1, .tabCount = 2, .tabAngle = 0, .tabWidth = 4, .tabHeight = 1});
    for (const float x : {-20.0f, 20.0f}) {
        for (const float y : {-1.9f, 0.0f, 1.9f}) CHECK(DepthAt(path, x, y) == 2);
        for (const float y : {-9.0f, -2.1f, 2.1f, 9.0f}) CHECK(DepthAt(path, x, y) == 3);
    }
    CHECK(DepthAt(path, 0, 10) == 3);

    path.clear();                              // over the corners: the sides between them are cut through
    AppendDepthPasses(path, Rectangle(-20, -20, 20, 20), {}, {.finalDepth = 3, .infeed = 1, .tabCount = 4, .tabAngle = 45, .tabWidth = 4, .tabHeight = 1});
    for (const auto& [x, y] : {std::pair{20.0f, 20.0f}, {17.5f, 20.0f}, {-20.0f, -18.0f}}) CHECK(DepthAt(path, x, y) == 2);
    for (const float along : {-16.0f, 0.0f, 16.0f})
        for (const float side : {-20.0f, 20.0f}) {
            CHECK(DepthAt(path, along, side) == 3);
            CHECK(DepthAt(path, side, along) == 3);
        }
}

TEST_CASE("finishing contours are reached from the side that is cut already")
{
    const auto part = Angled + Moved(Angled, M_PI, 150, 60);
    for (const bool inside : {true, false})
        for (const bool reversed : {true, false}) {
            CAPTURE(inside);
            CAPTURE(reversed);
            // Half a millimetre beside it, with a start of its own.
            const double by = inside ? 0.5 : -0.5;
            const auto shape = [&](double d) {
                TVectorArray contour;
                AddContour(contour, {{20 - d, 40 - d}, {d, 40 - d}, {d, d}, {40 - d, d}, {40 - d, 20 - d}, {20 - d, 20 - d}});
                return contour + Moved(contour, M_PI, 150, 60);
            };
            const auto roughed = shape(by), finishing = reversed ? Turned(part) : part;
            TVectorArray path;
            REQUIRE(AppendDepthPasses(path, roughed, finishing, {.finalDepth = 1.8f, .finishingDepth = 2, .infeed = 1, .rampFromVertical = 60}));
            CHECK(DeepestOf(path) == 2);
            for (const auto& r : finishing) CHECK(DepthAt(path, r.x, r.y) == 2);
            for (const auto& cut : CutsOf(path)) {           // never beyond the finishing contour, and no farther from it than the passes
                CHECK(DistanceTo(part, cut.to.x, cut.to.y) < 0.71);
                const auto middle = MidpointRecord(cut.from, cut.to);
                const bool on = DistanceTo(part, middle.x, middle.y) < 0.001;
                CHECK((on || (Winding(part, middle.x, middle.y) != 0) == inside));
            }
        }
}
