// A scanned page on its way to vectors, and an area full of rhinestones.
#include <benchmark/benchmark.h>

#include <cmath>

#include "machining/stone_placing.h"
#include "pictures/raster_passes.h"
#include "pictures/tracing/vectorise.h"
#include "platform/script.h"
#include "store/curve_points.h"

namespace {

// A4 at 600 dots an inch, with 875 rings.
const TBitRaster& Page()
{
    static const auto page = [] {
        TBitRaster raster(4960, 7016);
        for (int y = 0; y < raster.Height(); y++)
            for (int x = 0; x < raster.Width(); x++) raster.Set(x, y, std::abs(std::hypot(x % 198 - 99, y % 200 - 100) - 70) < 12);
        return raster;
    }();
    return page;
}

// The argument is the kind of vectorising.
void VectorisePage(benchmark::State& state)
{
    Script::Start();
    const auto& page = Page();
    size_t records = 0;
    for (auto _ : state) records = VectoriseScan(page, {.ScanResolution = 600, .VectoriseKind = uint8_t(state.range(0))}, VectoriseOutlines).size();
    state.counters["records"] = double(records);
}
BENCHMARK(VectorisePage)->Arg(0)->Arg(2)->Unit(benchmark::kMillisecond);

void ThinPage(benchmark::State& state)
{
    const auto& page = Page();
    for (auto _ : state) benchmark::DoNotOptimize(ThinScanRasterPass(page));
}
BENCHMARK(ThinPage)->Unit(benchmark::kMillisecond);

void StonesOnGrid(benchmark::State& state)
{
    const auto circle = EllipseInBoxToPoints({{KindBoxMin, 0, 0}, {KindBoxMax, 900, 900}});
    size_t stones = 0;
    for (auto _ : state) stones = PlaceStonesOnGrid(circle, {.Distance = 2}).places.size();
    state.counters["stones"] = double(stones);
}
BENCHMARK(StonesOnGrid)->Unit(benchmark::kMillisecond);

}  // namespace
