// Nesting of many different parts in twelve rotations, on a raster of 2000 cells along the plate.
#include <benchmark/benchmark.h>

#include <cmath>

#include "vectorops/nesting.h"

namespace {

std::vector<TVectorArray> WavyParts(int64_t count)
{
    constexpr int points = 100;
    std::vector<TVectorArray> parts;
    for (int i = 0; i < count; i++) {
        auto& part = parts.emplace_back();
        for (int k = 0; k <= points; k++) {
            const double angle = k % points * 2 * M_PI / points, radius = (15 + i % 20) * (1 + 0.3 * std::sin((2 + i % 4) * angle));
            part.push_back({k == 0 ? KindContour : KindPoint, float(radius * std::cos(angle)), float(radius * std::sin(angle)), 0});
        }
    }
    return parts;
}

void Nesting(benchmark::State& state)
{
    const auto parts = WavyParts(state.range(0));
    for (auto _ : state)
        if (!NestParts(parts, {.Fineness = 3}, 1, {{KindBoxMin, 0, 0}, {KindBoxMax, 2000, 1000}})) state.SkipWithError("the parts weren't placed");
}
BENCHMARK(Nesting)->Arg(30)->Arg(300)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
