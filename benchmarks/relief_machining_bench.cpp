// Paths and facets of a relief of 200 x 200 mm in cells of a tenth: four million of them.
#include <benchmark/benchmark.h>

#include <cmath>

#include "platform/files.h"
#include "platform/script.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/layers/layer_loop.h"
#include "reliefmachining/strategies/pass_pipeline.h"
#include "services/folders.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "ui/main_window.h"
#include "ui/progress.h"

namespace {

TReliefGrid Waves()                           // 10 mm high
{
    static char name[] = "voxa";
    static char* arguments[] = {name, nullptr};
    int count = 1;
    ProgramFolder = ExpandPath(NameOfPath(PROGRAM_FOLDER)) + '\\';       // the status line redraws buttons, and they need their icons
    Script::Start();
    CreateMainWindow(count, arguments);
    LoadProgramTexts(NameOfPath(PROGRAM_FOLDER "/Voxa.TX0"));
    ProgressDisplayOn = false;
    ErrorCode = 0;
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = 2000, .columns = 2000, .spacingX = 0.1f, .spacingY = 0.1f, .zFactor = 0.001f}));
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++)
            grid.at(row, column) = CellOfRaw(5000 + 4500 * std::sin(column / 70.0) * std::cos(row / 90.0) + 500 * std::sin((row + column) / 17.0));
    UpdateGridRange(grid);
    return grid;
}

void ReliefPass(benchmark::State& state, TReliefPass pass, TToolRecord tool, TReliefMachiningRecord record)
{
    const auto relief = Waves();
    TReliefJob job;
    job.params.passes[pass] = record;
    for (auto _ : state) state.counters["records"] = double(ReliefPassPaths(relief, pass, tool, job).value().size());
}
BENCHMARK_CAPTURE(ReliefPass, finishing, PassFinishing, {.FrK = 1.5f, .SnR = 1.5f}, {.ToolIndex = 0, .Strategy = 'b', .SpacingPercent = 10, .HatchAngle = 45})
    ->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(ReliefPass, roughing, PassRoughing, {.FrS = 3, .SnR = 3}, {.ToolIndex = 0, .Layers = 5})->Unit(benchmark::kMillisecond)->UseRealTime();

void ReliefLayers(benchmark::State& state, TLayerClearing clearing)
{
    const auto relief = Waves();
    for (auto _ : state)
        state.counters["records"] = double(ReliefLayerPaths(relief, {.FrS = 1.5f, .SnR = 1.5f},
                                                            {.clearing = clearing, .layers = 10, .step = 0.75f}).value().size());
}
BENCHMARK_CAPTURE(ReliefLayers, hatch, LayerByHatchAndOutlines)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(ReliefLayers, offsets, LayerByOffsets)->Unit(benchmark::kMillisecond)->UseRealTime();

void ReliefAsConnectedStl(benchmark::State& state)
{
    const auto relief = Waves();
    for (auto _ : state) state.counters["facets"] = double(WriteReliefSurface(relief, "WAVES.STL", ExportStlConnected, 0.01f).value());
}
BENCHMARK(ReliefAsConnectedStl)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
