#include "paths/hatch_fill.h"

#include <algorithm>

#include "paths/crossing_marks.h"
#include "services/error_reporter.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "store/vectors.h"

TEST_CASE("hatch lines fill contours, or the box around them")
{
    TEmptyDrawing drawing;
    constexpr float quarter = 1.5707964f;
    const auto square = Rectangle(0, 0, 10, 9), island = Rectangle(4, 4, 6, 6);
    const struct { const char* name; TVectorArray contours; THatchParams how; const char* lines; } cases[] = {
        {"to and fro", square, {.Spacing = 4}, "11(0 8.51) 10(10 8.51) 11(10 4.51) 10(0 4.51) 11(0 0.51) 10(10 0.51)"},
        {"all one way", square, {.Spacing = 4, .Clearance = 1, .LineMode = 1}, "11(1 8.51) 10(9 8.51) 11(1 4.51) 10(9 4.51) 11(1 0.51) 10(9 0.51)"},
        {"around an island", square + island, {.Spacing = 4, .LineMode = 1},
         "11(0 8.51) 10(10 8.51) 11(0 4.51) 10(4 4.51) 11(6 4.51) 10(10 4.51) 11(0 0.51) 10(10 0.51)"},
        {"outside", island, {.XMin = 0, .XMax = 10, .YMax = 9, .YMin = 1, .Spacing = 4, .Clearance = 1, .BoxFromContours = 0, .LineMode = 1},
         "11(0 8.5) 10(10 8.5) 11(0 4.5) 10(3 4.5) 11(7 4.5) 10(10 4.5) 11(0 1.5) 10(10 1.5)"},
        {"outside, up to an edge of the box", Rectangle(0, 4, 6, 6),
         {.XMin = 0, .XMax = 10, .YMax = 9, .YMin = 4, .Spacing = 4, .BoxFromContours = 0, .LineMode = 1},
         "11(0 8.5) 10(10 8.5) 11(6 4.5) 10(10 4.5)"},
        {"upright", Rectangle(0, 0, 9, 10), {.Spacing = 4, .Angle = quarter, .LineMode = 1},
         "11(0.48 0) 10(0.48 10) 11(4.48 0) 10(4.48 10) 11(8.48 0) 10(8.48 10)"},
        {"through a corner", {Start(0, 0), P(10, 4.51f), P(0, 9), P(0, 0)}, {.Spacing = 4, .LineMode = 1},
         "11(0 8.51) 10(1.091 8.51) 11(0 4.71) 10(9.555 4.71) 11(0 0.71) 10(1.574 0.71)"},
        {"an open line below", Rectangle(0, 20, 10, 29) + TVectorArray{Start(10, 10), P(0, 0)}, {.Spacing = 4, .LineMode = 1},
         "11(0 28.51) 10(10 28.51) 11(0 24.51) 10(10 24.51) 11(0 20.51) 10(10 20.51)"},
        {"two holes leave nothing between", square + Rectangle(2, 1, 4, 8.9f) + Rectangle(5, 1, 7, 8.9f), {.Spacing = 20, .Clearance = 0.6f},
         "11(0.6 6.51) 10(1.4 6.51) 11(7.6 6.51) 10(9.4 6.51)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CHECK(Text(HatchLinesOf(c.contours, c.how).value()) == c.lines);
    }
}

TEST_CASE("what can't be hatched is refused")
{
    TEmptyDrawing drawing;
    const auto square = Rectangle(0, 0, 10, 10);
    const struct { TVectorArray contours; THatchParams how; int code; } cases[] = {
        {{}, {}, ErrorHatchEmpty},
        {square, {.Spacing = 0}, ErrorHatchData},
        {square, {.Spacing = std::nanf("")}, ErrorHatchData},
        {square, {.Angle = 6.2831855f}, ErrorHatchAngle},
        {square, {.XMin = 1, .XMax = 20, .YMax = 20, .YMin = -1, .BoxFromContours = 0}, ErrorHatchBoundary},
    };
    for (const auto& c : cases) {
        CHECK_FALSE(HatchLinesOf(c.contours, c.how));
        CHECK(ErrorCode == c.code);
    }
}

TEST_CASE("linked lines cover the same area in few paths that cross no contour")
{
    TEmptyDrawing drawing;
    TVectorArray contours{Start(0, 0)};
    for (int i = 1; i <= 200; i++) {
        const double angle = i * 3.14159265 / 100, radius = 40 + 12 * std::cos(5 * angle);
        contours.push_back(P(float(radius * std::cos(angle)), float(radius * std::sin(angle))));
    }
    contours[0] = Start(contours.back().x, contours.back().y);
    const auto all = contours + Rectangle(-10, -10, 8, 3) + Rectangle(10, 10, 20, 20);

    for (const float angle : {0.0f, 0.7f}) {
        CAPTURE(angle);
        const auto single = HatchLinesOf(all, {.Spacing = 0.8f, .Clearance = 0.3f, .Angle = angle}).value();
        const auto linked = HatchLinesOf(all, {.Spacing = 0.8f, .Clearance = 0.3f, .Angle = angle, .LinkPaths = 1}).value();
        const auto starts = [](const TVectorArray& lines) { return std::ranges::count(lines, uint8_t(KindContour), &TVectorRecord::kind); };
        CHECK(starts(single) > 100);
        CHECK(starts(linked) < 12);
        for (const auto& point : single)
            CHECK(std::ranges::any_of(linked, [&](const auto& other) { return std::hypot(point.x - other.x, point.y - other.y) < 0.0001; }));
        CHECK(FindCrossings(all + linked, false).crossings == 0);
    }
}

TEST_CASE("the closing line of linked paths runs along the box, not through what lies lowest in it")
{
    const THatchParams linked{.XMax = 40, .YMax = 40, .Spacing = 0.51f, .Clearance = 0.1f, .BoxFromContours = 0, .LinkPaths = 1};
    const auto lines = HatchLinesOf(Rectangle(10, 20, 30, 30), linked).value();
    for (size_t i = 1; i < lines.size(); i++)
        if (lines[i].kind == KindPoint && lines[i].y > 20 && lines[i].y < 30) CHECK(std::abs(lines[i].x - lines[i - 1].x) < 10);
    CHECK(std::ranges::any_of(lines, [](const auto& r) { return r.y < 0.011f; }));
}
