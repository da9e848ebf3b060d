#include "vectorops/contour_sorting.h"

#include "paths/contours.h"
#include "paths/shapes.h"
#include "vectorops/selection.h"

static std::string Starts(const TVectorArray& records)
{
    TVectorArray starts;
    for (const auto& contour : SplitContours(records)) starts.push_back(contour[0]);
    return Text(starts);
}

static TVectorArray Dashes(std::initializer_list<float> places)
{
    TVectorArray records;
    for (const float x : places) records.insert(records.end(), {Start(x, 0), P(x + 1, 0)});
    return records;
}

TEST_CASE("contours are sorted for short ways, unless their order is better already")
{
    CHECK(Text(SortedByTravel(Dashes({30, 0, 20, 10}))) == Text(Dashes({0, 10, 20, 30})));
    const TVectorArray leftwards{Start(20, 0), P(10, 0), Start(10, 0), P(0, 0)};
    CHECK(Text(SortedByTravel(leftwards)) == Text(leftwards));
}

TEST_CASE("single contours change their place, and all their order")
{
    const auto dashes = Dashes({0, 10, 20});
    CHECK(Text(WithContourMoved(dashes, 3, -1)) == Text(Dashes({10, 0, 20})));
    CHECK(Text(WithContourMoved(dashes, 0, -1)) == Text(dashes));
    CHECK(Text(WithContourMoved(dashes, 1, 1000)) == Text(Dashes({10, 20, 0})));
    CHECK(Text(InReverseOrder(TVectorArray{{KindLayer, 3, 0, 0}} + dashes)) == "128(3 0) " + Text(Dashes({20, 10, 0})));
}

TEST_CASE("a deeper pass never goes before the one above it")
{
    const auto pass = [](const TVectorArray& contour, float depth) {
        auto cut = contour;
        for (auto& r : cut)
            if (r.kind == KindPoint) r = {KindLine, r.x, r.y, depth};
        return cut;
    };
    const auto part = Rectangle(0, 0, 30, 30), hole = Rectangle(6, 6, 8, 8);
    const auto layered = pass(part, 1) + pass(hole, 1) + pass(part, 2) + pass(hole, 2);
    const auto turned = pass(hole, 1) + pass(part, 1) + pass(hole, 2) + pass(part, 2);
    CHECK(Text(InReverseOrder(layered)) == Text(turned));
    CHECK(Text(WithContourMoved(layered, 2, 1)) == Text(turned));
    const auto dashes = [&](float first, float second) { return pass(Dashes({first, second, 10}), 1) + pass(Dashes({first, second, 10}), 2); };
    CHECK(Text(SortedByTravel(dashes(20, 0))) == Text(pass(Dashes({0, 10, 20}), 1) + pass(Dashes({0, 10, 20}), 2)));
    CHECK(Starts(SortedInsideOutside(layered, InnerContoursFirst)) == "11(6 6) 11(0 0 10009) 11(6 6) 11(0 0 10009)");
    const auto strokes = pass(Dashes({0}), 1) + pass(Dashes({0}), 2) + pass(Dashes({5}), 1) + pass(Dashes({5}), 2);     // each to its full depth
    CHECK(Text(InReverseOrder(strokes)) == Text(pass(Dashes({5}), 1) + pass(Dashes({5}), 2) + pass(Dashes({0}), 1) + pass(Dashes({0}), 2)));
}

TEST_CASE("what lies inside a part is cut before the part comes loose")
{
    const auto drawing = Rectangle(0, 0, 30, 30) + Rectangle(6, 6, 8, 8) + Rectangle(40, 0, 50, 10) + Rectangle(2, 2, 12, 12) + Rectangle(20, 2, 25, 12) +
                         Dashes({60});
    CHECK(Starts(SortedInsideOutside(drawing, InnerContoursFirst)) == "11(60 0) 11(40 0 10009) 11(20 2) 11(6 6) 11(2 2) 11(0 0 10009)");
    CHECK(Starts(SortedInsideOutside(drawing, OuterContoursFirst)) == "11(0 0) 11(40 0) 11(2 2) 11(20 2) 11(6 6) 11(60 0)");
    const TVectorArray ring{Start(0, 0), P(30, 0), P(30, 30), P(0, 30), P(0, 0), P(6, 6, PenUpDepth), P(12, 6), P(12, 12), P(6, 12), P(6, 6)};
    CHECK(Text(SortedInsideOutside(ring + Rectangle(8, 8, 9, 9), InnerContoursFirst)) ==
          Text(Rectangle(8, 8, 9, 9)) + " 11(6 6 10009) 10(12 6) 10(12 12) 10(6 12) 10(6 6) 10(0 0 -10000) 10(30 0) 10(30 30) 10(0 30) 10(0 0)");
    const TVectorArray ledIn{Start(15, -5), P(15, 0), P(30, 0), P(30, 30), P(0, 30), P(0, 0), P(15, 0)};
    CHECK(Starts(SortedInsideOutside(ledIn + Rectangle(6, 6, 8, 8), InnerContoursFirst)) == "11(6 6) 11(15 -5 10009)");
    const auto parts = Rectangle(0, 0, 30, 30) + Rectangle(6, 6, 8, 8) + Rectangle(40, 0, 50, 10) + Rectangle(2, 2, 12, 12) + Rectangle(20, 2, 25, 12);
    CHECK(Starts(WithInnerFirst(parts)) == "11(6 6) 11(2 2) 11(20 2) 11(0 0) 11(40 0)");
}

TEST_CASE("only what lies in a contour belongs to it, also where both touch")
{
    const auto part = Rectangle(8, 10, 24, 30);
    const TVectorArray diamond{Start(8, 20), P(16, 10), P(24, 20), P(16, 30), P(8, 20)};
    const struct { std::vector<TVectorArray> contours; std::vector<int> parents; } cases[] = {
        {{part, Rectangle(24, 14, 42, 26)}, {NoParent, NoParent}},
        {{part, Rectangle(1, 14, 8, 26)}, {NoParent, NoParent}},
        {{part, Rectangle(8, 14, 12, 26)}, {NoParent, 0}},                 // a notch
        {{Rectangle(8, 14, 10, 16), part, Rectangle(8, 12, 12, 26)}, {2, NoParent, 1}},
        {{diamond, part}, {1, NoParent}},
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        CHECK(ContourParents(c.contours) == c.parents);
    }
}
