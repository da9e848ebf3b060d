#include "store/clipping.h"

#include "services/whole_files.h"
#include "store/vectors.h"

TEST_CASE("what lies in the rectangle becomes contours of its own")
{
    const TVectorArray emptyPath{{KindBoxMin}, {KindBoxMax}, {KindPathHead}, Start(50, 50), P(60, 60), {KindPathEnd}};
    const struct { TVectorArray records; const char* text; } cases[] = {
        {{Start(1, 1, -3), P(9, 1), P(9, 9)}, "11(1 1) 10(9 1) 10(9 9)"},
        {{Start(5, 5), P(15, 5), P(15, 8), P(5, 8)}, "11(5 5) 10(10 5) 11(10 8) 10(5 8)"},
        {{Start(-10, 5), Line(10, 5, -2)}, "11(0 5) 12(0 5 -1) 12(10 5 -2)"},
        {{Start(-5, 5), P(5, 15)}, "11(0 10) 10(0 10)"},                               // touches the corner
        {{Start(-15, -13), P(720, 624)}, "11(0 0) 10(10 8.667)"},                      // through it, where rounding decides
        {{Start(1, 1), P(2, 2), {KindPenUp, 7, 7}, P(8, 8), P(3, 3, PenUpDepth), P(4, 4)}, "11(1 1) 10(2 2) 11(7 7) 10(8 8) 11(3 3) 10(4 4)"},
        {emptyPath, ""},
        // a plain point lies at the depth of its tool
        {{{KindToolDepths, 5, 2}, Start(5, 5), P(5, 15), Line(5, 25, 1), Line(5, 5, 1)}, "156(5 2) 11(5 5) 10(5 10) 11(5 10) 12(5 10 1) 12(5 5 1)"},
        {{{KindToolDepths, 5, 2}, Start(5, 0), P(5, 5), Line(5, 15, 1), P(5, 5)}, "156(5 2) 11(5 0) 10(5 5) 12(5 10 1.5) 11(5 10) 12(5 10 1.5) 10(5 5)"},
    };
    for (const auto& c : cases) CHECK(Text(ClipVectors(c.records, {{KindBoxMin, 0, 0}, {KindBoxMax, 10, 10}})) == c.text);

    auto records = emptyPath;
    records[4] = P(2, 7);
    records.insert(records.begin(), {Start(1, 1), P(15, 7)});
    CHECK(Text(ClipVectors(records, {{KindBoxMin, 0, 0}, {KindBoxMax, 99, 99}}, 10, 5)) ==
          "11(-9 -4) 10(5 2) 1(0 0) 5(0 0) 6(0 0) 11(40 45) 10(-8 2) 9(0 0)");
}
