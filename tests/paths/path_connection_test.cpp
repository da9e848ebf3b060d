#include "paths/path_connection.h"

#include <set>

#include "paths/contours.h"
#include "paths/shapes.h"
#include "services/quiet_files.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/screen.h"
#include "store/vectors.h"

TEST_CASE("pieces follow the nearest end, whichever way round they were drawn")
{
    const struct { TVectorArray pieces; TPathJoin join; const char* chained; int open; } cases[] = {
        {{Start(0, 0), P(5, 0), Start(5.003f, 0), P(9, 0)}, {}, "11(0 0) 10(5 0) 10(9 0)", 1},
        {{Start(0, 0), P(5, 0), Start(5.003f, 0), P(9, 0)}, {.keepPoints = true}, "11(0 0) 10(5 0) 10(5.003 0) 10(9 0)", 1},
        {{Start(0, 0), P(5, 0), Start(9, 4), P(6, 0)}, {.gap = 2}, "11(0 0) 10(5 0) 10(6 0) 10(9 4)", 1},                   // backwards, and through its end
        {{Start(0, 0), P(5, 0), Start(9, 4), P(6, 0)}, {.gap = 0.5f}, "11(0 0) 10(5 0) 11(9 4) 10(6 0)", 2},
        {{Start(5, 0), P(9, 0), Start(5, 0), P(0, 0)}, {}, "11(0 0) 10(5 0) 10(9 0)", 1},                                    // only its start has a neighbour
        {{Start(0, 0), P(5, 0), P(5, 5), P(0, 0.5f), Start(0, 1), P(-9, 1)}, {.gap = 1}, "11(0 0) 10(5 0) 10(5 5) 10(0 0.5) 10(0 0) 11(0 1) 10(-9 1)", 1},
        {{Start(0, 0), Line(0, 0, 1), Line(5, 0, 2), Start(9, 0), Line(9, 0, 4), Line(5, 0, 3)}, {}, "11(0 0) 12(0 0 1) 12(5 0 2) 12(5 0 3) 12(9 0 4)", 1},
        // Neither a line nor a hole to drill closes.
        {{Start(0, 0), P(3, 0), Start(7, 7), P(7, 7)}, {.gap = 10}, "11(7 7) 10(7 7) 11(0 0) 10(3 0)", 1},
    };
    for (const auto& c : cases) {
        CAPTURE(c.chained);
        const auto chained = ChainPathEnds(c.pieces, c.join);
        CHECK(Text(chained.records) == c.chained);
        CHECK(chained.open == c.open);
    }
}

namespace {

// A drawing as imports bring it: its lines one by one, in any order and direction, with ends that nearly meet.
TVectorArray Shattered(const TVectorArray& contours, float jitter, std::mt19937& random)
{
    std::uniform_real_distribution<float> off(-jitter / 3, jitter / 3);
    std::vector<TVectorArray> lines;
    for (size_t i = 1; i < contours.size(); i++) {
        if (contours[i].kind == KindContour) continue;
        auto a = contours[i - 1], b = contours[i];
        if (random() % 2) std::swap(a, b);
        lines.push_back({Start(a.x + off(random), a.y + off(random)), P(b.x + off(random), b.y + off(random))});
    }
    std::ranges::shuffle(lines, random);
    return JoinContours(lines);
}

}  // namespace

TEST_CASE("a shattered drawing becomes whole: closed contours, holes the other way round")
{
    std::mt19937 random(7);
    const auto plate = Blob(random, 300, 80, 3), hole = Moved(Star(random, 40, 15, 22), 0, 20, 0), stroke = TVectorArray{Start(200, 0), P(230, 40), P(260, 0)};
    REQUIRE(WriteVectorFile("A.TMP", Shattered(plate + hole + stroke, 0.02f, random)));
    REQUIRE(ConnectPaths("A.TMP", ConnectWithoutCount, false, 0.05f));

    const auto contours = SplitContours(ReadVectorFile("A.TMP"));
    REQUIRE(contours.size() == 3);
    CHECK(contours[0].size() == 3);                          // the open one comes first
    for (const size_t i : {1, 2}) CHECK(Text({contours[i].front()}).substr(2) == Text({contours[i].back()}).substr(2));
    CHECK(std::abs(Area(contours[1]) + Area(contours[2]) - (Area(plate) - Area(hole))) < 5);
    CHECK(Area(contours[1]) * Area(contours[2]) < 0);
}

TEST_CASE("shapes that share corners or edges become whole again")
{
    TVectorArray darkFields, tiles;
    for (int x = 0; x < 8; x++)
        for (int y = 0; y < 8; y++) {
            tiles = tiles + Rectangle(x, y, x + 1, y + 1);
            if (x % 2 == y % 2) darkFields = darkFields + Rectangle(x, y, x + 1, y + 1);
        }
    const auto puzzle = Rectangle(0, 0, 60, 30) + Rectangle(60, 0, 80, 50) + Rectangle(0, 30, 20, 80) + Rectangle(20, 50, 80, 80) + Rectangle(20, 30, 60, 50);
    const auto cornerPiece = Rectangle(0, 0, 50, 40) + Rectangle(0, 0, 10, 10);
    const TVectorArray cases[] = {darkFields, tiles, puzzle, cornerPiece, Rectangle(0, 0, 9, 9) + Rectangle(9, 0, 18, 9)};
    const auto boxes = [](const TVectorArray& contours) {
        std::multiset<std::vector<float>> all;
        for (const auto& contour : SplitContours(contours)) {
            const auto box = VectorArrayExtents(contour);
            CHECK((contour.size() == 5 && SamePoint(contour.front(), contour.back())));
            all.insert({box.min.x, box.min.y, box.max.x, box.max.y});
        }
        return all;
    };
    std::mt19937 random(35);
    for (const auto& drawn : cases) {
        CHECK(boxes(ClosedContours(Shattered(drawn, 0, random))) == boxes(drawn));
        CHECK(boxes(ClosedContours(Shattered(drawn + drawn, 0, random))) == boxes(drawn));       // each line twice
    }
    CHECK(ClosedContours({Start(5, 5)}).empty());            // left behind by a line without a length
}

TEST_CASE("lines that divide a part leave its outline whole")
{
    const auto line = [](float x1, float y1, float x2, float y2) { return TVectorArray{Start(x1, y1), P(x2, y2)}; };
    const auto sheet = line(0, 0, 30, 0) + line(30, 0, 80, 0) + line(80, 0, 80, 50) + line(80, 50, 30, 50) + line(30, 50, 0, 50) + line(0, 50, 0, 0);
    const auto tiles = line(0, 0, 40, 0) + line(40, 0, 80, 0) + line(0, 25, 40, 25) + line(40, 25, 80, 25) + line(0, 50, 40, 50) + line(40, 50, 80, 50) +
                       line(0, 0, 0, 25) + line(0, 25, 0, 50) + line(40, 0, 40, 25) + line(40, 25, 40, 50) + line(80, 0, 80, 25) + line(80, 25, 80, 50);
    const TVectorArray cases[] = {sheet + line(30, 0, 30, 50), tiles, sheet + line(80, 50, 90, 60)};         // bent there, or with a leader at its corner
    std::mt19937 random(35);
    for (const auto& drawn : cases) {
        auto lines = SplitContours(drawn);
        for (int i = 0; i < 8; i++) {
            std::ranges::shuffle(lines, random);
            auto contours = SplitContours(ClosedContours(JoinContours(lines)));
            std::erase_if(contours, [](const TVectorArray& contour) { return !SamePoint(contour.front(), contour.back()); });
            REQUIRE(contours.size() == 1);
            CHECK(std::abs(Area(contours[0])) == doctest::Approx(80 * 50));
        }
    }
}

TEST_CASE("lines that lie on the edge of a shape leave it whole")
{
    const auto line = [](float x1, float y1, float x2, float y2) { return TVectorArray{Start(x1, y1), P(x2, y2)}; };
    const TVectorArray cases[] = {            // beside a rectangle from 10, 10 to 60, 40
        line(10, 10, 10, 15), line(10, 10, 15, 10), line(10, 10, 10, 90), line(10, 10, 90, 10), line(60, 40, 60, 35), line(10, 40, 10, 35),
        line(10, 10, 10, 25) + line(10, 25, 10, 40), line(10, 10, 30, 10) + line(30, 10, 60, 10), line(60, 10, 60, 25) + line(60, 25, 60, 40),
        line(10, 10, 10, 15) + line(10, 10, 10, 20) + line(10, 10, 15, 10) + line(10, 10, 20, 10),
    };
    std::mt19937 random(122);
    for (const auto& more : cases) {
        CAPTURE(Text(more));
        auto lines = SplitContours(more + line(10, 10, 60, 10) + line(60, 10, 60, 40) + line(60, 40, 10, 40) + line(10, 40, 10, 10));
        for (int i = 0; i < 16; i++) {
            auto contours = SplitContours(ClosedContours(Moved(JoinContours(lines), i * 0.1, 0, 0)));
            std::erase_if(contours, [](const TVectorArray& contour) { return !SamePoint(contour.front(), contour.back()); });
            REQUIRE(contours.size() == 1);
            CHECK(std::abs(Area(contours[0])) == doctest::Approx(50 * 30));
            std::ranges::shuffle(lines, random);
        }
        CHECK(ClosedContours(JoinContours(lines), [](size_t) { return false; }).empty());        // the user stops it
    }
}

TEST_CASE("contours that are joined keep their turn, also with a lead-in")
{
    const TVectorArray left{Start(20, 20), P(30, 20), P(30, 30)}, right{Start(30, 30), P(20, 30), P(20, 20)};
    const TVectorArray outline{Start(8, 8), P(10, 10), P(60, 10), P(60, 60), P(10, 60), P(10, 10)}, hole = Moved(Rectangle(0, 0, 5, 5), 0, 40, 40);
    REQUIRE(WriteVectorFile("A.TMP", left + right + outline + hole));
    REQUIRE(ConnectPaths("A.TMP", ConnectWithoutCount, false, 0.05f));
    const auto contours = SplitContours(ReadVectorFile("A.TMP"));
    REQUIRE(contours.size() == 3);
    CHECK(contours[0].size() == 5);                          // closed by now
    CHECK(Text(contours[1]) == Text(outline));
    CHECK(+contours[2][0].x >= 40);
}

TEST_CASE_FIXTURE(TBoxesAnswered, "gaps that grow take the small ones first; what can't be joined stays as it was")
{
    Script::Start();
    const TVectorArray gaping{Start(0, 0), P(100, 0), P(100, 100), Start(100, 100.5f), P(0, 100), Start(-0.3f, 99.9f), P(0, 0.2f)};
    REQUIRE(WriteVectorFile("A.TMP", gaping));
    CHECK(ConnectPaths("A.TMP", 0, false, 0));
    CHECK(Text(ReadVectorFile("A.TMP")) == "11(0 0) 10(100 0) 10(100 100) 10(100 100.5) 10(0 100) 10(-0.3 99.9) 10(0 0.2) 10(0 0)");

    const TVectorArray line{Start(0, 0), P(3, 0)};
    REQUIRE(WriteVectorFile("A.TMP", line));
    Script::PressButton("OK");
    CHECK_FALSE(ConnectPaths("A.TMP", 0, false, 0));         // told, and not left for the main loop
    CHECK(ErrorCode == 0);
    CHECK(Text(ReadVectorFile("A.TMP")) == Text(line));
}
