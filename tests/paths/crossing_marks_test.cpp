#include "paths/crossing_marks.h"

#include <random>

#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/line_grid.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "store/view_marks.h"

TEST_CASE("crossings and touching points are found")
{
    const TVectorArray square = Rectangle(0, 0, 10, 10);
    const auto with = [&](const TVectorArray& more) {
        auto records = square;
        records.insert(records.end(), more.begin(), more.end());
        return records;
    };
    const struct { const char* name; TVectorArray records; int crossings, nearPoints; } cases[] = {
        {"a square", square, 0, 0},
        {"a figure of eight", {Start(0, 0), P(10, 10), P(10, 0), P(0, 10), P(0, 0)}, 1, 0},
        {"a line through it", with({Start(-5, 5), Line(15, 6)}), 2, 0},
        {"a shape that touches with a corner", with({Start(20, 10), P(10, 10), P(20, 20), P(20, 10)}), 0, 1},
        {"one that touches an edge", with({Start(10, 5), P(20, 0), P(20, 10), P(10, 5)}), 0, 0},
        {"a circle whose arcs overlap by a hair",
         {Start(54, 49.99997f), P(53.997f, 50.1538f), P(40, 50), P(53.9959f, 49.8197f), P(54, 50.00004f), P(54, 49.99997f)}, 0, 0},
        {"so where it begins", {Start(54, 49.99997f), P(54, 49.9999f), P(53.997f, 50.1538f), P(40, 50), P(53.9959f, 49.8197f), P(54, 49.99997f)}, 0, 0},
        {"one that ends beside its start",
         {Start(64.1489944f, 57.1209946f), P(64.2499847f, 57.9399796f), P(63.007019f, 57.049984f), P(64.1489944f, 57.1210136f),
          P(64.1490173f, 57.121006f)}, 0, 0},
        {"beyond its start", {Start(0, 0), P(10, 0), P(10, 10), P(0.0004f, -0.0008f)}, 0, 0},
        {"one that crosses itself there", {Start(0, 0), P(10, 0), P(10, 10), P(0.5f, -0.002f), P(0, 0)}, 1, 0},
        {"the way of a lifted tool", with({{KindPenUp, 5, 20, 5}, {KindPenUp, 5, -20, 5}, P(6, -20)}), 0, 0},
        {"shapes of a group", with({P(5, 20, PenUpDepth), P(5, 30), P(5, -20, PenUpDepth), P(5, -30)}), 0, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        const auto found = FindCrossings(c.records, false);
        CHECK(found.crossings == c.crossings);
        CHECK(found.nearPoints == c.nearPoints);
    }
}

TEST_CASE("no crossing is missed or counted twice, whatever the lines' lengths")
{
    std::mt19937 random(1);
    for (const float step : {1.0f, 10.0f, 200.0f}) {
        CAPTURE(step);
        std::uniform_real_distribution<float> way(-step, step);
        TVectorArray walk{Start(0, 0)};
        for (int i = 0; i < 600; i++) walk.push_back(P(walk.back().x + way(random), walk.back().y + way(random) / 3));
        int expected = 0;
        for (size_t i = 1; i < walk.size(); i++)
            for (size_t j = i + 2; j < walk.size(); j++) {
                const auto c = CrossingOf({walk[i - 1].x, walk[i - 1].y, walk[i].x, walk[i].y}, {walk[j - 1].x, walk[j - 1].y, walk[j].x, walk[j].y});
                expected += c && c->onFirst > 0 && c->onFirst < 1 && c->onSecond > 0 && c->onSecond < 1;
            }
        CHECK(expected > 100);
        CHECK(FindCrossings(walk, false, 1000000).crossings == expected);
    }
}

TEST_CASE("the view keeps the first marks, the user is told of all")
{
    TEmptyDrawing drawing;
    TVectorArray comb{Start(0, 50), P(2000, 50)};
    for (int i = 0; i < 600; i++) comb.push_back(Start(float(i) + 0.5f, 0)), comb.push_back(P(float(i) + 0.5f, 100));
    Script::PressButton("OK");
    CHECK(MarkContourCrossings(comb, false));
    CHECK(Script::Done());
    CHECK(GetParam(CrossingMarksBlock).count == 500);

    CHECK_FALSE(MarkContourCrossings({Start(0, 0), P(1, 0)}, false));
    CHECK(GetParam(CrossingMarksBlock).count == 0);
}

TEST_CASE("small loops go, everything else stays")
{
    const struct { const char* name; TVectorArray before; const char* after; float cellHeight = 1; } cases[] = {
        {"a loop at a corner", {Start(0, 0), P(11, 0), P(11, -1), P(10, -1), P(10, 10), P(0, 10), P(0, 0)}, "11(0 0) 10(10 0) 10(10 10) 10(0 10) 10(0 0)"},
        {"a loop in a loop", {Start(0, 0), P(11, 0), P(11, -2), P(10, -2), P(10, -3), P(10.5f, -3), P(10.5f, 10), P(0, 10), P(0, 0)},
         "11(0 0) 10(10.5 0) 10(10.5 10) 10(0 10) 10(0 0)"},
        {"a contour that begins in its loop", {Start(11, -1), P(10, -1), P(10, 10), P(0, 10), P(0, 0), P(11, 0), P(11, -1)},
         "11(10 0) 10(10 10) 10(0 10) 10(0 0) 10(10 0)"},
        {"a loop that is larger than the rest", {Start(-1, 1), P(-2, 0.5f), P(-2, -0.5f), P(-1.5f, -1), P(-1, -1), P(2, 2), P(2, -2), P(-1, 1)},
         "11(0 0) 10(2 2) 10(2 -2) 10(0 0)"},
        {"one of many points", {Start(0, 0), P(11, 0), P(12, -1), P(13, -1), P(13, -2), P(12, -3), P(10, -3), P(10, 10), P(0, 10), P(0, 0)},
         "11(0 0) 10(10 0) 10(10 10) 10(0 10) 10(0 0)"},
        {"one that is wider than four cells", {Start(0, 0), P(15, 0), P(15, -1), P(10, -1), P(10, 10), P(0, 10), P(0, 0)},
         "11(0 0) 10(15 0) 10(15 -1) 10(10 -1) 10(10 10) 10(0 10) 10(0 0)"},
        {"one of four high cells", {Start(0, 0), P(11, 0), P(11, -8), P(10, -8), P(10, 10), P(0, 10), P(0, 0)},
         "11(0 0) 10(10 0) 10(10 10) 10(0 10) 10(0 0)", 2},
        {"where the contour begins", {Start(10, 0), P(10, 8), P(8, 10), P(2, 10), P(0, 8), P(0, 0.5f), P(10.5f, 0.5f), P(10, 0)},
         "11(10 0.5) 10(10 8) 10(8 10) 10(2 10) 10(0 8) 10(0 0.5) 10(10 0.5)"},
        {"an open line", {Start(0, 0), P(10, 0), P(10, 1), P(9, 1), P(9, -1)}, "11(0 0) 10(10 0) 10(10 1) 10(9 1) 10(9 -1)"},
        {"data of a tool path", {{KindLayer, 3, 0, 0}, Start(0, 0), P(10, 0), P(10, 10), P(0, 0)}, "11(0 0) 10(10 0) 10(10 10) 10(0 0)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        auto records = c.before;
        ReduceContourPoints(records, 1, c.cellHeight);
        CHECK(Text(records) == c.after);
    }
}
