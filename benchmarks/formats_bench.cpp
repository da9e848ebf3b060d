// The long waits of the formats: a large DXF file, plot file and PDF page coming in, and depths for a finely hatched sign.
#include <benchmark/benchmark.h>

#include <charconv>

#include "formats/dxf/dxf_entities.h"
#include "formats/dxf/dxf_export.h"
#include "formats/format_text.h"
#include "formats/hpgl/hpgl_export.h"
#include "formats/hpgl/hpgl_import.h"
#include "formats/pdf/pdf_content.h"
#include "formats/pen.h"
#include "formats/profile_depths.h"
#include "platform/script.h"

namespace {

TVectorArray Rings(int across, float radius, int lines)
{
    TVectorArray rings;
    for (int ring = 0; ring < across * across; ring++) {
        const auto centre = TPlanePoint{ring % across + 0.5, ring / across + 0.5} * (2.2 * radius);
        for (int i = 0; i <= lines; i++) rings.push_back(RecordAt(centre + Polar(radius, 2 * Pi * i / lines), i == 0 ? KindContour : KindPoint));
    }
    return rings;
}

const std::string& DxfOf100Megabytes()
{
    static const auto text = WriteDxf(Rings(110, 5, 100), {});
    return text;
}

void DxfOfAMillionLines(benchmark::State& state)           // should take three times its yardstick at most
{
    const auto& text = DxfOf100Megabytes();
    for (auto _ : state)
        if (ReadDxf(text).imported.records.size() < 2'420'000) state.SkipWithError("lines are missing");
    state.SetBytesProcessed(state.iterations() * std::ssize(text));
}

void DxfYardstick(benchmark::State& state)                 // a plain loop that makes a number of each line
{
    const std::string_view text = DxfOf100Megabytes();
    for (auto _ : state) {
        double sum = 0;
        for (size_t at = 0, end; (end = text.find('\n', at)) != std::string_view::npos; at = end + 1) {
            while (text[at] == ' ') at++;
            double number = 0;
            std::from_chars(text.data() + at, text.data() + end, number);
            sum += number;
        }
        benchmark::DoNotOptimize(sum);
    }
    state.SetBytesProcessed(state.iterations() * std::ssize(text));
}

void HpglOfAMillionPoints(benchmark::State& state)
{
    const auto plot = WriteHpgl(Rings(100, 5, 99), {});
    for (auto _ : state) benchmark::DoNotOptimize(ReadHpgl(plot, 0.025));
}

void PdfOfAMillionPoints(benchmark::State& state)
{
    std::string content;
    for (const auto& r : Rings(100, 5, 99)) content += ShortNumbers({r.x, r.y}, " ") + (r.kind == KindContour ? " m\n" : " l\n");
    content += 'S';
    const TPdfFile file("%PDF-1.4\n1 0 obj\n<</Type/Catalog/Pages 2 0 R>>\nendobj\n2 0 obj\n<</Type/Pages/Count 1/Kids[3 0 R]>>\nendobj\n"
                       "3 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 1100 1100]/Contents 4 0 R>>\nendobj\n"
                       "4 0 obj\n<</Length " + std::to_string(content.size()) + ">>\nstream\n" + content + "\nendstream\nendobj\ntrailer\n<</Root 1 0 R>>\n");
    for (auto _ : state)
        if (ReadPdfPage(file, 1, 10).imported.records.size() != 1'000'000) state.SkipWithError("points are missing");
}

void ProfileDepthsOfAMillionPlaces(benchmark::State& state)        // 100 x 100 mm in steps of 0.1, each within reach of the outline
{
    constexpr float step = 0.1f;
    Script::Start();
    std::vector<TWalkedPoint> outline;
    WalkPathPoints(outline, Rings(3, 15, 200), step);
    TVectorArray hatch;
    for (int row = 0; row < 1000; row++) hatch.insert(hatch.end(), {{KindContour, 0, float(row) * step}, {KindPoint, 100, float(row) * step}});
    const auto profile = ResampleProfile(TVectorArray{{KindContour, 0, 0}, {KindPoint, 20, 5}});
    for (auto _ : state) benchmark::DoNotOptimize(PathsWithProfileDepths(hatch, outline, TOutlineWeights(state.range(0)), profile, step));
}

}  // namespace

BENCHMARK(DxfOfAMillionLines)->Unit(benchmark::kMillisecond);
BENCHMARK(DxfYardstick)->Unit(benchmark::kMillisecond);
BENCHMARK(HpglOfAMillionPoints)->Unit(benchmark::kMillisecond);
BENCHMARK(PdfOfAMillionPoints)->Unit(benchmark::kMillisecond);
BENCHMARK(ProfileDepthsOfAMillionPlaces)->Arg(WithoutWeights)->Arg(WithWeights)->Unit(benchmark::kMillisecond);
