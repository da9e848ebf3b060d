#include "paths/path_optimisation.h"
#include "shell/services/vector_arrays.h"
#include "store/vectors.h"

TEST_CASE("points on a grid: repeated ones go, elements and depths stay")
{
    const struct { TVectorArray records; int flags; const char* snapped; } cases[] = {
        {{Start(0.0004f, 100.0004f), P(0.00049f, 100), P(1.0006f, 100), P(1.0009f, 100)}, 0, "11(0 100) 10(1.001 100)"},
        {{Start(5, 5), P(5, 5), P(5, 5), Start(7, 7), P(8, 7)}, 0, "11(5 5) 10(5 5) 11(7 7) 10(8 7)"},         // a hole to drill
        {{Start(5, 5), Line(5, 5, -1), Line(5, 5, -2), Line(5, 5, -2)}, 0, "11(5 5) 12(5 5 -1) 12(5 5 -2)"},
        {{{KindLayer, 3.0004f, 0, 0}, Start(1, 1), P(2, 2)}, 0, "128(3 0) 11(1 1) 10(2 2)"},
        {{{KindLayer, 3, 0, 0}, Start(1, 1), P(2, 2)}, SnapDropsLayerMarkers, "11(1 1) 10(2 2)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("A.TMP", c.records);
        CHECK(SnapPathsToGrid("A.TMP", c.flags, 0.001f));
        CHECK(Text(ReadVectorFile("A.TMP")) == c.snapped);
    }
    WriteVectorFile("A.TMP", TVectorArray{Start(0, 99.9996f)});
    SnapPathsToGrid("A.TMP", 0, 0.001f);
    CHECK(+ReadVectorFile("A.TMP")[0].y == 100.0f);            // not the float beside it
}
