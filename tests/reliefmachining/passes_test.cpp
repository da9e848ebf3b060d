#include "reliefmachining/strategies/pass_pipeline.h"

#include "reliefmachining/layers/layer_loop.h"
#include "reliefmachining/projection.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/relief_depth_passes.h"
#include "reliefmachining/strategies/strategies.h"
#include "reliefmachining/workpiece.h"
#include "store/elements.h"
#include "store/plane_geometry.h"
#include "support/main_screen.h"

namespace {

constexpr double BetweenCells = 0.02;         // a ball of 1 mm sinks so far between cells that are 0.25 mm apart

TVectorArray PathsOf(const TReliefGrid& relief, TReliefPass pass, const TToolRecord& tool, TReliefMachiningRecord record, TReliefJob job = {})
{
    record.ToolIndex = 0;
    job.params.passes[pass] = record;
    const auto paths = ReliefPassPaths(relief, pass, tool, job);
    REQUIRE(paths);
    REQUIRE_FALSE(paths->empty());
    return *paths;
}

// A frame 3 mm wide, in the relief's own millimetres from 2, 2 to 18, 13.
TVectorArray Frame()
{
    auto contours = ContourOfBox({12, 22, 28, 33});
    for (const auto& r : ContourOfBox({15, 25, 25, 30})) contours.push_back(r);
    return contours;
}
double DistanceIntoFrame(double x, double y)
{
    const auto into = [=](double left, double bottom, double right, double top) { return std::min({x - left, right - x, y - bottom, top - y}); };
    return std::min(into(2, 2, 18, 13), -into(5, 5, 15, 10));
}

}  // namespace

TEST_CASE_FIXTURE(TMainScreen, "each strategy for the whole relief leaves scallops of its step and cuts nowhere too deep")
{
    const auto relief = ReliefOf(Hills);
    const auto ball = BallTool(1);
    const auto inEllipse = [](double x, double y) { return std::hypot((x - 10) / 9, (y - 7.5) / 6.5) <= 1; };
    for (const auto& strategy : AllStrategies())
        for (const char side : {'A', 'I'}) {
            if (strategy.has(InsideContours) || (side == 'I' && !strategy.has(SideMatters))) continue;
            CAPTURE(strategy.letter);
            CAPTURE(side);
            TWorkpiece work(relief);
            work.cut(PathsOf(relief, PassFinishing, ball, {.Strategy = strategy.letter, .Side = side, .HatchAngle = 30, .CornerRadius = 1.5f}), ball);
            CHECK(work.deepestGouge() < BetweenCells);
            // Rows 0.5 mm apart leave 0.032 mm; where rectangles turn, their corners are farther apart.
            const bool turnsCorners = strategy.has(RoundsCorners) || strategy.letter == 't';
            CHECK((strategy.has(OutlineIsEllipse) ? work.mostLeft(inEllipse) : work.mostLeftWithin(1)) < (turnsCorners ? 0.11 : 0.06));
        }
}

TEST_CASE_FIXTURE(TMainScreen, "strategies for contours clear what lies inside them and keep out of holes")
{
    const auto relief = ReliefOf(Hills);
    const auto ball = BallTool(1);
    for (const auto& row : AllStrategies())
        for (const int side : {0, 1}) {
            const char strategy = row.letter;
            if (!row.has(InsideContours) || row.has(ForFinishingAlone) || (side == 1 && strategy != 'D' && strategy != 'E')) continue;
            CAPTURE(strategy);
            CAPTURE(side);
            TReliefJob job{.boundary = Frame()};
            job.correction.Side = uint8_t(side);
            const auto paths = PathsOf(relief, PassFinishing, ball, {.Strategy = strategy, .SpacingPercent = 40, .HatchAngle = 20}, job);
            double farthestOut = 0;
            for (size_t i = 1; i < paths.size(); i++)
                for (const double share : {0.25, 0.5, 0.75, 1.0})
                    if (paths[i].kind == KindLine && !ChangesFeed(paths[i - 1].kind))
                        farthestOut = std::max(farthestOut, -DistanceIntoFrame(std::lerp(paths[i - 1].x, paths[i].x, share) - 10,
                                                            std::lerp(paths[i - 1].y, paths[i].y, share) - 20));
            CHECK(farthestOut < (strategy == 'G' ? 0.2 : 0.002));
            TWorkpiece work(relief);
            work.cut(paths, ball);
            CHECK(work.deepestGouge() < BetweenCells);
            CHECK(work.mostLeft([](double x, double y) { return DistanceIntoFrame(x, y) > 0.9; }) < 0.1);
        }
}

TEST_CASE_FIXTURE(TMainScreen, "steps wider than the tool's radius leave nothing standing between the innermost paths")
{
    auto relief = ReliefOf([](double, double) { return 0; }, 61, 121);
    relief.at(0, 0) = 4000;                   // 2 mm
    UpdateGridRange(relief);
    const auto flat = FlatTool(1);
    for (const char strategy : std::string_view("RLDCT"))
        for (const char side : {'A', 'I'}) {
            CAPTURE(strategy);
            CAPTURE(side);
            const TReliefMachiningRecord record{.Strategy = strategy, .Side = side, .SpacingPercent = 150};
            TWorkpiece work(relief);
            work.cut(PathsOf(relief, PassRoughing, flat, record, {.boundary = ContourOfBox({10, 20, 25, 50})}), flat);
            CHECK(work.mostLeftWithin(2) < 0.001);
        }
}

TEST_CASE_FIXTURE(TMainScreen, "finishing takes the corners that round roughing left in layers")
{
    const auto relief = ReliefOf([](double x, double y) { return x + y < 0.1 ? 2 : 0; });
    for (const char roughing : {'K', 'R'}) {
        CAPTURE(roughing);
        TReliefJob job;
        job.params.passes[PassRoughing] = {.ToolIndex = 0, .Strategy = roughing, .Layers = 4};
        const auto paths = PathsOf(relief, PassFinishing, BallTool(0.5f), {.Strategy = 'H'}, job);
        CHECK(+paths[3].z == doctest::Approx(roughing == 'K' ? 0.5 : 2).epsilon(0.03));         // at the end of the ramp
    }
}

TEST_CASE_FIXTURE(TMainScreen, "no tool cuts into upright walls")
{
    const auto relief = ReliefOf(Town);
    for (const auto& tool : {FlatTool(1), BallTool(1), Graver(0.3f, 20)})
        for (const char strategy : {'b', 'L'}) {
            CAPTURE(tool.FrText.str());
            CAPTURE(strategy);
            TWorkpiece work(relief);
            work.cut(PathsOf(relief, PassFinishing, tool, {.Strategy = strategy, .SpacingPercent = 90, .HatchAngle = 45}), tool, 0.25);
            CHECK(work.deepestGouge() < 0.01);
            CHECK(work.depthAt(14, 12) > 3.7);            // the pit
        }
}

TEST_CASE_FIXTURE(TMainScreen, "roughing leaves the allowance, takes a layer at a time and enters it on ramps")
{
    const auto relief = ReliefOf(Town);
    const auto flat = FlatTool(1);
    for (const char strategy : {'R', 'b', 'K'}) {
        CAPTURE(strategy);
        const auto paths = PathsOf(relief, PassRoughing, flat, {.Strategy = strategy, .SpacingPercent = 80, .Layers = 4}, {.allowance = 0.3f});
        TWorkpiece work(relief);
        double deepestPlunge = 0, deepest = 0, largestInfeed = 0;
        TVectorArray stroke;
        for (size_t i = 1; i < paths.size(); i++) {
            if (paths[i - 1].kind == KindContour) {
                work.cut(std::exchange(stroke, {paths[i - 1]}), flat);
                deepestPlunge = std::max(deepestPlunge, paths[i].z - work.depthAt(paths[i].x - 10, paths[i].y - 20));
                deepest = std::max<double>(deepest, paths[i].z);
            }
            if (paths[i].kind == KindLine) stroke.push_back(paths[i]);
            largestInfeed = std::max(largestInfeed, paths[i].z - deepest);
        }
        work.cut(stroke, flat);
        CHECK(deepestPlunge < 0.06);
        CHECK(largestInfeed < 1.02);
        CHECK(work.depthAt(14, 12) == doctest::Approx(3.7).epsilon(0.001));
        CHECK(work.depthAt(10, 6) == doctest::Approx(2.7).epsilon(0.001));
        CHECK(work.deepestGouge() <= 0);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "roughing on a coarser grid still clears a single high cell")
{
    auto relief = ReliefOf([](double, double) { return 0; }, 1801, 121, 0.05);
    for (int i = 0; i < 12; i++) relief.at(40 + 3 * i, 100 + 131 * i) = 4000;
    UpdateGridRange(relief);
    CHECK(ReduceReliefResolution(relief, 0.2f).columns() == 601);
    TWorkpiece work(relief);
    work.cut(PathsOf(relief, PassRoughing, FlatTool(0.5f), {.Strategy = 'H', .SpacingPercent = 160}), FlatTool(0.5f));
    CHECK(work.deepestGouge() < 0.001);
    CHECK(work.depthAt(2, 3) == doctest::Approx(2));
}

TEST_CASE_FIXTURE(TMainScreen, "roughing on a coarser grid stays off upright walls, wherever they stand between its cells")
{
    const auto relief = ReliefOf([](double x, double) { return std::fmod(x, 25.25) < 10 ? 3 : 0; }, 3601, 21);
    TWorkpiece work(relief);
    work.cut(PathsOf(relief, PassRoughing, FlatTool(4.42f), {.Strategy = 'H', .SpacingPercent = 160}), FlatTool(4.42f), 0.25);
    CHECK(work.deepestGouge() < 0.001);
}

TEST_CASE_FIXTURE(TMainScreen, "the cut round the area comes first, in infeeds of its own")
{
    const auto relief = ReliefOf([](double x, double y) { return std::hypot(x - 10, y - 7.5) < 2 ? 3 : 0; });
    const auto paths = PathsOf(relief, PassFinishing, FlatTool(1), {.Strategy = 'H', .OutlineValue = 80}, {.rampAngle = 90});
    std::vector<float> depths;
    for (size_t i = 0; i + 1 < paths.size(); i++)
        if (paths[i].kind == KindContour) depths.push_back(std::round(paths[i + 1].z * 100) / 100);
    CHECK(depths == std::vector<float>{0.76f, 1.51f, 2.26f, 3, 3});
}

TEST_CASE_FIXTURE(TMainScreen, "with the projection depths count from z = 0, and empty cells are never cut")
{
    auto relief = ReliefOf(Hills);
    relief.header.ZOffset = -5;
    for (int row = 0; row < relief.rows(); row++) std::fill_n(relief.row(row).begin(), 20, EmptyCell);
    UpdateGridRange(relief);
    const auto paths = PathsOf(relief, PassFinishing, BallTool(1), {.Strategy = 'V'}, {.projection = true});
    CHECK(DeepestOf(paths) == doctest::Approx(5).epsilon(0.002));
    for (const auto& r : paths)
        if (r.x < 13.7) REQUIRE(+r.z == 0);
}

TEST_CASE_FIXTURE(TMainScreen, "the top is spared when that is asked for")
{
    const TVectorArray draped{{KindContour, 0, 0, 0}, {KindLine, 0, 0, 0}, {KindLine, 4, 0, 0}, {KindLine, 5, 0, 1}, {KindLine, 6, 0, 0},
                              {KindLine, 9, 0, 0}};
    const auto paths = *CutDepthPassesOnRelief(draped, {.bottom = 1, .skipsTop = true, .tolerance = 0.001f});
    CHECK(+paths.front().x == doctest::Approx(4.0012));
    CHECK(+paths.back().x == doctest::Approx(5.9988));
    CHECK(+CutDepthPassesOnRelief(draped, {.bottom = 1})->back().x == 9);
}

TEST_CASE_FIXTURE(TMainScreen, "ramps go down no faster than their cutter may plunge")
{
    auto tool = FlatTool(0.5f);
    tool.VXY = 2, tool.EVZ = 0.6f;
    const auto relief = ReliefOf([](double x, double) { return x / 5; });          // no steeper than that at the full feed
    for (const auto& paths : {PathsOf(relief, PassFinishing, tool, {.Strategy = 'H'}), *ReliefLayerPaths(relief, tool, {.layers = 3, .step = 0.4f})}) {
        double feed = tool.VXY, fastest = 0;
        for (size_t i = 1; i < paths.size(); i++) {
            const auto &to = paths[i], &from = paths[i - 1].kind == KindToolDepths ? paths[i - 2] : paths[i - 1];
            const double down = to.z - from.z, across = PointDistance(from, to);
            if (to.kind == KindToolDepths) feed = to.x;
            else if (to.kind == KindLine && down < 5 * across) fastest = std::max(fastest, feed * down / std::hypot(down, across));
        }
        CHECK(fastest == doctest::Approx(+tool.EVZ).epsilon(0.05));
        CHECK(feed == +tool.VXY);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "a path distance of nothing is refused")
{
    TReliefJob job;
    job.params.passes[PassFinishing] = {.ToolIndex = 0, .SpacingPercent = 0};
    Script::PressButton("OK");
    CHECK_FALSE(ReliefPassPaths(ReliefOf(Hills), PassFinishing, BallTool(1), job));
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TMainScreen, "a projected line keeps its depth below the surface, and beside the relief below its top")
{
    const auto relief = ReliefOf(Hills);
    const TReliefSurface surface(relief, false);
    const auto paths = *ProjectVectorsOntoRelief({{KindContour, 5, 23}, {KindPoint, 29, 33}}, surface, 0.3f);
    REQUIRE(paths.size() > 10);
    CHECK(paths[0].kind == KindContour);
    CHECK(+paths[1].z == doctest::Approx(0.3));
    CHECK(+paths.back().x == 29);
    for (size_t i = 2; i < paths.size(); i++) {
        const double x = (paths[i - 1].x + paths[i].x) / 2 - 10, y = (paths[i - 1].y + paths[i].y) / 2 - 20;
        if (x > 0.25) CHECK(std::abs((paths[i - 1].z + paths[i].z) / 2 - (relief.header.HeightMax - Hills(x, y)) - 0.3) < 0.005);
    }
}
