// Operations on whole drawings: their time grows with the length of the contours, not with its square.
#include <benchmark/benchmark.h>

#include <cmath>

#include "paths/arc_fitting.h"
#include "paths/crossing_marks.h"
#include "paths/hatch_fill.h"

namespace {

constexpr int Small = 10'000, Large = 1'000'000;

// A spiral: every point lies on an arc, and each arc takes as many points as it may.
TVectorArray Spiral(int64_t count)
{
    TVectorArray points;
    for (int64_t i = 0; i < count; i++) {
        const double angle = double(i) * 0.002, radius = 50 + angle * 0.1;
        points.push_back({KindPoint, float(radius * std::cos(angle)), float(radius * std::sin(angle)), 0});
    }
    points[0].kind = KindContour;
    return points;
}

// Rounded shapes of 60 points, as letters and traced pictures have them.
TVectorArray Shapes(int64_t count)
{
    TVectorArray points;
    for (int64_t i = 0; i < count; i++) {
        const double angle = double(i % 60) / 59 * 6.283185307, radius = 3 + std::cos(3 * angle);
        const double x = double(i / 60 % 300) * 10, y = double(i / 60 / 300) * 10;
        points.push_back({i % 60 ? KindPoint : KindContour, float(x + radius * std::cos(angle)), float(y + radius * std::sin(angle)), 0});
    }
    return points;
}

void FitArcs(benchmark::State& state, TVectorArray (*drawing)(int64_t))
{
    const auto records = drawing(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(FitArcsInRecords(records, {.mode = ArcsWithDirection | ArcsWithoutProgress}));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK_CAPTURE(FitArcs, spiral, Spiral)->RangeMultiplier(10)->Range(Small, Large)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FitArcs, shapes, Shapes)->RangeMultiplier(10)->Range(Small, Large)->Unit(benchmark::kMillisecond);

void Crossings(benchmark::State& state, TVectorArray (*drawing)(int64_t))
{
    const auto records = drawing(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(FindCrossings(records, false));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK_CAPTURE(Crossings, spiral, Spiral)->RangeMultiplier(10)->Range(Small, Large)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Crossings, shapes, Shapes)->RangeMultiplier(10)->Range(Small, Large)->Unit(benchmark::kMillisecond);

void HatchFill(benchmark::State& state, bool linked)
{
    const auto contours = Shapes(state.range(0));
    for (auto _ : state) {
        const auto lines = HatchLinesOf(contours, {.Spacing = 0.3f, .LinkPaths = linked});
        if (!lines) state.SkipWithError("not hatched");
        else state.counters["lines"] = double(lines->size()) / 2;
    }
}
BENCHMARK_CAPTURE(HatchFill, single, false)->RangeMultiplier(10)->Range(Small, Large)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(HatchFill, linked, true)->RangeMultiplier(10)->Range(Small, Large)->Unit(benchmark::kMillisecond);

}  // namespace
