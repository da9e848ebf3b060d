#include "store/path_moves.h"

#include <doctest/doctest.h>

#include "store/vectors.h"

TEST_CASE("the tool goes straight down to flat points, and from the surface along a slope")
{
    const TVectorRecord head{KindToolDepths, 1.2f, 2, 5}, arc{KindArc, 5, 0, 1}, other{KindToolNumber, 0, 0, 7};
    const struct { const char* what; TVectorArray path; const char* moves; } cases[] = {
        {"flat", {Start(0, 0), P(9, 0), P(9, 9)}, "11(0 0) 12(0 0 2) 12(9 0 2) 12(9 9 2)"},
        {"a drill mark", {Start(3, 3), P(3, 3), Start(4, 4), Line(4, 4, 1)}, "11(3 3) 12(3 3 2) 12(3 3 2) 11(4 4) 12(4 4 1)"},
        {"behind a tab", {Start(0, 0), P(1, 0), Line(1, 0, 1), Line(2, 0, 1), P(9, 0)},
         "11(0 0) 12(0 0 2) 12(1 0 2) 12(1 0 1) 12(2 0 1) 12(2 0 2) 12(9 0 2)"},
        {"a ramp", {Start(0, 0), Line(9, 0, 1.5f), Line(0, 0, 3), Start(5, 5), Line(9, 5, -1)}, "11(0 0) 12(0 0) 12(9 0 1.5) 12(0 0 3) 11(5 5) 12(9 5 -1)"},
        {"arcs", {Start(5, 0), arc, P(0, 5), Start(5, 0), arc, Line(0, 5, 1)}, "11(5 0) 12(5 0 2) 13(5 0 1) 12(0 5 2) 11(5 0) 12(5 0 1) 13(5 0 1) 12(0 5 1)"},
        {"another tool without a start", {Start(0, 0), P(1, 0), other, P(5, 5)}, "11(0 0) 12(0 0 2) 12(1 0 2) 157(0 0 7) 11(5 5) 12(5 5 2) 12(5 5 2)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        auto records = c.path;
        records.insert(records.begin(), head);
        CHECK(Text(MovesAtTrueDepths(records)) == "156(1.2 2 5) " + std::string(c.moves));
    }
    const TVectorRecord rapid{KindPenUp, 0, 0, -3}, high{KindPenUp, 0, 0, -50};
    CHECK(Text(WithHeightsOfRapids({head, rapid, Line(9, 0, 1), high, Line(9, 0, 1), rapid, Line(0, 0, 1), rapid, P(9, 0)})) ==
          "156(1.2 2 5) 27(0 0 -3) 12(0 0 -3) 12(9 0 1) 27(0 0 -50) 12(0 0 -5) 12(9 0 1) 27(0 0 -3) 12(0 0 1) 27(0 0 -3) 10(9 0)");
    const TVectorArray plain{Start(0, 0), P(9, 0), Line(9, 9, 1), P(0, 0)};
    CHECK(Text(MovesAtTrueDepths(plain)) == Text(plain));
    CHECK(Text(MovesAtTrueDepths(plain, 0)) == "11(0 0) 12(0 0) 12(9 0) 12(9 9 1) 12(9 9) 12(0 0)");
}
