// Text lines laid out and turned into vectors, as every redraw and every output does it.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "fonts/hze_font.h"
#include "platform/script.h"
#include "platform/window.h"
#include "screen/screen_layout.h"
#include "text/block_view.h"
#include "text/text_layout.h"
#include "ui/main_window.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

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

// A letter typed into a sign: the line is stored, laid out and seen, among as many other texts as the argument says.
void TypedLetter(benchmark::State& state)
{
    std::filesystem::copy_file(std::filesystem::path(PROGRAM_FOLDER) / "Lato.HZE", "Lato.HZE", std::filesystem::copy_options::overwrite_existing);
    Script::Start(1920, 1080);
    static char name[] = "voxa";
    static char* arguments[] = {name, nullptr};
    int count = 1;
    CreateMainWindow(count, arguments);
    LoadColorScheme();
    ComputeScreenLayout();
    ZoomToExtents(PlateExtents);

    TTextStore store;
    store.lines.resize(size_t(state.range(0)) + 1);
    for (auto& slot : store.lines) slot.line.font = "Lato.HZE", slot.line.text = "Dr. Anna Schneider", slot.line.x = 50, slot.line.y = 50;
    store.lines[0].line.y = 80;
    WriteTextStore(store);
    LoadTextStoreHeader();
    CurrentTextLineNumber = 1;
    CurrentTextLine = ReadTextLine(1);
    TBlockView view;
    view.Show();
    char letter = 'a';
    for (auto _ : state) {
        letter = letter == 'z' ? 'a' : char(letter + 1);
        CurrentTextLine.text = std::string("Dr. Anna Schneide") + letter;
        CurrentTextFrame = LayoutTextLine(CurrentTextStoreHeader, CurrentTextLine);
        WriteTextLine(1, CurrentTextLine, CurrentTextFrame);
        view.Show();
        view.PlaceCaret(18);
        Present();
    }
}

}  // namespace

BENCHMARK(TypedLetter)->Arg(1)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

BENCHMARK_CAPTURE(LinesToVectors, single_strokes, "G1500010.HZE")->Arg(25)->Arg(50)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LinesToVectors, outlines, "Lato.HZE")->Arg(25)->Arg(50)->Arg(100)->Unit(benchmark::kMillisecond);
