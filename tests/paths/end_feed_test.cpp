#include "paths/end_feed.h"

#include "paths/cut_out_settings.h"
#include "paths/cuts.h"
#include "services/parameter_store.h"
#include "store/vectors.h"

TEST_CASE("the last stretch of a contour is cut slowly, and only that")
{
    TToolRecord tool;
    tool.VXY = 3, tool.FEt = 4, tool.Off = 2;
    const TVectorArray square = Rectangle(0, 0, 10, 10);
    const struct { float distance, percent, limit; TVectorArray contour; const char* slowed; } cases[] = {
        {4, 50, 5, square, "11(0 0) 10(10 0) 10(10 10) 10(0 10) 10(0 4) 156(1.5 4 2) 10(0 0) 156(3 4 2)"},
        {10, 50, 5, square, "11(0 0) 10(10 0) 10(10 10) 10(0 10) 156(1.5 4 2) 10(0 0) 156(3 4 2)"},
        {80, 0, 5, square, "11(0 0) 156(0.01 4 2) 10(10 0) 10(10 10) 10(0 10) 10(0 0) 156(3 4 2)"},
        {4, 50, 11, square, "11(0 0) 10(10 0) 10(10 10) 10(0 10) 10(0 0)"},
        {4, 100, 5, square, "11(0 0) 10(10 0) 10(10 10) 10(0 10) 10(0 0)"},
        {4, 50, 0, {Start(0, 0), P(7, 7)}, "11(0 0) 10(7 7)"},
        {5, 50, 0, {Start(0, 0), Line(0, 9, 1), Line(10, 9, 3)}, "11(0 0) 12(0 9 1) 12(5 9 2) 156(1.5 4 2) 12(10 9 3) 156(3 4 2)"},
    };
    for (const auto& c : cases) {
        TCutOutParams settings;
        settings.EndFeedDistance = c.distance, settings.EndFeedPercent = c.percent;
        PutParam(CutOutBlock, settings);
        auto contour = c.contour;
        ReduceFeedAtContourEnd(contour, c.limit, tool);
        CHECK(Text(contour) == c.slowed);
    }
}

TEST_CASE("on a ramp the tool goes down no faster than its plunge feed")
{
    TToolRecord tool;
    tool.VXY = 2, tool.EVZ = 0.6f, tool.FEt = 4, tool.Off = 1;
    const auto slowed = [&](TVectorArray path) {
        SlowRamps(path, tool);
        return Text(path);
    };
    const TVectorArray ramp{Start(0, 0), Line(4, 0, 3), Line(8, 0, 3), Line(18, 0, 4)};       // five long for three down, then level, then gently
    CHECK(slowed(ramp) == "11(0 0) 156(1 4 1) 12(4 0 3) 156(2 4 1) 12(8 0 3) 12(18 0 4)");
    const TVectorArray bent{Start(0, 0), Line(4, 0, 2), Line(8, 0, 5), Line(12, 0, 7), Line(20, 0, 7)};
    CHECK(slowed(bent) == "11(0 0) 156(1 4 1) 12(4 0 2) 12(8 0 5) 12(12 0 7) 156(2 4 1) 12(20 0 7)");         // its steepest place tells the feed
    const TVectorArray upright{Start(0, 0), Line(0, 0, 3), Line(0.5f, 0, 6)};                 // which gets the plunge feed anyway
    CHECK(slowed(upright) == Text(upright));
}

TEST_CASE("a tab at the end of a contour")
{
    TVectorArray contour{Start(0, 0), P(10, 0), P(10, 10), P(0, 0)};
    CHECK(MarkTabAtContourEnd(contour, 17.142f, 2));
    CHECK(Text(contour) == "11(0 0) 10(10 0) 10(10 7) 12(10 7 2) 12(10 10 2) 12(0 0 2)");
    CHECK_FALSE(MarkTabAtContourEnd(contour, 3, 2));
    CHECK(contour.size() == 6);
}

TEST_CASE("closed contours begin at their top right corner")
{
    TVectorArray contours{Start(0, 0, -4), P(10, 0), P(10, 5), P(0, 5), P(0, 0), Start(20, 0), P(30, 9), P(40, 0)};
    MoveStartToTopPoint(contours);
    CHECK(Text(contours) == "11(10 5 -4) 10(0 5) 10(0 0) 10(10 0) 10(10 5) 11(20 0) 10(30 9) 10(40 0)");
}

TEST_CASE("hatch lines clear what the contours hold")
{
    const auto contour = Rectangle(0, 0, 40, 20);
    auto filled = contour;
    REQUIRE(AddHatchFill(filled, -1, 2));
    CHECK(Text({filled.end() - 5, filled.end()}) == Text(contour));
    for (double x = 1; x < 40; x++)
        for (double y = 1; y < 20; y++) CHECK(DistanceTo(filled, x, y) < 1.1);
    for (const auto& cut : CutsOf(filled)) CHECK((cut.to.x >= 0 && cut.to.x <= 40 && cut.to.y >= 0 && cut.to.y <= 20));

    auto pocket = contour;
    CHECK_FALSE(AddHatchFill(pocket, -1, 0));                // a ball has no flat tip: no end of lines
    CHECK(ErrorCode == 51);
    CHECK(Text(pocket) == Text(contour));
}
