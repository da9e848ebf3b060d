#include <doctest/doctest.h>

#include <string>

#include "paths/duplicate_contours.h"
#include "paths/path_connection.h"
#include "paths/path_sorting.h"

namespace {

void AddLine(TVectorArray& records, float x1, float y1, float x2, float y2)
{
    records.push_back({KindContour, x1, y1, 0});
    records.push_back({KindPoint, x2, y2, 0});
}

// How the sorted lines read: each start, and a "-" where the tool stays down.
std::string OrderOf(const TVectorArray& lines, const TVectorArray& contours, const TPathSorting& how)
{
    std::string order;
    const auto out = SortedPaths(lines, contours, how);
    for (size_t i = 0; i < out.size(); i += 2) order += (out[i].kind == KindContour ? " " : "-") + std::to_string(int(out[i].y * 10));
    return order;
}

}  // namespace

TEST_CASE("short paths follow one another, joined where they are near and nothing lies between")
{
    TVectorArray hatch;                       // runs to and fro, stored out of order
    AddLine(hatch, 0, 0, 10, 0);
    AddLine(hatch, 0, 1, 10, 1);
    AddLine(hatch, 10, 0.5f, 0, 0.5f);
    AddLine(hatch, 10, 5, 0, 5);
    TVectorArray wall;                        // between the second and the third line
    AddLine(wall, -5, 0.7f, 15, 0.7f);

    CHECK(OrderOf(hatch, {}, {.tolerance = 1}) == " 0-5-10 50");
    CHECK(OrderOf(hatch, {}, {.tolerance = 0.5f}) == " 0 10 5 50");
    CHECK(OrderOf(hatch, {}, {.tolerance = 1, .ignoreDistance = true}) == " 0-5-10-50");
    CHECK(OrderOf(hatch, wall, {.tolerance = 1}) == " 0-5 10 50");
    CHECK(OrderOf(hatch, {}, {.tolerance = 1, .fromFirst = false}) == " 50 5-10 0");

    TVectorArray single;
    AddLine(single, 0, 3, 10, 3);
    CHECK(OrderOf(single, {}, {.tolerance = 1}) == " 30");
}

TEST_CASE("a contour drawn twice is cut once")
{
    const TVectorRecord square[] = {{KindContour, 0, 0, 0}, {KindPoint, 5, 0, 0}, {KindPoint, 5, 5, 0}, {KindPoint, 0, 0, 0}};
    TVectorArray records(square, square + 4);
    records.insert(records.end(), square, square + 4);
    records[5].z = 2;                                            // of flat points nobody minds it
    records.insert(records.end(), {{KindContour, 0, 0, 0}, {KindPoint, 5, 5, 0}, {KindPoint, 5, 0, 0}, {KindPoint, 0, 0, 0}});       // the other way round
    records.insert(records.end(), square, square + 4);
    CHECK(RemoveDuplicates(records) == 2);
    CHECK(records.size() == 8);
    CHECK(float(records[5].y) == 5);
    CHECK(RemoveRepeatedLines(records) == std::vector{2});

    TVectorArray passes{{KindContour, 0, 0, 0}, {KindLine, 5, 0, 1}, {KindContour, 0, 0, 0}, {KindLine, 5, 0, 2}};
    CHECK(RemoveDuplicates(passes) == 0);

    TVectorArray lines;                       // of a square, in mixed order, as drawings hold them that were taken apart
    const float ends[][4] = {{9, 0, 9, 9}, {9, 9, 0, 9}, {0, 9, 0, 0}, {9, 0, 9, 9}, {0, 9, 9, 9}, {0, 0, 9, 0}, {0, 9, 0, 0}, {0, 0, 9, 0},
                              {9, 9, 9, 9}, {4, 4, 4, 4}};           // a left-over, and a dot
    for (const auto& [x1, y1, x2, y2] : ends) AddLine(lines, x1, y1, x2, y2);
    const auto joined = ClosedContours(lines);
    REQUIRE(joined.size() == 7);
    CHECK((joined[0].x == 4 && joined[1].x == 4));
    CHECK((joined[2].x == joined[6].x && joined[2].y == joined[6].y));
}
