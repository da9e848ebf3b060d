#include "store/passes.h"

#include <algorithm>

#include "store/vectors.h"

TEST_CASE("passes over one contour are known as such, and nothing else is")
{
    const TVectorArray flat{Start(0, 0), Line(0, 0, 1), Line(9, 0, 1), Line(9, 9, 1), Line(0, 0, 1)};
    const struct { const char* what; TVectorArray records; bool inPasses; } cases[] = {
        {"drawn", {Start(0, 0), P(9, 0), P(9, 9), P(0, 0)}, false},
        {"engraved", flat, false},
        {"with a tab", {Start(0, 0), P(9, 0), P(9, 9), P(4, 4), Line(4, 4, 2), Line(0, 0, 2)}, false},
        {"there and back at one depth", {Start(0, 0), Line(0, 0, 1), Line(9, 0, 1), Line(0, 0, 1)}, false},
        {"crossing its way", {Start(0, 5), Line(0, 5, 1), Line(10, 5, 1), Line(10, 0, 2), Line(5, 0, 2), Line(5, 10, 2)}, false},
        {"in one go",
         {Start(0, 0), Line(0, 0, 1), Line(9, 0, 1), Line(9, 9, 1), Line(0, 0, 1), Line(0, 0, 2), Line(9, 0, 2), Line(9, 9, 2), Line(0, 0, 2)}, true},
        {"a ramp over the contour's end", {Start(3, 3), Line(0, 0, 2), P(9, 0), P(9, 9), P(0, 0)}, true},
        {"a pass each", {Start(0, 0), Line(9, 0, 1), Start(5, 5), Line(8, 8, 1), Start(0, 0), Line(3, 0, 1.5f), Line(0, 0, 2), Line(9, 0, 2)}, true},
        {"drawn twice", {Start(0, 0), P(9, 0), Start(0, 0), P(9, 0)}, false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CHECK((std::ranges::count(CutInPasses(c.records), true) > 0) == c.inPasses);
    }
}
