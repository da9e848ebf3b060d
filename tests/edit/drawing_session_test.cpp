#include "edit/centring.h"
#include "edit/rubber_band.h"
#include "edit/user.h"
#include "screen/command_input.h"
#include "store/plane_geometry.h"

TEST_CASE_FIXTURE(TDrawingUser, "Esc and the right button lead back, and select what was drawn")
{
    const std::string before = "11(0 0) 10(5 5)", line = "11(10 20) 10(50 20)";
    const struct { int command; const char* steps; std::string layer, selected; } cases[] = {
        {StraightLines, "10,20 esc", before, "-"},                     // a start alone is nothing
        {StraightLines, "10,20 50,20 esc", before, line},
        {StraightLines, "10,20 50,20 r@50,50", before, line},
        {Polylines, "10,20 50,20 r@50,50", before, line},
        {Polylines, "10,20 50,20 50,40 10,20 60,60 esc", before, "11(10 20) 10(50 20) 10(50 40) 10(10 20) 10(60 60)"},
        {TypedPoints, "A50,50 esc", before + " 11(50 50)", "-"},       // the next tool goes on from it
        {Splines, "10,20 esc", "", before},                            // no curve yet
        {Rectangles, "10,20 esc", "", before},
        {Circles, "10,20 esc", "", before},
        {ArcsThroughPoints, "10,10 esc", "", before},
        {Stars, "10,20 esc", before, "-"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.steps));
        Restart(before);
        Run(c.command, c.steps);
        CHECK(Selected() == c.selected);
        CHECK(Layer() == c.layer);
    }
    const std::string closed = "11(0 0) 10(5 5) 10(9 0) 10(0 0)";
    Restart(closed);
    Run(StraightLines, "10,20 esc");                                   // that one is done with
    CHECK(Layer() == closed);
    CHECK(Selected() == "-");
    Run(Rectangles, "10,10 40,30 esc");
    CHECK(Selected() == "11(10 10) 10(40 10) 10(40 30) 10(10 30) 10(10 10)");
    for (const auto& [steps, pieces] : {std::pair{"10,20 20,30 esc", 2}, {"10,20 20,30 r@40,30", 3}}) {       // a curve ends where the right button is
        Restart(before);
        Run(Splines, steps);
        CHECK(std::ssize(ReadVectorFile("VekAR1.TMP")) == 2 + pieces * CurveDivisions);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "lines that a tool has drawn so far count, so that a zoom shows them")
{
    Restart();
    Plan("10,20 50,20 ~1,1");
    Script::Call([] { CHECK(LayerRecordCounts[0] == 2); });
    Run(Polylines, "esc");
}

TEST_CASE_FIXTURE(TDrawingUser, "one undo takes back one element, also when it is selected")
{
    Restart();
    Run(StraightLines, "10,20 50,20 50,20 50,40 esc");
    CHECK(Selected() == "11(10 20) 10(50 20) 10(50 40)");
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Layer() == "11(10 20) 10(50 20)");
    CHECK(Selected() == "-");
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Layer() == "");
    CHECK(RestoreUndoSnapshot(true));
    CHECK(RestoreUndoSnapshot(true));
    Run(StraightLines, "60,40 60,50");                                 // the selection goes back first
    CHECK(Layer() == "11(10 20) 10(50 20) 10(50 40) 11(60 40) 10(60 50)");
    Run(CirclesAsRecords, "0,0 5");                                    // kept as one record
    Run(DropContour, "");
    Run(DropPoint, "");
    Run(DropContour, "");
    CHECK(Layer() == "11(10 20) 10(50 20) 10(50 40)");
}

TEST_CASE_FIXTURE(TDrawingUser, "a drawing goes on where it can, and asks for a start elsewhere")
{
    const std::string path = "11(0 0) 10(5 5) 9(0 0)", closed = "11(0 0) 10(5 5) 10(0 0)";
    const std::string group = "11(0 0) 10(5 0) 10(5 5) 10(0 0) 10(8 0 -10000) 10(9 0) 10(9 5) 10(8 0)";
    const std::string withLeadIn = "11(1 -1) 10(0 0) 10(5 0) 10(5 5) 10(0 0) 10(-1 1)";
    const struct { int command; const char* steps; std::string before, added; } cases[] = {
        {ArcsThroughPoints, "20,20 25,25 30,20", path, " 11(20 20) 10("}, // not behind a tool path
        {ArcsThroughPoints, "20,20 25,25 30,20", closed, " 11(20 20) 10("},
        {ArcsThroughPoints, "20,20 25,25 30,20", group, " 11(20 20) 10("},
        {ArcsThroughPoints, "20,20 25,25 30,20", withLeadIn, " 11(20 20) 10("},
        {ArcsThroughPoints, "15,0 20,5", "11(0 0) 10(10 5)", " 10(1"},
        {NextPoint, "20,20 [OK]", "", ""},
        {NextPoint, "20,20 [OK]", path, ""},
        {CloseDrawnContour, "", "11(0 0) 10(5 5) 10(9 0)", " 10(0 0)"},
        {CloseDrawnContour, "", closed, ""},
        {CloseDrawnContour, "", group, ""},
        {CloseDrawnContour, "", withLeadIn, ""},
        {DropPoint, "[OK]", path, ""},
        {DropContour, "[OK]", path, ""},
        {TangentArcs, "", "11(0 0)", ""},
        {TypedPoints, "~20,20 ~30,30 A", "11(0 0) 10(5 5)", " 11(30 30)"}, // the letter takes the place of the cursor
        {TypedPoints, "~20,20 ~40,30 E", "11(0 0) 10(5 5)", " 10(40 30)"},
        {TangentArcs, "@20,20", "11(0 0) 10(10 0)", " 10(10."},
        {StraightLines, "20,20 @0.5,0.5", "11(0 0) 10(5 5) 10(9 0)", " 11(20 20) 10(0.5 0.5)"}, // the old contour is done with
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(c.before);
        Restart(c.before);
        Run(c.command, c.steps);
        CHECK(Layer().substr(0, c.before.size() + c.added.size()) == c.before + c.added);
    }
    Restart("11(5 5 -2) 10(5 5)");
    Run(DropPoint, "");
    CHECK(Layer() == "11(5 5)");                                       // without its property
    Restart("11(0 0) 10(5 5) 10(9 0)");
    Run(Polylines, "9,0 @0.5,0.5 esc");                                // near enough to the start to close
    CHECK(Selected() == "11(0 0) 10(5 5) 10(9 0) 10(0 0)");
}

TEST_CASE_FIXTURE(TDrawingUser, "a stroke is drawn while the button is held, and closes on its start")
{
    Restart();
    std::vector<TWorldPoint> arc;
    for (int i = 0; i <= 40; i++) arc.push_back({50 + 20 * std::cos(float(i) * 0.05f), 30 + 20 * std::sin(float(i) * 0.05f)});
    Stroke(arc);
    Run(FreehandLines, "");
    auto stroke = ReadVectorFile("Layer0.TMP");
    REQUIRE(stroke.size() > 4);
    CheckPoint(stroke.front(), 70, 30);
    for (const auto& r : stroke) CHECK(std::abs(PointDistance(r, {KindPoint, 50, 30, 0}) - 20) < 0.3);

    Restart();
    Stroke({{10, 10}, {30, 10}, {30, 30}, {10, 30}, {10.2f, 10.3f}, {5, 5}});
    Run(FreehandLines, "");
    stroke = ReadVectorFile("Layer0.TMP");
    REQUIRE(stroke.size() > 3);
    CHECK(PointDistance(stroke.front(), stroke.back()) == 0);
    Run(FreehandLines, "esc");                                         // no stroke without the left button
    CHECK(ReadVectorFile("Layer0.TMP").size() + ReadVectorFile("VekAR1.TMP").size() == stroke.size());
    Run(FreehandLines, "@-5,30");
    CHECK(PressChooses);                                               // another command
}

TEST_CASE_FIXTURE(TDrawingUser, "a selection is centred on another contour, along one axis or both")
{
    const struct { const char* steps; const char* selected; } cases[] = {
        {"@20,40 #1", "11(15 40) 10(25 40)"}, {"@20,40 #2", "11(15 5) 10(25 5)"}, {"@20,40 #3", "11(50 40) 10(60 40)"},
        {"@20,40 esc", "11(50 5) 10(60 5)"}, {"@80,60", "11(50 5) 10(60 5)"},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        Restart("11(10 30) 10(30 50)");
        WriteVectorFile("VekAR1.TMP", TVectorArray{Start(50, 5), P(60, 5)});
        SetSelectionActive(true);
        Plan(c.steps);
        CentreOnPickedContour();
        CHECK(Selected() == c.selected);
        CHECK(Layer() == "11(10 30) 10(30 50)");
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "the depth of a clicked point is typed behind its place")
{
    Restart("11(5 5)");
    Run(PointsWithDepth, "@10,5 enter");
    CHECK(Layer() == "11(5 5) 12(10 5)");
    Restart("11(5 5)");
    Plan("@10,5");
    Script::PressKey(Key::End);
    Script::PressKeys("\b");
    Run(PointsWithDepth, "-2");
    CHECK(Layer() == "11(5 5) 12(10 5 -2)");
    Restart("11(5 5)");
    Run(PointsWithDepth, "@10,5 \b\b\b\b\b\b10,5_20,5");
    CHECK(Layer() == "11(5 5) 12(10.5 20.5)");
    Restart("11(5 5)");
    Run(PointsWithDepth, "@10,5 esc");
    CHECK(Layer() == "11(5 5) 10(10 5)");
}

TEST_CASE_FIXTURE(TDrawingUser, "a Bezier curve is pulled into shape by its two control points")
{
    Plan("@10,10 40,10 @15,20 35,30");
    const auto curve = InputBezierCurve();
    REQUIRE(curve);
    CHECK(Text({curve->begin(), curve->end()}) == "11(10 10) 10(15 20) 10(35 30) 10(40 10)");
    Plan("@10,10 40,10 @15,20 esc");
    CHECK_FALSE(InputBezierCurve());
}

TEST_CASE("a measured distance tells the direction in degrees")
{
    const struct { float x, y; const char* text; } cases[] = {
        {3, 4, "dx=3  dy=4  R=5  Wi=53.13"}, {0, -5, "dx=0  dy=-5  R=5  Wi=-90"}, {-1, 0, "dx=-1  dy=0  R=1  Wi=180"},
        {-3, -3, "dx=-3  dy=-3  R=4.243  Wi=225"},
    };
    for (const auto& c : cases) CHECK(MeasureLineText({KindPoint, 1, 1, 0}, {KindPoint, 1 + c.x, 1 + c.y, 0}, 3) == c.text);
}
