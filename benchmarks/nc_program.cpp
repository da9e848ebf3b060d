// A long NC program against the plain cost of its numbers: the same coordinates through std::to_chars into a
// buffer, and that written out. The program may take twice as long.
#include <benchmark/benchmark.h>

#include <charconv>
#include <cmath>
#include <fstream>

#include "platform/script.h"
#include "post/dialects.h"
#include "post/writer.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "shell/parameter_defaults.h"
#include "ui/screen_regions.h"
#include "ui/world_view.h"

namespace {

constexpr int Moves = 1'000'000;

TVectorArray LongPath()
{
    TVectorArray path{{156, 1, 1, 5}, {157, 12000, 0, 1}, {KindContour, 0, 0, 0}};
    for (int i = 0; i < Moves; i++) {          // a narrow spiral, as clearing a pocket takes it
        const float angle = float(i) * 0.01f, radius = float(i) * 0.00015f;
        path.push_back({KindPoint, 150 + radius * std::cos(angle), 150 + radius * std::sin(angle), 0});
    }
    return path;
}

void PlainNumbers(benchmark::State& state)
{
    const auto path = LongPath();
    for (auto _ : state) {
        std::string text(size_t(Moves) * 24, ' ');
        char* at = text.data();
        for (const auto& record : path) {
            if (record.kind != KindPoint) continue;
            *at++ = 'X';
            at = std::to_chars(at, at + 12, +record.x, std::chars_format::fixed, 3).ptr;
            *at++ = 'Y';
            at = std::to_chars(at, at + 12, +record.y, std::chars_format::fixed, 3).ptr;
            *at++ = '\n';
        }
        std::ofstream("numbers.txt", std::ios::binary).write(text.data(), at - text.data());
    }
}

void NcProgram(benchmark::State& state)
{
    Script::Start();
    SetAllParamDefaults();
    ResetDinIsoSettings();
    auto general = GetParam(GeneralBlock);
    general.ArcTolerance = 0;
    PutParam(GeneralBlock, general);
    WriteVectorFile("Long.TMP", LongPath());
    WorkAreaRegion = {true, 0, 0, 1199, 899};
    ZoomToExtents({{KindBoxMin, 0, 0}, {KindBoxMax, 300, 300}});         // the moves are drawn on the way
    for (auto _ : state) WriteDinIsoProgram("Long.TMP", "LONG.TXT", "LONG", NcStoredFile, 0);
}

}  // namespace

BENCHMARK(PlainNumbers)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(NcProgram)->Unit(benchmark::kMillisecond)->UseRealTime();
