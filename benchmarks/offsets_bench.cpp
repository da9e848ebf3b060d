// Offsets against a well-known polygon offsetting library, on the same contours and with the same roundness:
// one offset may take no longer, and 50 of them for a clearing have to be faster than its 50 calls.
#include <benchmark/benchmark.h>

#include <cmath>

#include "paths/offset_curves.h"
#if __has_include(<polyclipping/clipper.hpp>)
#include <polyclipping/clipper.hpp>
#endif

namespace {

constexpr double RoundingAngle = 0.4363323, Roundness = 0.0004, Distance = 0.5, Pitch = 0.1;
constexpr int Passes = 50;

// Closed curves of 500 points, wavy like letters and traced pictures.
std::vector<TPolygon> Drawing(int64_t points)
{
    // Every dialog saves the picture below it and frees that again. From then on the allocator keeps what an offset frees.
    benchmark::DoNotOptimize(std::vector<char>(4'000'000));
    std::vector<TPolygon> contours(size_t(points / 500));
    for (size_t i = 0; i < contours.size(); i++)
        for (int k = 0; k < 500; k++) {
            const double angle = k * 2 * M_PI / 500, radius = 10 + std::sin(3 * angle + double(i)) + 0.7 * std::sin(7 * angle);
            contours[i].push_back({double(i % 25) * 30 + radius * std::cos(angle), double(i / 25) * 30 + radius * std::sin(angle)});
        }
    return contours;
}

void OneOffset(benchmark::State& state)
{
    const auto contours = Drawing(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(OffsetCurves(FindOffsetCells(contours, 1.05 * Distance, RoundingAngle), Distance));
}
BENCHMARK(OneOffset)->Arg(1'000)->Arg(30'000)->Arg(300'000)->Unit(benchmark::kMillisecond)->UseRealTime();

void Clearing(benchmark::State& state)
{
    const auto contours = Drawing(state.range(0));
    for (auto _ : state) {
        const auto cells = FindOffsetCells(contours, Passes * Pitch * 1.05, RoundingAngle);
        for (int i = 1; i <= Passes; i++) benchmark::DoNotOptimize(OffsetCurves(cells, i * Pitch));
    }
}
BENCHMARK(Clearing)->Arg(1'000)->Arg(30'000)->Arg(300'000)->Unit(benchmark::kMillisecond)->UseRealTime();

#if __has_include(<polyclipping/clipper.hpp>)
constexpr double Units = 1e5;                             // a millimetre

ClipperLib::Paths LibraryOffset(const std::vector<TPolygon>& contours, double distance)
{
    ClipperLib::ClipperOffset offset(2, Roundness * Units);
    for (const auto& contour : contours) {
        ClipperLib::Path path;
        for (const auto& point : contour) path.emplace_back(std::llround(point.x * Units), std::llround(point.y * Units));
        offset.AddPath(path, ClipperLib::jtRound, ClipperLib::etClosedPolygon);
    }
    ClipperLib::Paths result;
    offset.Execute(result, -distance * Units);
    return result;
}

void OneOffsetOfLibrary(benchmark::State& state)
{
    const auto contours = Drawing(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(LibraryOffset(contours, Distance));
}
BENCHMARK(OneOffsetOfLibrary)->Arg(1'000)->Arg(30'000)->Arg(300'000)->Unit(benchmark::kMillisecond)->UseRealTime();

void ClearingOfLibrary(benchmark::State& state)            // the largest drawing would take many minutes
{
    const auto contours = Drawing(state.range(0));
    for (auto _ : state)
        for (int i = 1; i <= Passes; i++) benchmark::DoNotOptimize(LibraryOffset(contours, i * Pitch));
}
BENCHMARK(ClearingOfLibrary)->Arg(1'000)->Arg(30'000)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);
#endif

}  // namespace
