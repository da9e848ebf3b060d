// Welding the contours of name tags in rows of 16. In a drawing with a crossing one letter of each hundred tags runs into another shape.
#include <benchmark/benchmark.h>

#include <cmath>

#include "paths/welding.h"

namespace {

constexpr int Letters = 12, PointsOfLetter = 60;

void AddRing(TVectorArray& drawing, double x, double y, double radius)
{
    for (int i = 0; i <= PointsOfLetter; i++) {
        const double angle = i % PointsOfLetter * 2 * M_PI / PointsOfLetter;
        const double up = radius * (1 + 0.2 * std::sin(3 * angle)) * std::sin(angle);
        drawing.push_back({i == 0 ? KindContour : KindPoint, float(x + radius * std::cos(angle)), float(y + up), 0});
    }
}

void AddBox(TVectorArray& drawing, float x, float y, float width, float height)
{
    const float right = x + width, top = y + height;
    drawing.insert(drawing.end(), {{KindContour, x, y}, {KindPoint, right, y}, {KindPoint, right, top}, {KindPoint, x, top}, {KindPoint, x, y}});
}

void Welding(benchmark::State& state)
{
    TVectorArray drawing;
    for (int tag = 0; tag < state.range(0); tag++) {
        const float x = float(tag % 16) * 70, y = float(tag / 16) * 20;
        AddBox(drawing, x, y, 65, 15);
        for (int letter = 0; letter < Letters; letter++) {
            AddRing(drawing, x + 5 + 5.0f * float(letter), y + 7, 2);
            AddRing(drawing, x + 5 + 5.0f * float(letter), y + 7, 1);
        }
        if (state.range(1) && tag % 100 == 0) AddBox(drawing, x + 4, y + 6, 2, 4);
    }
    for (auto _ : state) benchmark::DoNotOptimize(WeldedContours(drawing));
}
BENCHMARK(Welding)->ArgNames({"tags", "crossing"})->ArgsProduct({{64, 1000}, {0, 1}})->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
