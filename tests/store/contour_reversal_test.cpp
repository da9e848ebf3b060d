#include "store/contour_reversal.h"

#include "store/path_header.h"
#include "store/vectors.h"

TEST_CASE("reversed contours keep marks, depths and groups")
{
    const struct { const char* name; TVectorArray records; const char* reversed; } cases[] = {
        {"contour of an object", {Start(0, 0, -1003), P(5, 0), P(5, 5), P(0, 0)}, "11(0 0 -1003) 10(5 5) 10(5 0) 10(0 0)"},
        {"stroke", {Start(0, 0), Line(0, 0, -1), Line(5, 0, -2), Line(5, 5, -3)}, "11(5 5) 12(5 5 -3) 12(5 0 -2) 12(0 0 -1)"},
        {"stroke that begins with a line", {Start(0, 0), Line(5, 0, -2), Line(5, 5, -2)}, "11(5 5) 12(5 5 -2) 12(5 0 -2) 12(0 0 -2)"},
        {"group", {Start(0, 0), P(1, 0), P(2, 0), P(5, 5, PenUpDepth), P(6, 5), P(7, 5)},
         "11(2 0) 10(1 0) 10(0 0) 10(7 5 -10000) 10(6 5) 10(5 5)"},
        {"layer mark and a single point", {{KindLayer, 3, 0, 0}, Start(1, 1), Start(2, 2), P(3, 3)}, "128(3 0) 11(1 1) 11(3 3) 10(2 2)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        auto records = c.records;
        CHECK(ReverseEachContour(records));
        CHECK(Text(records) == c.reversed);
    }

    TVectorArray thread{Start(6, 5)};                    // down round (5, 5), counter-clockwise
    for (int i = 0; i <= 32; i++) thread.push_back(Line(5 + float(std::cos(i * M_PI / 8)), 5 + float(std::sin(i * M_PI / 8)), float(i) / 32));
    auto mirrored = thread;
    for (auto& r : mirrored) r.x = 20 - r.x;
    ReverseMirroredContours(mirrored);
    for (auto& r : thread) r.x += 10;
    CHECK(Text(mirrored) == Text(thread));

    TVectorArray path{{KindPathHead, 1, 0, 0}, Start(0, 0), Line(9, 0, -2), {KindPathEnd, 0, 0, 0}, Start(0, 0), P(1, 1)};
    CHECK_FALSE(ReverseEachContour(path));
    CHECK(Text(path) == "6(1 0) 11(0 0) 12(9 0 -2) 9(0 0) 11(1 1) 10(0 0)");
}

TEST_CASE("mirrored, a tool path goes round as before, and down where it did")
{
    const struct { const char* name; TVectorArray path; const char* turned; } cases[] = {
        {"round", {Start(0, 0), P(0, 5), P(5, 5), P(0, 0)}, "11(0 0) 10(5 5) 10(0 5) 10(0 0)"},
        {"led in and out", {Start(-1, -1), P(0, 0), P(0, 5), P(5, 5), P(0, 0), P(-1, 1)}, "11(-1 -1) 10(0 0) 10(5 5) 10(0 5) 10(0 0) 10(-1 1)"},
        {"ramp there and back", {Start(0, 0), Line(0, 0, 1), Line(0, 2, 2), Line(0, 0, 3), Line(0, 5, 3), Line(5, 5, 3), Line(0, 0, 3)},
         "11(0 0) 12(0 0 1) 12(0 2 2) 12(0 0 3) 12(5 5 3) 12(0 5 3) 12(0 0 3)"},
        {"spiral", {Start(0, 0), Line(0, 3, 1.5), Line(4, 3, 3.5), Line(0, 0, 6), Line(0, 3, 6), Line(4, 3, 6), Line(0, 0, 6)},
         "11(0 0) 12(4 3 2.5) 12(0 3 4.5) 12(0 0 6) 12(4 3 6) 12(0 3 6) 12(0 0 6)"},
        {"ramp along the end", {Start(0, 1), Line(0, 0, 1), Line(5, 0, 3), Line(5, 5, 3), Line(0, 5, 3), Line(0, 0, 3), Line(5, 0, 3)},
         "11(0 1) 12(0 0 1) 12(5 0 3) 12(0 0 3) 12(0 5 3) 12(5 5 3) 12(5 0 3)"},
        {"tab", {Start(0, 0), P(0, 2), Line(0, 2, 1), Line(0, 4, 1), P(0, 4), P(5, 5), P(0, 0)},
         "11(0 0) 10(5 5) 10(0 4) 12(0 4 1) 12(0 2 1) 10(0 2) 10(0 0)"},
        {"tab at the end", {Start(0, 0), P(0, 5), P(5, 5), P(1, 1), Line(1, 1, 2), Line(0, 0, 2)},
         "11(0 0) 12(0 0 2) 12(1 1 2) 10(1 1) 10(5 5) 10(0 5) 10(0 0)"},
        {"tab at the end of a pass", {Start(0, 0), Line(0, 0, 3), Line(0, 5, 3), Line(5, 5, 3), Line(5, 5, 2), Line(0, 0, 2)},
         "11(0 0) 12(0 0 3) 12(0 0 2) 12(5 5 2) 12(5 5 3) 12(0 5 3) 12(0 0 3)"},
        {"tab at the start", {Start(0, 0), Line(0, 0, 2), Line(1, 1, 2), Line(1, 1, 3), Line(5, 5, 3), Line(0, 0, 3)},
         "11(0 0) 12(0 0 2) 12(0 0 3) 12(5 5 3) 12(1 1 3) 12(1 1 2) 12(0 0 2)"},
        {"line", {Start(0, 0), P(0, 5), P(5, 5)}, "11(0 0) 10(0 5) 10(5 5)"},
        {"hole", {Start(0, 0), Line(0, 0, 2)}, "11(0 0) 12(0 0 2)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        auto picked = c.path, path = c.path;
        path.insert(path.begin(), {KindPathHead, 1, 0, 0});
        ReverseMirroredContours(path);
        CHECK(Text(path) == std::string("6(1 0) ") + c.turned);
        ReverseMirroredContours(picked, true);
        CHECK(Text(picked) == c.turned);
    }
}
