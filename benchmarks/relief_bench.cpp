// A relief of 4000 x 3000 cells in a work area of 1700 x 1000 pixels.
#include <benchmark/benchmark.h>

#include "platform/window.h"
#include "relief/gap_filling.h"
#include "relief/levels.h"
#include "relief/relief_drawing.h"
#include "relief/views_3d.h"
#include "services/parameter_store.h"
#include "ui/drawing.h"
#include "ui/palettes.h"
#include "ui/world_view.h"

namespace {

const TExtents3D Box{{KindBoxMin, 0, 0, -5}, {KindBoxMax, 400, 300, 5}};

TReliefGrid Hills()
{
    int argc = 0;
    StartWindow(argc, nullptr, "");
    OpenParameterStore();
    SetStandardPalette();
    WorkLeft = 0, WorkTop = 0, WorkRight = 1700, WorkBottom = 1000;
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = 3000, .columns = 4000, .spacingX = 0.1f, .spacingY = 0.1f, .zFactor = 0.001f}));
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++) grid.at(row, column) = CellOfRaw(5000 * std::sin(row / 70.0) * std::sin(column / 90.0));
    SaveWorkGrid(grid, ReliefFileName);
    return grid;
}

void ReliefLitFromItsFile(benchmark::State& state)
{
    Hills();
    TCanvas screen(1700, 1000);
    const TDrawOn on(screen);
    const auto width = float(state.range(0));
    ZoomToExtents({{KindBoxMin, 0, 0}, {KindBoxMax, width, width * 0.6f}});
    for (auto _ : state) DrawReliefLit(ReliefFileName);
}

void ReliefInSpace(benchmark::State& state)
{
    const auto grid = Hills();
    TCanvas screen(1700, 1000);
    const TDrawOn on(screen);
    const auto projection = ProjectionOf(Box, 30, 50);
    ZoomToExtents(ProjectedBox(projection, Box));
    for (auto _ : state) {
        TSpacePicture picture(projection);
        DrawReliefBlock(picture, grid, {30, 50, ViewAsFaces});
        picture.show();
    }
}

void ReliefLevelCurves(benchmark::State& state)
{
    const auto grid = Hills();
    for (auto _ : state) benchmark::DoNotOptimize(TraceReliefLevel(grid, 1000));
}

void ReliefMeanFilter(benchmark::State& state)
{
    auto grid = Hills();
    for (auto _ : state) MeanFilter(grid, 3);
}

}  // namespace

BENCHMARK(ReliefLitFromItsFile)->Arg(400)->Arg(20)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ReliefInSpace)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ReliefLevelCurves)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ReliefMeanFilter)->Unit(benchmark::kMillisecond)->UseRealTime();
