#include "vectorops/merging.h"

#include "paths/contours.h"
#include "paths/orientation.h"
#include "paths/path_check.h"
#include "paths/shapes.h"
#include "vectorops/line_splitting.h"
#include "vectorops/selection.h"

TEST_CASE_FIXTURE(TSelectedDrawing, "merged contours enclose the area that they should, also where they share lines")
{
    const auto square = Rectangle(0, 0, 10, 10);
    const struct { TVectorArray other; TMergeKind kind; size_t contours; double area; } cases[] = {
        {Rectangle(5, 5, 15, 15), MergeUnion, 1, 175},
        {Rectangle(5, 5, 15, 15), MergeIntersection, 1, 25},
        {Rectangle(5, 5, 20, 15), MergeSecondWithoutFirst, 1, 125},
        {Rectangle(5, 5, 20, 15), MergeFirstWithoutSecond, 1, 75},
        {Rectangle(20, 0, 30, 10), MergeIntersection, 0, 0},
        {Rectangle(2, 2, 4, 4), MergeFirstWithoutSecond, 2, 96},
        {Rectangle(10, 2, 20, 8), MergeUnion, 1, 160},
        {Rectangle(5, 0, 15, 10), MergeUnion, 1, 150},
        {Rectangle(5, 0, 15, 10), MergeFirstWithoutSecond, 1, 50},
        {square, MergeIntersection, 1, 100},
    };
    for (const double angle : {0.0, 0.5})
        for (const auto& c : cases) {
            CAPTURE(angle);
            CAPTURE(&c - cases);
            const auto merged = *MergedContours(Moved(square, angle, 50, 50), Moved(c.other, angle, 50, 50), c.kind);
            CHECK(ArrayContoursClosed(merged));
            CHECK(SplitContours(merged).size() == c.contours);
            CHECK(Area(OrientedContours(merged)) == doctest::Approx(c.area).epsilon(1e-4));
        }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "shapes that lie side by side in rounded coordinates lose nothing")
{
    const auto rounded = [](TVectorArray records) {
        for (auto& r : records) r.x = std::round(r.x * 1000) / 1000, r.y = std::round(r.y * 1000) / 1000;
        return records;
    };
    const char* pairs = std::getenv("VOXA_MERGED_PAIRS");
    std::mt19937 random(5);
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    for (int pair = 0; pair < (pairs ? std::atoi(pairs) : 60); pair++) {
        CAPTURE(pair);
        const double width = between(5, 40), height = between(5, 40), low = between(-20, height - 1), angle = between(0, 6), x = between(0, 60);
        const auto a = rounded(Moved(Rectangle(0, 0, width, height), angle, x, 30));
        const auto b = rounded(Moved(Rectangle(width, low, width + between(5, 20), std::max(low, 0.0) + between(1, 30)), angle, x, 30));
        const struct { TMergeKind kind; double area; } cases[] = {
            {MergeUnion, Area(a) + Area(b)}, {MergeIntersection, 0}, {MergeFirstWithoutSecond, Area(a)}, {MergeSecondWithoutFirst, Area(b)},
        };
        for (const auto& c : cases) {
            CAPTURE(c.kind);
            const auto merged = *MergedContours(a, b, c.kind);
            CHECK(ArrayContoursClosed(merged));
            CHECK(SplitContours(merged).size() == (c.kind == MergeIntersection ? 0 : 1));
            CHECK(std::abs(Area(OrientedContours(merged)) - c.area) < 0.1);
        }
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "lines within merged contours stay as they were drawn")
{
    const TVectorArray lines{Start(14, 30), P(24, 30), Start(14, 34), P(24, 36)};
    const auto merged = *MergedContours(Rectangle(10, 14, 34, 44) + lines, Rectangle(30, 20, 60, 40), MergeUnion);
    const auto [closed, open] = ClassifyContours(merged);
    CHECK(Text(open) == Text(lines));
    CHECK(Area(OrientedContours(closed)) == doctest::Approx(24 * 30 + 30 * 20 - 4 * 20));
}

TEST_CASE_FIXTURE(TSelectedDrawing, "union and intersection of any two shapes add up to their areas")
{
    std::mt19937 random(3);
    for (int round = 0; round < 10; round++) {
        const auto a = Star(random, 30, 5, 12), b = Moved(Blob(random, 80, 8, 0.6), 0, 4, 1);
        const auto area = [&](TMergeKind kind) { return Area(OrientedContours(*MergedContours(a, b, kind))); };
        CHECK(area(MergeUnion) + area(MergeIntersection) == doctest::Approx(Area(a) + Area(b)).epsilon(1e-3));
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "lines are cut to an outline with a hole, and their depths in proportion")
{
    const TOutline ring(Rectangle(0, 0, 10, 10) + Rectangle(4, 4, 6, 6));
    CHECK(Text(*ClipToOutline({Start(-10, 5), Line(-10, 5, 0), Line(20, 5, 3)}, ring)) == "11(0 5) 12(0 5 1) 12(4 5 1.4) 11(6 5) 12(6 5 1.6) 12(10 5 2)");

    const auto region = Rectangle(5, 5, 25, 15);          // in a corner of the plate
    const auto spiral = SpiralFillInRegion(region, -1, 1);
    CHECK(SplitContours(spiral).size() > 15);
    for (const auto& r : spiral) REQUIRE((Winding(region, r.x, r.y) == 1 || DistanceTo(region, r.x, r.y) < 0.001));
}

TEST_CASE_FIXTURE(TSelectedDrawing, "lines are split where they cross, and nowhere else")
{
    const struct { TVectorArray lines; const char* pieces; } cases[] = {
        {{Start(0, 0), P(2, 2), Start(0, 2), P(2, 0)}, "11(0 0) 10(1 1) 11(1 1) 10(2 2) 11(0 2) 10(1 1) 11(1 1) 10(2 0)"},
        {Rectangle(0, 0, 2, 2), "11(0 0) 10(2 0) 10(2 2) 10(0 2) 10(0 0)"},
        {{Start(0, 0), P(2, 2), P(2, 0), P(0, 2)}, "11(0 0) 10(1 1) 11(1 1) 10(2 2) 10(2 0) 10(1 1) 11(1 1) 10(0 2)"},
        {{Start(0, 0), P(4, 0), Start(2, 0), P(6, 0)}, "11(0 0) 10(4 0) 11(2 0) 10(6 0)"},
        {{Start(0, 0), P(0, 1), P(4, 1, PenUpDepth), P(4, 0), Start(2, 0), P(2, 2)}, "11(0 0) 10(0 1) 11(4 1) 10(4 0) 11(2 0) 10(2 2)"},
        {{Start(0, 0), Line(0, 0, 1), Line(2, 0, 1), Line(2, 0, 2), Line(2, 2, 2)}, "11(0 0) 12(0 0 1) 12(2 0 1) 12(2 0 2) 12(2 2 2)"},
        {{Start(0, 0), Line(0, 0, 2), Line(3, 0, 2), P(3, 0), P(9, 0)}, "11(0 0) 12(0 0 2) 12(3 0 2) 10(3 0) 10(9 0)"},      // behind a tab
        {{Start(1, 1), P(1, 1)}, "11(1 1) 10(1 1)"},
    };
    for (const auto& c : cases) CHECK(Text(*SplitLinesAtCrossings(c.lines)) == c.pieces);
}
