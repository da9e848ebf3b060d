// From a drawing of letters with islands to the finished path, with every kind of clearing around them.
#include <benchmark/benchmark.h>

#include <cmath>

#include "paths/contour_paths.h"
#include "paths/orientation.h"
#include "ui/work_area.h"

static void ContourMilling(benchmark::State& state)
{
    constexpr int pointsOfLetter = 300;
    TVectorArray drawing;
    const int letters = int(state.range(0)) / (2 * pointsOfLetter);
    for (int i = 0; i < letters; i++)
        for (const double size : {10.0, 4.0})
            for (int k = 0; k <= pointsOfLetter; k++) {
                const double angle = k % pointsOfLetter * 2 * M_PI / pointsOfLetter, radius = size + std::sin(3 * angle + i) + 0.5 * std::sin(7 * angle);
                drawing.push_back({uint8_t(k == 0 ? KindContour : KindPoint), float(i % 10 * 30 + 20 + radius * std::cos(angle)),
                                   float(i / 10 * 30 + 20 + radius * std::sin(angle))});
            }
    PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 310, float((letters + 9) / 10 * 30 + 10)}};
    TContourMillingParams params;
    params.ClearingMethod = int16_t(state.range(1));
    for (auto _ : state) {
        const auto paths = GenerateContourPaths(OrientedContours(drawing), params, {.FEt = 1, .FrS = 0.5f, .SnR = 0.5f, .WSt = 1});
        if (paths.error) state.SkipWithError("no path");
        state.counters["records"] = double(paths.records.size());
    }
}
BENCHMARK(ContourMilling)->ArgNames({"points", "clearing"})
    ->ArgsProduct({{30'000, 300'000}, {ClearingNone, ClearingSortedLines, ClearingPlainLines, ClearingOffsets}})->Unit(benchmark::kMillisecond)->UseRealTime();
