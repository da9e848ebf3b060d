#include "paths/orientation.h"

#include "paths/shapes.h"
#include "store/vectors.h"

// "+4 -2": each contour's direction and how many edges it has.
static std::string Directions(const TVectorArray& records)
{
    std::string text;
    for (auto first = records.begin(); first != records.end();) {
        const auto last = std::find_if(first + 1, records.end(), [](const auto& r) { return r.kind == KindContour; });
        text += (text.empty() ? "" : " ") + std::string(Area({first, last}) > 0 ? "+" : "-") + std::to_string(last - first - 1);
        first = last;
    }
    return text;
}

TEST_CASE("outer contours run counter-clockwise and holes clockwise, whatever they did before")
{
    TVectorArray diamond;                                  // its corners lie at the height where it is looked at
    AddContour(diamond, {{40, 5}, {45, 0}, {50, 5}, {45, 10}});
    const auto nested = Rectangle(0, 0, 30, 30) + Rectangle(5, 5, 25, 25) + Turned(Rectangle(10, 10, 20, 20));
    const struct { TVectorArray contours; bool strict; const char* directions; } cases[] = {
        {nested, false, "+4 -4 +4"},
        {nested, true, "+4 -4 +4"},
        {Turned(diamond) + nested, false, "+4 +4 -4 +4"},
        {Rectangle(0, 0, 10, 10) + Rectangle(0, 2, 5, 5), false, "+4 -4"},
        {Rectangle(0, 0, 10, 10) + Rectangle(0, 2, 5, 5), true, "+4 +4"},
        {{Start(0, 0), P(5, 0), P(0, 0)}, false, ""},      // a line has no direction
        {Moved(nested, 0.2, 6000, 6000), false, "+4 -4 +4"},
        {Moved(Turned(nested), 0, 10500, 10), false, "+4 -4 +4"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.directions);
        CHECK(Directions(OrientedContours(c.contours, {.strict = c.strict})) == c.directions);
    }
    const auto marked = OrientedContours(nested, {.marks = true});
    CHECK(float(marked[0].z) == MarkCounterClockwise);
    CHECK(float(marked[5].z) == MarkClockwise);
}

TEST_CASE("a contour turned round keeps its number, its depths and its shapes")
{
    const struct { TVectorArray records; const char* turned; } cases[] = {
        {{Start(1, 1, -1009), P(2, 1), P(2, 2)}, "11(2 2 -1009) 10(2 1) 10(1 1)"},
        {{Start(1, 1), Line(1, 1, 3), Line(5, 1, 4)}, "11(5 1) 12(5 1 4) 12(1 1 3)"},
        {{Start(1, 1), Line(5, 1, 4)}, "11(5 1) 12(5 1 4) 12(1 1 4)"},
        {{Start(1, 1), P(2, 1), P(7, 7, -10000), P(8, 8)}, "11(2 1) 10(1 1) 10(8 8 -10000) 10(7 7)"},
        {{Start(1, 1), P(5, 1), P(5, 9), P(1, 5), Line(1, 5, 2), Line(1, 1, 2)}, "11(1 1) 12(1 1 2) 12(1 5 2) 10(1 5) 10(5 9) 10(5 1) 10(1 1)"},     // a tab
        {{{KindLayer, 3}, Start(1, 1), {KindToolShape, 5}, P(2, 1)}, "11(2 1) 10(1 1)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("A.TMP", c.records);
        CHECK(ReverseContours("A.TMP"));
        CHECK(Text(ReadVectorFile("A.TMP")) == c.turned);
    }
}
