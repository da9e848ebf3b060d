#include "store/elements.h"

#include <doctest/doctest.h>

#include "store/contour_reversal.h"
#include "store/vectors.h"

TEST_CASE("an element ends where nothing of it follows")
{
    const TVectorRecord slow{KindToolDepths, 300, 3, 5}, feed{KindToolDepths, 600, 3, 5}, plunge{KindToolPlunge, 0, 0, 200};
    const struct { const char* what; TVectorArray records; size_t first, last; } cases[] = {
        {"two contours", {Start(0, 0), P(1, 0), Start(5, 5), P(6, 5)}, 2, 4},
        {"a group", {Start(0, 0), P(1, 0), P(5, 5, PenUpDepth), P(6, 5)}, 0, 4},
        {"a slower end, and the feed for what follows", {Start(0, 0), P(1, 0), slow, P(2, 0), feed, Start(5, 5)}, 0, 5},
        {"a feed for the next contour", {Start(0, 0), P(1, 0), slow, Start(5, 5)}, 0, 2},
        {"a drill that lifts", {Start(0, 0), Line(0, 0, 2), {KindPenUp, 0, 0, 1}, plunge, slow, Line(0, 0, 4), plunge, feed, {9}}, 0, 8},
        {"a rapid to another place", {Start(0, 0), Line(0, 0, 2), {KindPenUp, 3, 0, 1}, P(9, 0)}, 0, 2},
        {"the head of a path", {{KindToolNumber}, Start(0, 0), P(1, 0)}, 0, 1},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        const auto element = ElementAround(c.records, c.last - 1);
        CHECK(element.first == c.first);
        CHECK(element.last == c.last);
        CHECK(ElementEnd(c.records, c.first) == c.last);
    }
}

TEST_CASE("a contour that is turned round keeps its slower end")
{
    TVectorArray records{Start(0, 0), P(10, 0), P(10, 8), {KindToolDepths, 300, 3, 5}, P(10, 10), {KindToolDepths, 600, 3, 5}, Start(50, 0), P(60, 0)};
    ReverseEachContour(records);
    CHECK(Text(records) == "11(10 10) 10(10 8) 10(10 0) 156(300 3 5) 10(0 0) 156(600 3 5) 11(60 0) 10(50 0)");
}

TEST_CASE("the shapes of a group have its mark when they are taken apart")
{
    const TVectorArray shapes{Start(0, 0, -2), P(1, 0), Start(5, 5, -2), P(6, 5)};
    auto group = shapes;
    JoinToGroup(group);
    CHECK(ElementsOf(group).size() == 1);
    PenUpPointsToStarts(group);
    CHECK(Text(group) == Text(shapes));
}
