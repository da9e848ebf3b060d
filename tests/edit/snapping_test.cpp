#include "edit/guide_lines.h"

#include "edit/user.h"
#include "services/parameter_store.h"
#include "store/view_marks.h"

TEST_CASE_FIXTURE(TDrawingUser, "points are found with the menu behind the middle button")
{
    // A level line, one that crosses it, and one that would if it were longer.
    const std::string drawing = "11(10 30) 10(50 30) 11(30 10) 10(30 50) 11(60 40) 10(70 50) 11(0 0) 10(5 5)";
    const struct { const char* steps; float x, y; } cases[] = {
        {"m@80,60 #2 @51,31", 50, 30},
        {"m@80,60 #2 @80,20 ~1,1 90,10 80,60", 80, 60},                // no point within reach: that line is cancelled
        {"m@80,60 #11 @70,20 ~1,1 90,10 80,60", 80, 60},
        {"m@80,60 #12 0,60 80,60", 40, 60},                            // typed, they needn't be in the drawing
        {"m@80,60 #3 @40,30", 30, 30},
        {"m@80,60 #4 @65,45", 65, 45},
        {"m@80,60 #5 @20,30 @65,45", 50, 30},                          // where they would meet
        {"m@80,60 #6 @20,30 @30,20", 30, 30},
        {"m@80,60 #6 @20,30 @65,45 ~1,1 90,10 80,60", 80, 60},         // they don't meet: that line is cancelled
        {"m@80,60 #7 @40,30", 90, 30},                                 // from where the line began
        {"m@80,60 #8 @42,33", 42, 30},
        {"m@50,60 #9 @65,45", 63.333f, 43.333f},
        {"m@80,60 #10 @65,45 @61,45", 60, 40},
        {"m@80,60 #11 @40,5", 40, 5},                                  // level with the last point
        {"m@80,60 #11 ~40,5 abc \b\b\b3", 8, 5},                         // so far from it, once it can be read
        {"m@80,60 #12 @10,30 @70,50", 40, 40},
        {"m@80,60 #1 12,13", 12, 13},
        {"m@80,60 esc 12,13", 12, 13},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        Restart(drawing);
        Run(StraightLines, std::string("90,10 ") + c.steps);
        const auto layer = ReadVectorFile("Layer0.TMP");
        REQUIRE(layer.size() == 10);
        CheckPoint(layer.back(), c.x, c.y);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "guide lines and points of the drawing catch a click, the nearer one")
{
    TGuideLines guides;
    guides.x[0] = 20, guides.x[1] = 60, guides.y[0] = 30, guides.shown = guides.snapping = 1;
    PutParam(GuideLinesBlock, guides);
    const struct { int radius; const char* click; float x, y; } cases[] = {
        {0, "@20.9,50", 20, 50}, {0, "@21,50", 21, 50}, {0, "@59.5,30.5", 60, 30}, {0, "@40.4,40.3", 40.4f, 40.3f},
        {8, "@40.4,40.3", 40, 40}, {8, "@40.5,30.1", 40.5f, 30}, {8, "@40.9,40", 40.9f, 40},
    };
    for (const auto& c : cases) {
        CAPTURE(c.click);
        Restart("11(0 0) 10(40 40) 10(80 0)");
        SnapCatch(c.radius);
        Run(StraightLines, std::string("90,60 ") + c.click);
        CheckPoint(ReadVectorFile("Layer0.TMP").back(), c.x, c.y);
    }
    TExtentsRecord box{{KindBoxMin, 41, 50}, {KindBoxMax, 59.5f, 60}};
    SnapBoxToGuideLines(box);
    CHECK(float(box.min.x) == 41.5f);
    CHECK(float(box.min.y) == 50);
}

TEST_CASE_FIXTURE(TDrawingUser, "guide lines are placed, moved and deleted")
{
    const auto lines = [] {
        const auto guides = GetParam(GuideLinesBlock);
        std::string text;
        for (const float x : guides.x) if (x > -10000) text += "x" + std::to_string(int(std::lround(x))) + ' ';
        for (const float y : guides.y) if (y > -10000) text += "y" + std::to_string(int(std::lround(y))) + ' ';
        return text;
    };
    const struct { int command; const char* steps; const char* lines; } cases[] = {
        {CommandNewVerticalGuideLine, "@40,20", "x40 "},
        {CommandNewHorizontalGuideLine, "25", "x40 y25 "},
        {CommandNewVerticalGuideLine, "esc", "x40 y25 "},
        {CommandNewVerticalGuideLine, "@-5,30", "x40 y25 "},           // a click on another command
        {CommandNewVerticalGuideLine, "abc esc", "x40 y25 "},          // not where the pointer happens to be
        {CommandGuideLineMenu, "#4 esc", "x40 x150 y25 y100 "},        // through the plate's middle
        {CommandGuideLineMenu, "#6 esc", ""},
        {CommandGuideLineMenu, "#2 @-5,30", ""},                       // the menu doesn't come back then
        {CommandNewVerticalGuideLine, "30", "x30 "},                   // shows and catches again
    };
    for (const auto& c : cases) {
        CursorX = CursorY = 100;
        CAPTURE(std::string(c.steps));
        Run(c.command, c.steps);
        CHECK(lines() == c.lines);
    }
    CHECK(GetParam(GuideLinesBlock).snapping == 1);
    CursorWorldPos = {KindEmpty, 39, 60};
    Run(CommandMoveGuideLine, "50");
    CHECK(lines() == "x50 ");
    Run(CommandMoveGuideLine, "@-5,30");                              // a click on another command
    CHECK(lines() == "x50 ");
    Run(CommandMoveGuideLine, "150");                                 // beside the view
    CHECK(lines() == "x150 ");
    Run(CommandMoveGuideLine, "50");

    WaitMouseRelease();
    constexpr int middle = int(MouseButton::Middle);
    Mouse(InputEvent::Kind::MouseDown, {50, 40}, middle);
    UpdateMouseState();
    Script::Call([] { Mouse(InputEvent::Kind::MouseMove, {70, 40}, middle); });
    Script::Call([] { Mouse(InputEvent::Kind::MouseUp, {70, 40}, 0); });
    Run(CommandMoveGuideLine, "");
    CHECK(lines() == "x70 ");

    Script::PressKey(Key::Delete);
    Run(CommandMoveGuideLine, "");
    CHECK(lines() == "");
}
