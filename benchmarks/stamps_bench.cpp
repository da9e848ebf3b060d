// A page of letters with counters as a stamp, from the contours to the path layers, and as outlines of their lines.
#include <benchmark/benchmark.h>

#include <cmath>

#include "machining/stamps/stamp_contours.h"
#include "machining/stamps/stamp_passes.h"
#include "machining/stroke_outlines.h"
#include "paths/stamp_layers.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/tool_table.h"
#include "ui/work_area.h"

static TVectorArray Letters(int count)
{
    constexpr int points = 150;
    TVectorArray drawing;
    for (int i = 0; i < count; i++)
        for (const double size : {4.0, 2.0})
            for (int k = 0; k <= points; k++) {
                const double angle = k % points * 2 * M_PI / points, radius = size + 0.4 * std::sin(3 * angle + i) + 0.2 * std::sin(7 * angle);
                const double x = i % 25 * 11 + 10 + radius * std::cos(angle), y = i / 25 * 11 + 10 + radius * std::sin(angle);
                drawing.push_back({k == 0 ? KindContour : KindPoint, float(x), float(y)});
            }
    return drawing;
}

static void Stamp(benchmark::State& state)
{
    const int count = int(state.range(0));
    OpenParameterStore();
    PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 285, float(count / 25 * 11 + 10)}};
    StoreToolRecord(0, {.FEt = 1, .FrS = 0.2f, .FWi = 20, .SnR = 2, .WSt = 1});
    WriteVectorFile(StampSourceFile, Letters(count));
    TStampParams params;
    params.Form = state.range(1) ? StampRaised : StampRecessed;
    for (auto _ : state)
        if (!StampPasses(params)) state.SkipWithError("no stamp");
}
BENCHMARK(Stamp)->ArgNames({"letters", "raised"})->ArgsProduct({{100, 1000}, {0, 1}})->Unit(benchmark::kMillisecond)->UseRealTime();

static void StrokesToOutlines(benchmark::State& state)
{
    const auto strokes = Letters(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(StrokeOutline(strokes, 1));
}
BENCHMARK(StrokesToOutlines)->ArgName("letters")->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();
