// Nesting of many different parts in twelve rotations, on a raster of 2000 cells along the plate, and of equal ones.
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

void NestingEqualParts(benchmark::State& state)
{
    const auto side = std::floor(600 / std::sqrt(float(state.range(0))));
    const TVectorArray square{{KindContour, 0, 0}, {KindPoint, side, 0}, {KindPoint, side, side}, {KindPoint, 0, side}, {KindPoint, 0, 0}};
    const std::vector<TVectorArray> parts(size_t(state.range(0)), square);
    for (auto _ : state)
        if (!NestParts(parts, {.Rotation = 3}, 0.5f, {{KindBoxMin, 0, 0}, {KindBoxMax, 1000, 700}})) state.SkipWithError("the parts weren't placed");
}
BENCHMARK(NestingEqualParts)->Arg(400)->Arg(1600)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
