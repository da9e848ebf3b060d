#include "paths/spirals.h"

#include "paths/cuts.h"
#include "store/vectors.h"

TEST_CASE("a helix reaches its depth, and a circle at the end levels the ground")
{
    TVectorArray path;
    REQUIRE(AppendSpiral(path, {.circles = 'J', .centreX = 10, .startRadius = 2, .endRadius = 2, .depthPitch = 0.7f, .finalDepth = 3}));
    CHECK(DeepestOf(path) == 3);
    CHECK(std::ranges::count_if(path, [](const auto& r) { return r.z == 3; }) >= 72);
    CHECK(CutsOf(path).size() == doctest::Approx(72 * (3 / 0.7 + 1)).epsilon(0.01));
    for (const auto& r : path) CHECK(std::hypot(r.x - 10, r.y) == doctest::Approx(2));
    const auto before = path;
    CHECK_FALSE(AppendSpiral(path, {.startRadius = 2, .endRadius = 2, .finalDepth = 3}));
    CHECK_FALSE(AppendSpiral(path, {.startRadius = 0, .endRadius = 5, .angleStep = 0, .radialPitch = 1}));
    CHECK(path.size() == before.size());
}

TEST_CASE("spirals and circles leave nothing wider than their pitch")
{
    const auto widest = [](const TVectorArray& path, double inner, double outer) {
        double farthest = 0;
        for (double radius = inner; radius <= outer; radius += 0.37)
            for (double angle = 0; angle < 6.28; angle += 0.3)
                farthest = std::max(farthest, DistanceTo(path, radius * std::cos(angle), radius * std::sin(angle)));
        return farthest;
    };
    for (const char circles : {'N', 'E', 'J', 'K'})
        for (const auto& [from, to] : {std::pair(1.0f, 10.0f), std::pair(10.0f, 1.0f)}) {
            CAPTURE(circles);
            TVectorArray path;
            REQUIRE(AppendSpiral(path, {.circles = circles, .startRadius = from, .endRadius = to, .radialPitch = 2}));
            CHECK(widest(path, circles == 'E' || circles == 'K' ? 1 : 3, circles == 'J' || circles == 'K' ? 10 : 8) < 1.01);
            const auto reach = std::ranges::max(path, {}, [](const auto& r) { return std::hypot(r.x, r.y); });
            CHECK(std::hypot(reach.x, reach.y) == doctest::Approx(10));
        }
    const struct { float from, to, step; int circles; } cases[] = {{0, 10, 3, 4}, {0, 10, 4, 3}, {0, 10, 2.5f, 5}, {10, 0, 2.5f, 5}, {0, 1, 5, 1},
                                                                   {9, 10, 5, 2}};
    for (const auto& c : cases) {
        TVectorArray path;
        REQUIRE(AppendCircleClearing(path, {.mode = TCircleClearing::Separate, .startRadius = c.from, .endRadius = c.to, .radialStep = c.step}));
        CHECK(std::ranges::count(path, uint8_t(KindContour), &TVectorRecord::kind) == c.circles);
        if (c.circles > 1) CHECK(widest(path, std::min(c.from, c.to), std::max(c.from, c.to)) < c.step / 2 + 0.02);
    }
}

TEST_CASE("radial lines go out and back")
{
    TVectorArray path;
    REQUIRE(AppendRadialClearing(path, {.firstRadius = 2, .secondRadius = 10, .spacing = 2}));
    CHECK(path.size() == 2 * 31);
    CHECK(Text({path.begin(), path.begin() + 2}) == "11(2 0) 10(10 0)");
    path.clear();
    REQUIRE(AppendRadialClearing(path, {.threeDimensional = true, .firstRadius = 2, .secondRadius = 10, .spacing = 40, .firstDepth = 1, .secondDepth = 3,
                                        .separateLines = true}));
    CHECK(Text(path) == "11(2 0) 12(2 0 1) 12(10 0 3) 11(-10 0) 12(-10 0 3) 12(-2 0 1)");
    CHECK_FALSE(AppendRadialClearing(path, {.firstRadius = 2, .secondRadius = 2}));
}
