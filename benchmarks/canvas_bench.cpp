// Lines and texts on a canvas of 1920 x 1080 against the same ones by the toolkit's painter.
#include <benchmark/benchmark.h>

#include <QFont>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <random>

#include "platform/canvas.h"
#include "platform/font.h"

namespace {

struct TLine { int x1, y1, x2, y2; };

std::vector<TLine> Lines()                     // 100,000 of 100 pixels in all directions
{
    std::mt19937 random(1);
    std::vector<TLine> lines;
    for (int i = 0; i < 100'000; i++) {
        const double angle = double(random() % 6283) / 1000;
        const int x = int(random() % 1920), y = int(random() % 1080);
        lines.push_back({x, y, x + int(100 * std::cos(angle)), y + int(100 * std::sin(angle))});
    }
    return lines;
}

void CanvasLines(benchmark::State& state, TRop rop, uint16_t pattern)
{
    const auto lines = Lines();
    TCanvas canvas(1920, 1080);
    canvas.SetPen(0x204060, rop, pattern);
    for (auto _ : state)
        for (const TLine& line : lines) canvas.Line(line.x1, line.y1, line.x2, line.y2);
}

void PainterLines(benchmark::State& state, QPainter::CompositionMode mode, Qt::PenStyle style)
{
    const auto lines = Lines();
    QImage image(1920, 1080, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setPen(QPen(QColor(0x20, 0x40, 0x60), 0, style));
    painter.setCompositionMode(mode);
    for (auto _ : state)
        for (const TLine& line : lines) painter.drawLine(line.x1, line.y1, line.x2, line.y2);
}

constexpr const char* Words = "Werkzeug-Radius 3.175";
constexpr int Texts = 10'000;

void CanvasTexts(benchmark::State& state)
{
    TCanvas canvas(1920, 1080);
    const TFont& font = FontOf(TFontFace::Sans, 14, 6);
    for (auto _ : state)
        for (int i = 0; i < Texts; i++) canvas.Text(font, i % 1700, i % 1000, Words, 0);
}

void PainterTexts(benchmark::State& state)
{
    static int count = 1;
    static char name[] = "bench", *arguments[] = {name, nullptr};
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static QGuiApplication application(count, arguments);      // fonts need one
    QImage image(1920, 1080, QImage::Format_RGB32);
    QPainter painter(&image);
    QFont font("Tahoma");
    font.setPixelSize(12);
    painter.setFont(font);
    for (auto _ : state)
        for (int i = 0; i < Texts; i++) painter.drawText(i % 1700, i % 1000, Words);
}

}  // namespace

BENCHMARK_CAPTURE(CanvasLines, copy, TRop::Copy, 0xFFFF)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PainterLines, copy, QPainter::CompositionMode_SourceOver, Qt::SolidLine)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CanvasLines, exclusive or, TRop::Xor, 0xFFFF)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PainterLines, exclusive or, QPainter::RasterOp_SourceXorDestination, Qt::SolidLine)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CanvasLines, dotted, TRop::Copy, 0xCCCC)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PainterLines, dotted, QPainter::CompositionMode_SourceOver, Qt::DotLine)->Unit(benchmark::kMillisecond);
BENCHMARK(CanvasTexts)->Unit(benchmark::kMillisecond);
BENCHMARK(PainterTexts)->Unit(benchmark::kMillisecond);
