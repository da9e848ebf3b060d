#include <doctest/doctest.h>

#include <algorithm>
#include <random>

#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "pictures/raster_passes.h"
#include "pictures/rasters.h"
#include "pictures/tracing/outline_tracer.h"
#include "pictures/tracing/vectorise.h"
#include "store/plane_geometry.h"
#include "store/vectors.h"
#include "support/main_screen.h"
#include "vectorops/outline.h"

namespace {

double AreaOf(const TVectorArray& contour)    // above 0: counter-clockwise
{
    double twice = 0;
    for (size_t i = 1; i < contour.size(); i++) twice += double(contour[i - 1].x) * contour[i].y - double(contour[i].x) * contour[i - 1].y;
    return twice / 2;
}

double LengthOf(const TVectorArray& contour) { return RunAlong(contour, 1e9).lengths.back(); }

}  // namespace

TEST_CASE_FIXTURE(TMainScreen, "a block is traced clockwise along the edges of its pixels")
{
    const auto block = RasterOf("........ ........ ..####.. ..####.. ..####.. ........");
    CHECK(Text(TraceScanOutlines(block, TRasterPlace::AtOrigin(0.5f), {0, KeepBothEnds})) == "11(1 2) 10(3 2) 10(3 0.5) 10(1 0.5) 10(1 2)");
}

TEST_CASE_FIXTURE(TMainScreen, "what belongs together gives one outline, and every hole one the other way round")
{
    const struct { const char *name, *pixels; int outer, holes; } cases[] = {
        {"specks", "........ .#..##.. ....##.. ........", 0, 0},
        {"on the border", "######## #......# #......# ########", 0, 0},
        {"touching at a corner", "........ .###.... .###.... .###.... ....###. ....###. ....###. ........", 1, 0},
        {"twice through the start", "........ ...#.... ..#.#... .#...#.. .#...#.. ........", 1, 0},
        {"a wall of one pixel", "........ .######. .#....#. .#....#. .######. ........", 1, 1},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        const auto contours = SplitContours(TraceScanOutlines(RasterOf(c.pixels), {}, {0}));
        CHECK(std::ranges::count_if(contours, [](const auto& contour) { return AreaOf(contour) < 0; }) == c.outer);
        CHECK(std::ranges::count_if(contours, [](const auto& contour) { return AreaOf(contour) > 0; }) == c.holes);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "the outlines of a tangle enclose its ink and nothing else")
{
    std::mt19937 random(3);
    auto tangle = RasterWhere(24, 24, [&](double, double) { return random() % 2 == 0; });
    tangle.ClearBorder();
    tangle = DoubleScanRaster(DoubleScanRaster(tangle));
    const TOutline outline(TraceScanOutlines(tangle, {}, {0}));
    const auto enclosed = RasterWhere(96, 96, [&](double x, double y) { return outline.contains(x + 0.01, y + 0.02); });
    CHECK(Text(enclosed) == Text(tangle));
}

TEST_CASE_FIXTURE(TMainScreen, "smoothing keeps the corners of a square, unless it is told to keep none")
{
    TBitRaster square(48, 48);
    square.Fill({4, 4, 44, 44}, InkSet);
    const auto sharp = TraceScanApproximated(square, {}), round = TraceScanApproximated(square, {}, {{.cornerFactor = 2}});
    CHECK(AreaOf(sharp) == doctest::Approx(-1600));
    CHECK(TOutline(round).distance(4, 4, 10) > 1);
    CHECK(SamePoint(round.front(), round.back()));
}

TEST_CASE_FIXTURE(TMainScreen, "every kind of vectorising keeps a washer and a triangle within a pixel, with far fewer points")
{
    const auto raster = RasterWhere(400, 220, [](double x, double y) {
        const double radius = std::hypot(x - 110, y - 110);
        return (radius < 100 && radius > 40) || (y > 20 && x > 230 && 180 * (x - 230) + 150 * (y - 20) < 150 * 180);
    });
    for (const char arcs : {'N', 'J'}) {
        for (uint8_t kind = 0; kind <= 4; kind++) {
            CAPTURE(arcs);
            CAPTURE(int(kind));
            const TScanSettings settings{.ScanResolution = 254, .VectoriseKind = kind, .VectoriseArcFit = arcs};
            const auto records = VectoriseScan(raster, settings, VectoriseOutlines);
            const auto contours = SplitContours(records);
            REQUIRE(contours.size() == 3);
            CHECK(AreaOf(contours[0]) == doctest::Approx(-Pi * 100).epsilon(0.01));
            CHECK(AreaOf(contours[1]) == doctest::Approx(-135).epsilon(0.02));
            CHECK(AreaOf(contours[2]) == doctest::Approx(Pi * 16).epsilon(0.04));
            float stray = 0;
            for (const auto& point : contours[0]) stray = std::max(stray, std::abs(PointDistance(point, P(11, 11)) - 10));
            CHECK(stray < 0.1f);
            CHECK(TOutline(contours[1]).distance(23, 2, 1) < 0.1);
            CHECK(records.size() < 700);
            for (const auto& contour : contours) CHECK(SamePoint(contour.front(), contour.back()));
        }
    }
}

TEST_CASE_FIXTURE(TMainScreen, "triangles that touch at their corners all stay")
{
    const auto garland = RasterWhere(260, 60, [](double x, double y) {
        return x > 10 && x < 250 && y > 10 && std::abs(std::fmod(x + 30, 40) - 20) < 20 - (y - 10) / 2;
    });
    for (uint8_t kind = 0; kind <= 4; kind++) {
        CAPTURE(int(kind));
        const TOutline outline(VectoriseScan(garland, {.ScanResolution = 254, .ScanDetailLevel = 2, .VectoriseKind = kind}, VectoriseOutlines));
        for (int triangle = 0; triangle < 6; triangle++) CHECK(outline.contains(3 + 4 * triangle, 2.5));
    }
}

TEST_CASE_FIXTURE(TMainScreen, "the outlines of a grainy scan don't cross themselves, so they can be milled")
{
    std::mt19937 random(1);
    const auto disc = RasterWhere(304, 304, [&](double x, double y) { return std::hypot(x - 152, y - 152) + double(random() % 10) < 130; });
    for (uint8_t kind = 0; kind <= 4; kind++) {
        CAPTURE(int(kind));
        CHECK(FindCrossings(VectoriseScan(disc, {.VectoriseKind = kind}, VectoriseOutlines), false).crossings == 0);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "strokes that cross stay joined in their skeleton")
{
    for (int degrees = 20; degrees < 90; degrees += 7) {
        CAPTURE(degrees);
        const double sine = std::sin(degrees * Pi / 180), cosine = std::cos(degrees * Pi / 180);
        auto wheel = RasterWhere(104, 104, [&](double x, double y) {
            const double radius = std::hypot(x - 52, y - 52);
            return radius < 48 && (radius > 42 || std::abs(y - 52) < 3 || std::abs((x - 52) * sine - (y - 52) * cosine) < 3);
        });
        for (int pass = 0; pass < 10; pass++) wheel = ThinScanRasterPass(wheel);
        CHECK(SplitContours(TraceScanOutlines(wheel, {})).size() == 5);       // its outside and four holes
    }
}

TEST_CASE_FIXTURE(TMainScreen, "thin strokes become lines that are drawn once")
{
    TBitRaster strokes(64, 64);
    strokes.Fill({10, 10, 51, 11}, InkSet);   // a T
    strokes.Fill({30, 10, 31, 51}, InkSet);
    for (uint8_t kind = 0; kind <= 4; kind++) {
        CAPTURE(int(kind));
        const auto records = VectoriseScan(strokes, {.ScanResolution = 254, .VectoriseKind = kind}, VectoriseLines);
        const auto lines = SplitContours(records);
        REQUIRE(lines.size() == 2);
        CHECK(LengthOf(lines[0]) + LengthOf(lines[1]) == doctest::Approx(8).epsilon(0.03));
        for (const auto end : {P(1.05f, 5.35f), P(5.05f, 5.35f), P(3.05f, 1.35f)}) CHECK(TOutline(records).distance(end.x, end.y, 1) < 0.01);
    }
}
