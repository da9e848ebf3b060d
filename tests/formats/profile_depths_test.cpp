#include "formats/profile_depths.h"

#include <random>

#include "formats/shapes.h"
#include "services/vector_arrays.h"
#include "store/screen.h"

namespace {

const TVectorArray Slope{Start(0, 0), P(4, 2)};            // 2 mm deep, 4 mm from the outline

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "a line across a shape sinks along the profile and runs level where there is room")
{
    WriteVectorFile("VekAR12.TMP", Slope);
    const auto path = ConvertToH2R(Square(20), {Start(0, 10), P(20, 10)}, 0.1f).value();
    REQUIRE(path.size() > 70);
    CHECK(Text({path.front()}) == "11(0 10)");
    for (const auto& r : std::span(path).subspan(1)) CHECK(std::abs(r.z - std::min({r.x, 20 - r.x, 4.0f}) / 2) < 0.03);
    CHECK(std::ranges::count_if(path, [](const TVectorRecord& r) { return r.x > 4.2f && r.x < 15.8f; }) == 0);

    const auto hatched = ConvertToH2R(Square(20), {}, 1).value();
    CHECK(ContourCount(hatched) == doctest::Approx(20).epsilon(0.06));
    CHECK(ErrorCode == 0);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "with weights every point of the outline has its say, also under a profile that rises again")
{
    const auto profile = ResampleProfile(TVectorArray{Start(0, 0), P(2, 3), P(4, 0.5f), P(6, 2)});
    std::mt19937 random(1);
    const auto upTo = [&](float most) { return std::uniform_real_distribution<float>(0, most)(random); };
    std::vector<TWalkedPoint> outline;
    TVectorArray places;
    for (int i = 0; i < 300; i++) {
        outline.push_back({upTo(100), upTo(100), upTo(1)});
        places.push_back(Start(upTo(100), upTo(100)));
    }
    const auto paths = PathsWithProfileDepths(places, outline, WithWeights, profile, 1).value();
    for (const auto& r : paths) {
        float least = 2;
        for (const auto& p : outline) least = std::min(least, 2 - p.factor * (2 - ProfileHeightAt(profile, std::hypot(p.x - r.x, p.y - r.y) / p.factor)));
        if (r.kind == KindLine) CHECK(std::abs(r.z - least) < 0.005);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a line in layer 1 raises a ridge by its percentage")
{
    WriteVectorFile("VekAR12.TMP", Slope);
    WriteVectorFile(LayerFileName(0), Square(40));
    WriteVectorFile(LayerFileName(1), TVectorArray{Start(20, 10), P(20, 30)});
    const struct { uint8_t mode, percent; float ridge; } cases[] = {{0, 50, 2}, {1, 25, 1.5f}, {2, 75, 0.5f}, {3, 50, 1}};
    for (const auto& c : cases) {
        CAPTURE(int(c.mode));
        const auto paths = DepthHatchOfDrawing({.ProfileValue = 0.2f, .Steps = {c.mode, c.percent}});
        REQUIRE(paths);
        CHECK(ContourCount(*paths) >= 199);
        float highest = 2;
        for (const auto& r : *paths)
            if (r.kind == KindLine && Length(PlaceOf(r) - TPlanePoint{20, 20}) < 12) highest = std::min(highest, +r.z);
        CHECK(std::abs(highest - c.ridge) < 0.06);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "an open line takes hatch lines away, and the user is told")
{
    WriteVectorFile("VekAR12.TMP", Slope);
    WriteVectorFile(LayerFileName(0), Square(40) + TVectorArray{Start(5, 10), P(5, 30)});
    Script::PressButton("OK");
    const auto paths = DepthHatchOfDrawing({.ProfileValue = 1});
    CHECK(Script::Done());
    REQUIRE(paths);
    CHECK(ContourCount(*paths) < 30);
}
