#include "paths/holes.h"

#include "paths/contours.h"
#include "paths/cuts.h"
#include "platform/script.h"
#include "store/plane_geometry.h"
#include "store/vectors.h"
#include "ui/widgets/status_message.h"

namespace {

const TVectorRecord Place = P(30, 40);
constexpr float ToolRadius = 1;

TToolRecord Mill(float finishingShare = 0)
{
    TToolRecord tool;
    tool.FEt = 5, tool.STi = 2, tool.Sof = finishingShare, tool.FrS = ToolRadius, tool.EVZ = 1, tool.VXY = 2;
    return tool;
}

// How far the tool reaches beyond the hole, whose radius depends on the depth.
double Beyond(const TVectorArray& path, const std::function<double(double depth)>& radius)
{
    double farthest = -1e30;
    for (const auto& cut : CutsOf(path))
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0}) {
            const double x = std::lerp(double(cut.from.x), double(cut.to.x), share) - Place.x,
                y = std::lerp(double(cut.from.y), double(cut.to.y), share) - Place.y;
            const double depth = std::lerp(double(cut.from.z), double(cut.to.z), share);
            if (depth > 0) farthest = std::max(farthest, std::hypot(x, y) + ToolRadius - radius(depth));
        }
    return farthest;
}

bool ReachesWall(const TVectorArray& path, double radius, float depth)        // all around
{
    for (double angle = 0; angle < 6.28; angle += 0.1) {
        const double x = Place.x + (radius - ToolRadius) * std::cos(angle), y = Place.y + (radius - ToolRadius) * std::sin(angle);
        if (std::ranges::none_of(CutsOf(path),
            [&](const auto& cut) { return cut.to.z == depth && cut.from.z == depth &&
                                  DistanceTo({cut.from, {KindPoint, cut.to.x, cut.to.y, 0}}, x, y) < 0.01; })) return false;
    }
    return true;
}

}  // namespace

TEST_CASE("holes are as wide and as deep as asked, whatever makes them")
{
    for (const float share : {0.0f, 10.0f, 60.0f})
        for (const float radius : {1.3f, 2.0f, 6.0f}) {
            CAPTURE(share);
            CAPTURE(radius);
            TVectorArray path;
            REQUIRE(AppendHoleAtPoint(path, Place, Mill(share), radius, ToolRadius));
            CHECK(Beyond(path, [&](double) { return radius; }) < 0.001);
            CHECK(ReachesWall(path, radius, 5));
            CHECK(DeepestOf(path) == 5);
        }
    TVectorArray drilled;
    REQUIRE(AppendHoleAtPoint(drilled, Place, Mill(), ToolRadius, ToolRadius));
    CHECK(FarthestCut(drilled, {Start(30, 40), P(30, 40)}) == 0);
    CHECK(DeepestOf(drilled) == 5);
}

TEST_CASE("helical holes end with a level ground, and in the middle")
{
    TVectorArray path;
    REQUIRE(AppendSpiralDrillAtPoint(path, Place, Mill(), 3, 0.7f, ToolRadius));
    CHECK(Beyond(path, [](double) { return 3; }) < 0.001);
    CHECK(ReachesWall(path, 3, 5));
    CHECK(Text({path.back()}) == "12(30 40 5)");

    TVectorArray wide;                                        // its core would stay, and be cut at full depth on the way to the centre
    REQUIRE(AppendSpiralDrillAtPoint(wide, Place, Mill(), 6, 0.7f, ToolRadius));
    double cleared = 0;
    for (const auto& helix : SplitContours(wide)) {
        const double radius = PointDistance(helix[0], Place);
        CHECK(radius <= cleared + ToolRadius + 0.001);
        cleared = radius;
    }
    CHECK(cleared == doctest::Approx(5));

    TVectorArray narrow;                                      // no room to turn
    REQUIRE(AppendSpiralDrillAtPoint(narrow, Place, Mill(), ToolRadius, 0.7f, ToolRadius));
    CHECK(narrow.front().kind == KindContour);
    CHECK(DeepestOf(narrow) == 5);
}

TEST_CASE("a countersink: counterbore, cone and the hole below")
{
    const TCountersink cases[] = {
        {.boreDepth = 1, .outerRadius = 5, .halfAngle = 45, .radius = 3}, {.boreDepth = 0, .outerRadius = 5, .halfAngle = 45, .radius = 3},
        {.boreDepth = 2.5f, .outerRadius = 6, .halfAngle = 90, .radius = 2}, {.boreDepth = 0.5f, .outerRadius = 4, .halfAngle = 60, .radius = 1},
    };
    for (const auto& c : cases)
        for (const float share : {0.0f, 10.0f}) {
            CAPTURE(c.boreDepth);
            CAPTURE(c.halfAngle);
            TVectorArray path;
            REQUIRE(AppendCountersinkAtPoint(path, Place, Mill(share), c));
            const double slope = c.halfAngle < 89 ? std::tan(c.halfAngle * M_PI / 180) : 1e9;
            CHECK(Beyond(path, [&](double depth) { return std::max(double(c.radius), c.outerRadius - std::max(depth - c.boreDepth, 0.0) * slope); }) < 0.01);
            CHECK(DeepestOf(path) == 5);
            if (c.boreDepth > 0) CHECK(ReachesWall(path, c.outerRadius, c.boreDepth));
            if (c.radius > ToolRadius) CHECK(ReachesWall(path, c.radius, 5));
        }
}

TEST_CASE("a countersink that goes deeper than the tool's depth is told")
{
    for (const float outerRadius : {5.0f, 9.0f}) {
        CAPTURE(outerRadius);
        ShowLeftMessages();                    // of others
        TVectorArray path;
        REQUIRE(AppendCountersinkAtPoint(path, Place, Mill(), {.boreDepth = 1, .outerRadius = outerRadius, .radius = 3}));
        CHECK(ShowLeftMessages() == (outerRadius > 7));
    }
}

TEST_CASE("a tool that is wider than the hole cuts nothing")
{
    Script::Start();
    Script::PressKeys("\r\r\r");
    TVectorArray path;
    CHECK_FALSE(AppendHoleAtPoint(path, Place, Mill(), 0.9f, ToolRadius));
    CHECK_FALSE(AppendSpiralDrillAtPoint(path, Place, Mill(), 0.9f, 1, ToolRadius));
    CHECK_FALSE(AppendCountersinkAtPoint(path, Place, Mill(), {.outerRadius = 5, .radius = 0.9f}));
    CHECK(path.empty());
}
