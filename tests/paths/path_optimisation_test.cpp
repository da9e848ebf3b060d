#include "paths/path_optimisation.h"
#include "paths/shapes.h"
#include "services/vector_arrays.h"
#include "store/vectors.h"

TEST_CASE("points on a grid: repeated ones go, elements and depths stay")
{
    const struct { TVectorArray records; int flags; const char* snapped; } cases[] = {
        {{Start(0.0004f, 100.0004f), P(0.00049f, 100), P(1.0006f, 100), P(1.0009f, 100)}, 0, "11(0 100) 10(1.001 100)"},
        {{Start(5, 5), P(5, 5), P(5, 5), Start(7, 7), P(8, 7)}, 0, "11(5 5) 10(5 5) 11(7 7) 10(8 7)"},         // a hole to drill
        {{Start(5, 5), P(5, 5), {KindPenUp, 7, 7, -3}, P(7, 7), P(8, 7)}, 0, "11(5 5) 10(5 5) 27(7 7 -3) 10(7 7) 10(8 7)"},
        {{Start(1, 5), P(5, 5), Start(5, 5), Line(7, 7, 1)}, 0, "11(1 5) 10(5 5) 11(5 5) 12(7 7 1)"},
        {{Start(1, 5), P(5, 5), Start(5, 5), P(7, 7)}, 0, "11(1 5) 10(5 5) 10(7 7)"},                            // goes on
        {{Start(1, 5), P(5, 5), Start(5, 5), P(7, 7)}, SnapKeepsShapes, "11(1 5) 10(5 5) 10(7 7)"},
        {{Start(1, 1), P(5, 1), P(5, 5), P(1, 1), Start(1, 1), P(2, 1)}, 0, "11(1 1) 10(5 1) 10(5 5) 10(1 1) 10(2 1)"},
        {{Start(1, 1), P(5, 1), P(5, 5), P(1, 1), Start(1, 1), P(2, 1)}, SnapKeepsShapes, "11(1 1) 10(5 1) 10(5 5) 10(1 1) 11(1 1) 10(2 1)"},
        {{Start(5, 5), Line(5, 5, -1), Line(5, 5, -2), Line(5, 5, -2)}, 0, "11(5 5) 12(5 5 -1) 12(5 5 -2)"},
        {{{KindLayer, 3.0004f, 0, 0}, Start(1, 1), P(2, 2)}, 0, "128(3 0) 11(1 1) 10(2 2)"},
        {{{KindLayer, 3, 0, 0}, Start(1, 1), P(2, 2)}, SnapDropsLayerMarkers, "11(1 1) 10(2 2)"},
    };
    for (const auto& c : cases) {
        CHECK(Text(SnapPathsToGrid(c.records, c.flags, 0.001f)) == c.snapped);
    }
    CHECK(+SnapPathsToGrid({Start(0, 99.9996f)}, 0, 0.001f)[0].y == 100.0f);            // not the float beside it
}

TEST_CASE("thinned contours stay within the tolerance, however dense their points are")
{
    constexpr float tolerance = 0.0005f;
    for (const int points : {60, 2000, 200000}) {
        CAPTURE(points);
        const auto circle = AroundCentre(points, [](double) { return 100; });
        const auto thin = OptimisedPaths(circle, {.minRecords = 4, .tolerance = tolerance, .boxSize = tolerance});
        CHECK(thin.size() <= 1200);
        CHECK(thin.size() >= 60);
        double farthest = 0;
        for (size_t i = 1; i < thin.size(); i++) {
            const double middle = std::hypot(thin[i].x + thin[i - 1].x, thin[i].y + thin[i - 1].y) / 2;
            farthest = std::max(farthest, (points > 60 ? 100 : 100 * std::cos(M_PI / points)) - middle);
        }
        CHECK(farthest < tolerance + 0.0001);
    }
}

TEST_CASE("what thinning leaves and what it takes away")
{
    const struct { TVectorArray records; TPathThinning how; const char* thin; } cases[] = {
        {{Start(0, 0), P(3, 0), P(7, 0.0001f), P(9, 0), P(9, 5)}, {.tolerance = 0.001f}, "11(0 0) 10(9 0) 10(9 5)"},
        {{Start(0, 0), P(9, 0), P(0, 0)}, {.tolerance = 0.001f}, "11(0 0) 10(9 0) 10(0 0)"},                                 // there and back
        {{Start(0, 0), Line(0, 0, 1), Line(4, 0, 1), Line(6, 0, 3), Line(8, 0, 5)}, {.tolerance = 0.001f, .boxSize = 0.01f},
         "11(0 0) 12(0 0 1) 12(4 0 1) 12(8 0 5)"},
        {{Start(0, 0), P(9, 0), P(9, 9)}, {.closeElements = true}, "11(0 0) 10(9 0) 10(9 9) 10(0 0)"},
        {{Start(0, 0), P(9, 0), P(9, 9), P(0.004f, 0.004f)}, {}, "11(0 0) 10(9 0) 10(9 9) 10(0 0)"},
        {{Start(0, 0), P(9, 0), Start(5, 5), P(5, 5)}, {.closeElements = true}, "11(0 0) 10(9 0) 11(5 5) 10(5 5)"},
        {{Start(0, 0), P(9, 0), Start(0, 0), Start(1, 1), P(2, 2), P(3, 1), P(1, 1)}, {.minRecords = 4}, "11(1 1) 10(2 2) 10(3 1) 10(1 1)"},
        {{Start(0, 0), P(0, 0.01f), P(0.01f, 0.01f), P(0, 0), Start(5, 5), P(5.01f, 5), P(5.01f, 5.01f), P(5, 5)}, {.minRecords = 4, .minSize = 0.05f},
         "11(5 5) 10(5.01 5) 10(5.01 5.01) 10(5 5)"},
        {{Start(0, 0), P(20, 0), P(40, 0), P(60, 0)}, {.minRecords = 4, .minSize = 0.05f}, "11(0 0) 10(60 0)"},              // long and thin isn't small
        {{Start(0, 0), P(0, 0.01f), P(5, 0.01f), P(5, 0), P(0, 0)}, {.minRecords = 4, .minSize = 0.05f}, ""},                // but a sliver is
        {{{KindToolShape, 1, 2, 3}, {KindPenUp, 1, 1, 5}, P(2, 2, 7), {KindPathEnd, 0, 0, 0}}, {}, "11(1 1) 10(2 2)"},
    };
    for (const auto& c : cases) CHECK(Text(OptimisedPaths(c.records, c.how)) == c.thin);
}

TEST_CASE("short lines become part of their neighbours")
{
    const struct { TVectorArray records; const char* smooth; } cases[] = {
        {{Start(0, 0), P(5, 0), P(5, 0.05f), P(9, 0.05f)}, "11(0 0) 10(4.9 0) 10(5 0.05) 10(9 0.05)"},
        {{Start(0, 0), P(0.2f, 0), P(0.25f, 0), P(9, 0)}, "11(0 0) 10(0.25 0) 10(9 0)"},
        {{Start(0, 0), P(5, 0), {KindToolDepths, 2, 3, 4}, P(5.05f, 0), P(9, 0)}, "11(0 0) 10(5 0) 156(2 3 4) 10(5.05 0) 10(9 0)"},     // a new feed on the way
        {{Start(0, 0), Line(0, 0, 1), Line(0, 0, 3), P(9, 0)}, "11(0 0) 12(0 0 1) 12(0 0 3) 10(9 0)"},
    };
    for (const auto& c : cases) {
        REQUIRE(WriteVectorFile("A.TMP", c.records));
        CHECK(SmoothShortSegments("A.TMP", 0.1f));
        CHECK(Text(ReadVectorFile("A.TMP")) == c.smooth);
    }
}
