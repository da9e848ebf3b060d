// Text lines laid out and turned into vectors, as every redraw and every output does it.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "fonts/hze_font.h"
#include "text/text_layout.h"

namespace {

// 1,000 lines of as many characters as the argument says, in a font of single strokes or of outlines.
void LinesToVectors(benchmark::State& state, const char* font)
{
    std::filesystem::copy_file(std::filesystem::path(PROGRAM_FOLDER) / font, font, std::filesystem::copy_options::overwrite_existing);
    constexpr std::string_view letters = "Dr. Anna Schneider, 2. Stock links ";
    TTextLineRecord line;
    line.font = font;
    line.height = 8;
    std::string text;
    while (text.size() < size_t(state.range(0))) text += letters;
    line.text = text.substr(0, size_t(state.range(0)));
    size_t records = 0;
    TVectorArray vectors;
    for (auto _ : state) {
        records = 0;
        for (int i = 0; i < 1000; i++) {
            vectors.clear();
            const auto frame = LayoutTextLine({}, line);
            WriteTextLineVectors({}, line, frame, vectors);
            records += vectors.size();
        }
    }
    state.counters["records"] = double(records);
    state.SetItemsProcessed(state.iterations() * 1000 * state.range(0));
}

}  // namespace

BENCHMARK_CAPTURE(LinesToVectors, single_strokes, "G1500010.HZE")->Arg(25)->Arg(50)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LinesToVectors, outlines, "Lato.HZE")->Arg(25)->Arg(50)->Arg(100)->Unit(benchmark::kMillisecond);
