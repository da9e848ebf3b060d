#include "store/contour_reversal.h"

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
    CHECK(ReverseMirroredContours(mirrored));
    for (auto& r : thread) r.x += 10;
    CHECK(Text(mirrored) == Text(thread));

    for (auto& r : thread)                    // in passes round a disc with a keyway, which has to change sides
        if (r.x > 15.9f) r.x = 15.5f;
    mirrored = thread;
    CHECK_FALSE(ReverseMirroredContours(mirrored));
    CHECK(Text(mirrored) == Text(thread));

    TVectorArray path{{KindPathHead, 1, 0, 0}, Start(0, 0), Line(9, 0, -2), {KindPathEnd, 0, 0, 0}, Start(0, 0), P(1, 1)};
    CHECK_FALSE(ReverseEachContour(path));
    CHECK(Text(path) == "6(1 0) 11(0 0) 12(9 0 -2) 9(0 0) 11(1 1) 10(0 0)");

    const auto milled = [](const TVectorArray& more) {       // after a mirror, climb milling would be conventional
        TVectorArray rounds{{KindPathHead, 1, 0, 0}, Start(0, 0), P(0, 5), P(5, 5), P(0, 0)};
        rounds.insert(rounds.end(), more.begin(), more.end());
        rounds.push_back({KindPathEnd, 0, 0, 0});
        return rounds;
    };
    auto level = milled({}), withLine = milled({Start(7, 7), P(9, 9)});
    CHECK(ReverseMirroredContours(level));
    CHECK(Text(level) == "6(1 0) 11(0 0) 10(5 5) 10(0 5) 10(0 0) 9(0 0)");
    CHECK_FALSE(ReverseMirroredContours(withLine));          // all of a path turns round, or nothing
    CHECK(Text(withLine) == Text(milled({Start(7, 7), P(9, 9)})));
}
