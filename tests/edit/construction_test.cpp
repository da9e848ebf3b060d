#include <numbers>

#include "edit/user.h"
#include "store/extents.h"
#include "store/plane_geometry.h"

TEST_CASE_FIXTURE(TDrawingUser, "lines and corners: what each tool leaves in the layer")
{
    const struct { int command; const char* steps; const char* layer; } cases[] = {
        {ClickedPoints, "10,20 50,20 r@40,30 50,30 esc", "11(10 20) 10(50 20)"},
        {DrillMarks, "10,10", "11(10 10) 10(10 10)"},
        {NewStart, "10,10", "11(10 10)"},
        {TypedPoints, "10,10 20,10 A30,10 E30,20 S", "11(10 10) 10(20 10) 11(30 10) 10(30 20) 10(30 10)"},
        {StraightLines, "10,20 50,20 50,20 50,40", "11(10 20) 10(50 20) 10(50 40)"},
        {StraightLines, "10,20 50,20 10,30 50,30", "11(10 20) 10(50 20) 11(10 30) 10(50 30)"},
        {StraightLines, "10,10 50,10 50,10 50,40 50,40 10,10 10,10 20,50", "11(10 10) 10(50 10) 10(50 40) 10(10 10) 11(10 10) 10(20 50)"}, // closed for good
        {StraightLines, "10 [Nein] 10,20 50,20", "11(10 20) 10(50 20)"}, // a number was missing: what is typed next takes its place
        {StraightLines, "abc esc", ""},
        {StraightLines, "10,10 99999999999,5 esc", ""},         // no drawing can hold it
        {StraightLines, "10,5_20 @50,20", "11(10.5 20) 10(50 20)"},
        {PolygonByCorner, "0,0 4 10", "11(10 0) 10(0 10) 10(-10 0) 10(0 -10) 10(10 0)"},
        {PolygonByCorner, "0,0 4,90_ 10", "11(0 10) 10(-10 0) 10(0 -10) 10(10 0) 10(0 10)"}, // "4,90": no polygon has 4.9 corners
        {PolygonBySide, "0,0 4 10", "11(7.071 -7.071) 10(7.071 7.071) 10(-7.071 7.071) 10(-7.071 -7.071) 10(7.071 -7.071)"},
        {StarByCorner, "0,0 2 4 10", "11(14.142 0) 10(0 14.142) 10(-14.142 0) 10(0 -14.142) 10(14.142 0)"},
        {StarBySide, "0,0 3,400 \b\b\b30 10", "11(20 0) 10(-10 17.321) 10(-10 -17.321) 10(20 0)"},
        {Rectangles, "10,10 40,30", "11(10 10) 10(40 10) 10(40 30) 10(10 30) 10(10 10)"},
        {RectangleByCentre, "10,10 15,12", "11(15 12) 10(5 12) 10(5 8) 10(15 8) 10(15 12)"},
        {CentredRectangle, "@20,20 @30,25", "11(30 25) 10(10 25) 10(10 15) 10(30 15) 10(30 25)"},
        {CentredRectangle, "0,0 30,20", "11(-15 -10) 10(15 -10) 10(15 10) 10(-15 10) 10(-15 -10)"},
        {RectangleBySize, "10,10 30,20", "11(10 10) 10(40 10) 10(40 30) 10(10 30) 10(10 10)"},
        {RectangleBySize, "@10,10 @40,30", "11(10 10) 10(40 10) 10(40 30) 10(10 30) 10(10 10)"},
        {Stars, "0,0 3 4 10", "11(10 0) 10(2 3.464) 10(-5 8.66) 10(-4 0) 10(-5 -8.66) 10(2 -3.464) 10(10 0)"},
        {PointsWithDepth, "5,5 10,5,-2 10,6", "11(5 5) 12(10 5 -2) 10(10 6)"},
        {PointsWithDepth, "5,5,-1 10,5,-2 10,6", "11(5 5) 12(5 5 -1) 12(10 5 -2) 10(10 6)"},
        {CirclesAsRecords, "0,0 5", "11(5 0) 20(5 5 -1)"},
        {RectanglesAsRecords, "10,10 30,20", "11(10 10 -1) 24(30 20 -1)"},
        {EllipsesAsRecords, "0,0 10,5", "11(10 0) 20(10 5 -1)"},
        {EllipsesInBoxAsRecords, "40,30 20,20", "11(40 25) 20(10 5 -1)"}, // drawn from right to left
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.steps));
        Restart();
        Run(c.command, c.steps);
        CHECK(Layer() == c.layer);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "lines from the last point, by their measures")
{
    const struct { int command; const char* steps; const char* layer; } cases[] = {
        {StartAtOffset, "10,0", "11(0 0) 10(20 20) 11(30 20)"},
        {LineToOffset, "10,5", "11(0 0) 10(20 20) 10(30 25)"},
        {LineOfLength, "10,30", "11(0 0) 10(20 20) 10(28.66 25)"},
        {LineInSteps, "10,40", "11(0 0) 10(20 20) 10(27.071 27.071)"},
        {LineInSteps, "@40,37", "11(0 0) 10(20 20) 10(40 40)"},        // 40 degrees
        {LineInSteps, "@21,50", "11(0 0) 10(20 20) 10(20 50)"},
        {ArcAsRecords, "10,0,90", "11(0 0) 10(20 20) 13(10 0 1.571) 0(10 30)"},
        {ArcToAngleAsRecords, "10,90,180", "11(0 0) 10(20 20) 13(10 1.571 1.571) 0(10 10)"},
        {ArcOfHeightAsRecords, "10,10 [OK]", "11(0 0) 10(20 20)"},       // as high as its radius
        {ArcByRadius, "#2 5 60,20 [OK]", "11(0 0) 10(20 20)"},           // too small to reach the end
        {NextPoint, "30,30", "11(0 0) 10(20 20) 10(30 30)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.steps));
        Restart("11(0 0) 10(20 20)");
        Run(c.command, c.steps);
        CHECK(Layer() == c.layer);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "an arc back to the start closes its contour, far from the origin too")
{
    const struct { int command; const char* steps; } cases[] = {
        {ArcsThroughPoints, "100,103.3 0.3,0.7"}, {TangentArcs, "0.3,0.7"}, {ArcByRadius, "7777 0.3,0.7"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        Restart("11(0.3 0.7) 10(2900 1222.2) 10(2500.1 1211.9)");
        if (c.command == ArcByRadius) ChooseEntry(2);
        Run(c.command, c.steps);
        const auto layer = ReadVectorFile("Layer0.TMP");
        REQUIRE(layer.size() > 10);
        CHECK(Text({layer.back()}) == "10(0.3 0.7)");
        CHECK(PointDistance(layer.back(), layer.front()) == 0);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "half circles of any size are drawn by radius and height")
{
    for (const char* radius : {"10", "20", "25", "50", "5000"}) {
        CAPTURE(radius);
        Restart("11(0 0) 10(20 20)");
        Run(ArcByValues, std::string("#3 enter ") + radius + ' ' + radius + " enter");
        CHECK(std::abs(ReadVectorFile("Layer0.TMP").back().x - 20 - 2 * std::stof(radius)) < 0.002);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "curves: where they begin and end, how long and how large they are")
{
    constexpr float pi = std::numbers::pi_v<float>;
    const struct { int command; const char* steps; float startX, startY, endX, endY, length; TExtentsRecord box; } cases[] = {
        {Splines, "10,10 20,20 30,10 c@30,10", 10, 10, 30, 10, 30.2f, {{1, 10, 10}, {5, 30, 20}}},
        {Ellipses, "50,50 10,5", 60, 50, 60, 50, 48.44f, {{1, 40, 45}, {5, 60, 55}}},
        {EllipsesInBox, "0,0 20,10", 20, 5, 20, 5, 48.44f, {{1, 0, 0}, {5, 20, 10}}},
        {ArcsThroughPoints, "10,10 20,20 30,10", 10, 10, 30, 10, 10 * pi, {{1, 10, 10}, {5, 30, 20}}},
        {ArcsThroughPoints, "10,10 20,20 10,10", 10, 10, 20, 20, 14.142f, {{1, 10, 10}, {5, 20, 20}}}, // no circle
        {Circles, "50,50 5", 55, 50, 55, 50, 10 * pi, {{1, 45, 45}, {5, 55, 55}}},
        {Circles, "@50,50 @50,55", 55, 50, 55, 50, 10 * pi, {{1, 45, 45}, {5, 55, 55}}},
        {CirclesByDiameter, "0,0 10,0", 10, 0, 10, 0, 10 * pi, {{1, 0, -5}, {5, 10, 5}}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.steps));
        Restart();
        Run(c.command, c.steps);
        const auto layer = ReadVectorFile("Layer0.TMP");
        REQUIRE(layer.size() > 1);
        CheckPoint(layer.front(), c.startX, c.startY);
        CheckPoint(layer.back(), c.endX, c.endY);
        CHECK(SelectionStatistics(layer).length == doctest::Approx(c.length).epsilon(0.003));
        const auto box = VectorArrayExtents(layer);
        CHECK(std::abs(box.min.x - c.box.min.x) < 0.1);
        CHECK(std::abs(box.min.y - c.box.min.y) < 0.1);
        CHECK(std::abs(box.max.x - c.box.max.x) < 0.1);
        CHECK(std::abs(box.max.y - c.box.max.y) < 0.1);
    }
}
