// The heaviest kernels of the relief objects, on a relief of 200 x 200 mm in cells of a tenth: four million of them.
#include <benchmark/benchmark.h>

#include <cmath>

#include "relief/dialog/panel.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/distance_fill.h"
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/object_grids.h"
#include "reliefobjects/object_model.h"
#include "ui/drawing.h"
#include "ui/progress.h"

namespace {

TReliefGrid Plate(int16_t cells = EmptyCell)
{
    ProgressDisplayOn = false;
    return AllocReliefGrid(InitReliefHeader({.rows = 2000, .columns = 2000, .spacingX = 0.1f, .spacingY = 0.1f, .zFactor = 0.001f}), cells);
}

TVectorArray Flowers(int pointsOfEach)        // 36 wavy contours that cover half of the plate
{
    TVectorArray contours;
    for (int i = 0; i < 36; i++)
        for (int k = 0; k <= pointsOfEach; k++) {
            const double angle = k % pointsOfEach * 2 * M_PI / pointsOfEach, radius = 13 + 2 * std::sin(7 * angle);
            contours.push_back({k == 0 ? KindContour : KindPoint, float(i % 6 * 33 + 17 + radius * std::cos(angle)),
                                float(i / 6 * 33 + 17 + radius * std::sin(angle)), 0});
        }
    return contours;
}

void ReliefSweep(benchmark::State& state)
{
    const auto paths = Flowers(int(state.range(0)));
    const auto profile = BuildShapeProfileTable(ShapeFallingArc, 2, 0);
    for (auto _ : state) {
        auto grid = Plate();
        SweepPolylines(grid, {.profile = profile}, paths);
    }
}
BENCHMARK(ReliefSweep)->Arg(100)->Arg(1'000)->Unit(benchmark::kMillisecond)->UseRealTime();

void ReliefDistanceFill(benchmark::State& state)
{
    const auto contours = Flowers(1000);
    const auto profile = BuildShapeProfileTable(ShapeRisingArc, 10, 0);
    for (auto _ : state) {
        auto grid = Plate();
        FillContoursByDistance(grid, contours, profile, {.method = int(state.range(0))});
    }
}
BENCHMARK(ReliefDistanceFill)->Arg(DistanceNearest)->Arg(DistanceAveraged)->Unit(benchmark::kMillisecond)->UseRealTime();

void ReliefSmoothing(benchmark::State& state)
{
    for (auto _ : state) {
        auto grid = Plate(1000);
        SmoothGridByProfile(grid, {.transition = TransitionCubic, .radius = 1});
    }
}
BENCHMARK(ReliefSmoothing)->Unit(benchmark::kMillisecond)->UseRealTime();

// 60 domes: at first all are computed, later their kept grids are read.
void ReliefPassOverObjects(benchmark::State& state)
{
    const bool kept = state.range(0) != 0;
    TCanvas screen(1700, 1000);
    const TDrawOn on(screen);
    std::vector<std::unique_ptr<TReliefObject>> domes;
    for (int i = 0; i < 60; i++) {
        const auto x = float(i % 10 * 19 + 5), y = float(i / 10 * 32 + 5);
        const TVectorArray contour{{KindContour, x, y, ObjectNumberInZ(0, i + 1)},
                                   {KindPoint, x + 18, y}, {KindPoint, x + 18, y + 30}, {KindPoint, x, y + 30}, {KindPoint, x, y}};
        domes.push_back(LoadReliefObject(contour, "BALLFL 2 2 1 1 0 " + std::to_string(x + 9) + ' ' + std::to_string(y + 15) + " 100 150 4"));
    }
    const auto pass = [&] {
        auto relief = Plate(0);
        for (const auto& dome : domes) CombineGrids(relief, GridOfObject(*dome, relief, KeepAsObjects).value(), dome->combineMode);
    };
    if (kept) pass();
    for (auto _ : state) {
        state.PauseTiming();
        if (!kept) DeleteTmrFilesWithRO();
        state.ResumeTiming();
        pass();
    }
}
BENCHMARK(ReliefPassOverObjects)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
