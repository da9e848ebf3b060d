#include "paths/contours.h"
#include "reliefmachining/layers/layer_loop.h"

#include <random>
#include <set>

#include "reliefmachining/layers/slicing.h"
#include "reliefmachining/machining_preview.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/pass_pipeline.h"
#include "reliefmachining/strategies/plane_pattern.h"
#include "reliefmachining/workpiece.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "support/main_screen.h"

namespace {

std::set<float> LevelsOf(const TVectorArray& paths)       // at which the tool moves sideways
{
    std::set<float> levels;
    for (size_t i = 1; i < paths.size(); i++)
        if (paths[i].kind == KindLine && paths[i - 1].kind == KindLine && paths[i].z == paths[i - 1].z) levels.insert(std::round(paths[i].z * 100) / 100);
    return levels;
}

}  // namespace

TEST_CASE_FIXTURE(TMainScreen, "layers are cleared down to their depth and stay off the relief")
{
    const auto relief = ReliefOf(Town);
    for (const auto& tool : {FlatTool(0.8f), BallTool(0.8f)})
        for (const auto clearing : {LayerByOffsets, LayerByHatch, LayerByHatchAndOutlines}) {
            CAPTURE(tool.FrText.str());
            CAPTURE(clearing);
            const auto paths = ReliefLayerPaths(relief, tool, {.clearing = clearing, .layers = 5, .step = 0.4f, .allowance = 0.1f, .hatchAngle = 30});
            REQUIRE(paths);
            CHECK(LevelsOf(*paths) == std::set<float>{0.8f, 1.6f, 2.4f, 3.2f, 4});
            TWorkpiece work(relief);
            work.cut(*paths, tool);
            CHECK(work.deepestGouge() < 0.002);
            CHECK(work.mostLeft([](double x, double y) { return x > 12 && x < 16 && y > 11 && y < 14.5; }) < 0.07);       // the pit's floor
            CHECK(work.mostLeft([](double x, double y) { return x > 0.5 && x < 9 && y > 0.5 && y < 2.5; }) < 0.6 + 0.11);   // 2.4 of 3 mm
        }
}

TEST_CASE_FIXTURE(TMainScreen, "offsets leave no rib at the relief's edge nor between them, however wide their step")
{
    const auto relief = ReliefOf(Town);
    const auto flat = FlatTool(0.8f);
    for (const float step : {0.6f, 0.8f, 1.2f}) {
        CAPTURE(step);
        TWorkpiece work(relief);
        work.cut(*ReliefLayerPaths(relief, flat, {.clearing = LayerByOffsets, .layers = 2, .step = step}), flat);
        CHECK(work.deepestGouge() < 0.002);
        CHECK(work.mostLeft([](double x, double y) { return x < 9.7 && (y < 1.7 || y > 13.3); }) < 1.001);       // a layer of 2 of the 3 mm
    }
}

TEST_CASE_FIXTURE(TMainScreen, "a rough relief makes many small areas, and all of them can be cleared")
{
    std::mt19937 random(7);
    const auto relief = ReliefOf([&](double x, double y) { return 2 * Hills(3 * x, 3 * y) + double(random() % 100) / 200; }, 121, 91);
    for (const auto clearing : {LayerByOffsets, LayerByHatchAndOutlines}) {
        CAPTURE(clearing);
        const auto paths = ReliefLayerPaths(relief, FlatTool(0.3f), {.clearing = clearing, .layers = 20, .step = 0.25f});
        REQUIRE(paths);
        TWorkpiece work(relief);
        work.cut(*paths, FlatTool(0.3f));
        CHECK(work.deepestGouge() < 0.002);
        CHECK(DeepestOf(*paths) > 3);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "the rapid moves of layers are about as short as going to the nearest start each time")
{
    const auto relief = ReliefOf([](double x, double y) { return 2 * Hills(x, y); }, 241, 241);
    for (const auto clearing : {LayerByOffsets, LayerByHatchAndOutlines, LayerOutlinesOnly}) {
        CAPTURE(clearing);
        const auto paths = ReliefLayerPaths(relief, FlatTool(0.5f), {.clearing = clearing, .layers = 4, .step = 0.4f, .rampAngle = 90});
        auto strokes = SplitContours(paths.value());
        double rapids = 0, nearest = 0;
        for (size_t i = 1; i < strokes.size(); i++) rapids += PointDistance(strokes[i - 1].back(), strokes[i].front());
        for (auto next = strokes.begin() + 1; next != strokes.end(); ++next) {
            const auto way = [&](const TVectorArray& to) { return std::pair{+to.back().z, PointDistance((next - 1)->back(), to.front())}; };
            std::iter_swap(next, std::ranges::min_element(next, strokes.end(), {}, way));
            nearest += way(*next).second;
        }
        CHECK(rapids < 1.2 * nearest);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "offsets clear only what lies inside the frame")
{
    const auto relief = ReliefOf(Town);
    const auto paths = ReliefLayerPaths(relief, FlatTool(0.8f), {.clearing = LayerByOffsets, .layers = 2, .step = 0.4f,
                                                                 .frame = ContourOfBox({18, 22, 26, 33})});
    const auto box = VectorArrayExtents(paths.value());
    CHECK(std::max({18 - box.min.x, 22 - box.min.y, box.max.x - 26, box.max.y - 33}) < 0.001);
    TWorkpiece work(relief);
    work.cut(*paths, FlatTool(0.8f));
    CHECK(work.deepestGouge() < 0.002);
    CHECK(work.depthAt(14, 12) == doctest::Approx(4));
}

TEST_CASE_FIXTURE(TMainScreen, "a black and white picture that was made higher keeps its white, in layers and below a graver")
{
    auto picture = ReliefOf([](double x, double) { return x < 8 ? 0.0005 : 0; });          // cells of 0 and 1
    picture.header.ZFactor = 3;
    SaveWorkGrid(picture, ReliefFileName);
    const auto relief = LoadReliefToMachine();
    const auto graver = Graver(0.3f, 20);
    TReliefJob job;
    job.params.passes[PassFinishing] = {.ToolIndex = 0, .Strategy = 'H'};
    for (const auto& paths : {ReliefLayerPaths(relief, graver, {.layers = 3, .step = 0.5f}), ReliefPassPaths(relief, PassFinishing, graver, job)}) {
        TWorkpiece work(relief);
        work.cut(paths.value(), graver, 0.25);
        CHECK(work.deepestGouge() < 0.01);
        CHECK(work.depthAt(14, 7) > 2.9);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "a laser slice that is thicker than the relief is high takes all of it")
{
    const auto slices = LaserSlicePaths(ReliefOf(Town), {.Spacing = 0.5f, .Thickness = 9});
    CHECK(slices.value().count == 1);
    CHECK(DeepestOf(slices->paths) == doctest::Approx(4));
    CHECK(LaserSlicePaths(ReliefOf([](double, double) { return 0; }), {.Spacing = 0.5f})->paths.empty());
}

TEST_CASE_FIXTURE(TMainScreen, "layer contours follow walls only, also where these meet the edge")
{
    const auto relief = ReliefOf([](double x, double) { return x < 8 ? 10 : 0; });
    const auto paths = *ReliefLayerPaths(relief, FlatTool(1), {.clearing = LayerOutlinesOnly, .layers = 4});
    CHECK(LevelsOf(paths) == std::set<float>{2.5f, 5, 7.5f, 10});
    for (const auto& r : paths) CHECK(std::abs(r.x - 19.1) < 0.2);
}

TEST_CASE_FIXTURE(TMainScreen, "layers go over the edge only when asked to, and begin at z = 0 with the projection")
{
    auto relief = ReliefOf([](double x, double y) { return std::hypot(x - 10, y - 7.5) < 2 ? 2 : 0; });
    relief.header.ZOffset = -6;
    const auto leftmost = [](const TVectorArray& paths) { return +std::ranges::min(paths, {}, [](const auto& r) { return +r.x; }).x; };
    CHECK(leftmost(*ReliefLayerPaths(relief, FlatTool(1), {.step = 0.4f})) == doctest::Approx(10).epsilon(0.01));
    const auto paths = *ReliefLayerPaths(relief, FlatTool(1), {.layers = 3, .step = 0.4f, .cutsOverEdge = true, .projection = true});
    CHECK(leftmost(paths) == doctest::Approx(9).epsilon(0.01));
    CHECK(LevelsOf(paths) == std::set<float>{2, 4, 6});
}

TEST_CASE_FIXTURE(TMainScreen, "a laser hatches each slice where the relief lies deeper")
{
    const auto relief = ReliefOf([](double x, double) { return x / 2; });     // 10 mm high
    const struct { int16_t upwards; std::vector<float> depths; } cases[] = {{0, {3, 6, 9}}, {1, {7, 4, 1}}};
    for (const auto& c : cases) {
        const auto slices = *LaserSlicePaths(relief, {.Spacing = 0.5f, .Directions = 2, .Thickness = 3, .Upwards = c.upwards});
        CHECK(slices.count == 3);
        std::vector<float> depths;
        double lengthAlongX = 0, lengthAlongY = 0;
        for (size_t i = 2; i < slices.paths.size(); i += 3) {
            const auto from = slices.paths[i - 1], to = slices.paths[i];
            if (depths.empty() || depths.back() != std::round(to.z)) depths.push_back(std::round(to.z));
            CHECK(std::max(+from.x, +to.x) - 10 <= 2 * (10 - to.z) + 0.001);
            lengthAlongX += std::abs(to.x - from.x);
            lengthAlongY += std::abs(to.y - from.y);
        }
        CHECK(depths == c.depths);
        const double area = 15 * 2 * (30 - c.depths[0] - c.depths[1] - c.depths[2]);
        CHECK(lengthAlongX * 0.5 == doctest::Approx(area).epsilon(0.1));
        CHECK(lengthAlongY * 0.5 == doctest::Approx(area).epsilon(0.1));
    }
}

TEST_CASE("slabs stacked on each other are the relief again")
{
    CHECK(SlabCount(10, 3) == 4);
    CHECK(SlabCount(10, 2.5f) == 4);
    CHECK(SlabCount(10, 10.0f / 3) == 3);
    const auto relief = ReliefOf(Town);
    std::vector<double> stacked(relief.cells.size());
    for (int number = 0; number < SlabCount(4, 1.5f); number++) {
        const auto slab = ReliefSlab(relief, number, 1.5f, 0.5f);
        CHECK(HeightOfRaw(slab.header, slab.header.RawMax) == doctest::Approx(0));
        if (number == 0) CHECK(+slab.header.OriginX == doctest::Approx(12.75));
        for (int row = 0; row < slab.rows(); row++)
            for (int column = 0; column < slab.columns(); column++)
                stacked[size_t(GridRowOfY(relief.header, YOfRow(slab.header, row)) * relief.columns() +
                               GridColumnOfX(relief.header, XOfColumn(slab.header, column)))] +=
                    slab.at(row, column);
    }
    CHECK(std::ranges::equal(stacked, relief.cells));
}

TEST_CASE_FIXTURE(TMainScreen, "the preview shows the scallops of a ball and what it can't reach")
{
    const auto groove = ReliefOf([](double x, double) { return x > 8.5 ? 4 : std::min(std::abs(x - 5), 3.0); }, 201, 101, 0.05);
    const auto window = PreviewWindow(groove, 15, 20, 160, 81);
    CHECK(+window.header.OriginX == doctest::Approx(11));
    CHECK(+window.header.OriginY == doctest::Approx(20));                      // held inside
    const auto restAt = [&](float distance, int row, int column) {
        return HeightOfRaw(window.header, (*MachiningPreview(window, {.FrK = 1, .SnR = 1}, distance))[PanelRest].at(row, column));
    };
    CHECK(restAt(0, 40, 80) == doctest::Approx(std::sqrt(2) - 1).epsilon(0.01));
    CHECK(restAt(0, 10, 2) == 0);
    CHECK(restAt(1, 10, 2) == doctest::Approx(1 - std::sqrt(0.75)).epsilon(0.001));
    CHECK(restAt(1, 20, 2) == 0);

    const auto small = PreviewWindow(ReliefOf([](double x, double) { return 1 + x; }, 3, 3), 0, 0, 9, 9);
    CHECK(small.at(4, 5) == 3000);
    CHECK(small.at(0, 0) == 2000);
}
