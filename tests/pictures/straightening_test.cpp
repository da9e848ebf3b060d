#include "pictures/tracing/straightening.h"

#include "edit/user.h"
#include "paths/contours.h"
#include "paths/path_optimisation.h"
#include "paths/shapes.h"
#include "store/file_contents.h"

namespace {

constexpr float Pixel = 0.125f;

// The outline of a disc of pixels, with a point wherever it turns.
TVectorArray SteppedDisc(int radius)
{
    TVectorArray outline{Start(float(radius) * Pixel, 0)};
    int x = radius, y = 0;
    for (int i = 1; i <= 3600; i++) {
        const int nextX = int(std::lround(radius * std::cos(i * M_PI / 1800))), nextY = int(std::lround(radius * std::sin(i * M_PI / 1800)));
        if (nextX != x) outline.push_back(P(float(x = nextX) * Pixel, float(y) * Pixel));
        if (nextY != y) outline.push_back(P(float(x) * Pixel, float(y = nextY) * Pixel));
    }
    return OptimisedPaths(outline, {.tolerance = 0.001f});
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "the stairs of a traced disc go, and its shape stays")
{
    const double radius = 60 * Pixel;
    const auto stairs = SteppedDisc(60);
    for (int rule = 0; rule <= HighestStraighteningRule; rule++) {
        CAPTURE(rule);
        const auto smooth = StraightenContours(stairs, rule, 4, Pixel).value();
        CHECK(ArrayContoursClosed(smooth));
        for (const auto& r : smooth) CHECK(std::abs(std::hypot(r.x, r.y) - radius) < Pixel);
        CHECK(RunAlong(smooth, 1e9).lengths.back() < 1.09 * 2 * M_PI * radius);       // along the stairs it is 1.27 times as far
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "straightening mends corners, keeps the ends of lines and drops specks")
{
    const float p = Pixel;
    const struct { std::string name; TVectorArray drawn; std::string after; } cases[] = {
        {"a corner that lacks a pixel", {Start(0, 0), P(5, 0), P(5, 5 - p), P(5 - p, 5 - p), P(5 - p, 5), P(0, 5), P(0, 0)},
         "11(0 0) 10(5 0) 10(5 5) 10(0 5) 10(0 0)"},
        {"a hook too short for a corner is chamfered", {Start(0, 0), P(5, 0), P(5, 5), P(5 + p, 5)}, "11(0 0) 10(5 0) 10(5 4.875) 10(5.063 5) 10(5.125 5)"},
        {"a speck", Rectangle(0, 0, p, p), ""},
        {"too few points", {Start(0, 0), P(5, 0), P(5, 5)}, ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CHECK(Text(StraightenContours(c.drawn, 2, 4, p).value()) == c.after);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "smoothing a layer leaves drill marks and lines with depths as they are")
{
    ProtectLinesOption = false;
    const TVectorArray others{Start(1, 1), P(1, 1), Start(2, 2), Line(2, 2, 1), Line(9, 2, 3)};
    const auto stairs = SteppedDisc(60);
    WriteVectorFile("Layer0.TMP", others + stairs);
    CountAllLayers();
    Run(StraightenLines, "200 f1");
    const auto layer = ReadVectorFile("Layer0.TMP");
    CHECK(layer.size() < stairs.size() / 3);
    CHECK(Text(layer).starts_with(Text(others)));                      // and in their places
    CHECK(Area({layer.begin() + 5, layer.end()}) == doctest::Approx(Area(stairs)).epsilon(0.03));
    RestoreUndoSnapshot(false);
    CHECK(Layer() == Text(others + stairs));
}

TEST_CASE_FIXTURE(TDrawingUser, "smoothing keeps strokes thinner than a pixel and drops specks")
{
    WriteVectorFile("Layer0.TMP", Rectangle(0, 0, 5, 0.06) + Rectangle(9, 0, 9.3, 0.06));
    CountAllLayers();
    Run(StraightenLines, "200 f1");
    CHECK(Layer() == "11(0 0) 10(5 0.06) 10(0 0)");
}
