// Points and contours are edited in one session. A tool goes on by itself until the right button ends it.
#include "program/user.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/vectors.h"
#include "store/view_marks.h"
#include "ui/world_view.h"

namespace {

struct TEditingUser : TProgramUser {
    static void draw(const TVectorArray& drawing)
    {
        WriteVectorFile("Layer0.TMP", drawing);
        CountAllLayers();
    }
    void click(float x, float y, MouseButton button = MouseButton::Left) const
    {
        Script::Click(WorldToScreenX(x), WorldToScreenY(y), button);
        waitForButtons();
    }
};

}  // namespace

TEST_CASE_FIXTURE(TEditingUser, "one edit after the other, and all of them undone")
{
    const TVectorArray drawing{Start(10, 10), P(20, 10), P(30, 20), P(40, 10), P(50, 10)};
    draw(drawing);
    std::string edited;

    choose(ShiftPoints);                       // a point is moved, then another; the third one is given up
    click(30, 20), Script::PressKeys("30 30\r");
    click(40, 10), Script::PressKeys("45 10\r");
    click(10, 10), click(5, 5, MouseButton::Right), click(5, 5, MouseButton::Right);
    choose(DeletePoints);
    click(20, 10), click(5, 5, MouseButton::Right);
    choose(PutLines);
    click(10, 10), click(45, 10), click(30, 30), click(5, 5, MouseButton::Right);
    Script::Call([&] { edited = Text(ReadVectorFile("Layer0.TMP")); });
    for (int i = 0; i < 4; i++) choose(CommandUndo);
    run();
    CHECK(edited == "11(10 10) 10(45 10) 10(50 10)");
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(drawing));
}

TEST_CASE_FIXTURE(TProgramUser, "marks of places in the drawing go with an undo")
{
    choose(Rectangles);
    Script::PressKeys("3 3\r97 97\r");
    Script::Click(600, 500, MouseButton::Right);
    Script::Call([] { PutParam(CrossingMarksBlock, TCrossingMarks{.count = 1}); });
    choose(CommandUndo);
    run();
    CHECK(GetParam(CrossingMarksBlock).count == 0);
}

TEST_CASE_FIXTURE(TEditingUser, "what is clicked lies under the pointer, and the grid catches new points")
{
    draw({Start(11, 10), P(11, 90), Start(12.4f, 10), P(12.4f, 90), Start(14, 10), P(14, 90)});
    GridX = GridY = 5;
    Script::Call([] { RedrawInMode(ModeDrawing); });
    click(12.4f, 52);
    Script::Call([] { CHECK(Text(ReadVectorFile(SelectionFile)) == "11(12.4 10) 10(12.4 90)"); });
    Script::Drag(WorldToScreenX(12.4f), WorldToScreenY(52), WorldToScreenX(32), WorldToScreenY(51));
    waitForButtons();
    Script::Call([] { CHECK(Text(ReadVectorFile(SelectionFile)) == "11(32.4 10) 10(32.4 90)"); });       // in steps of the grid
    Script::PressKeys("\x1B");
    choose(DeleteSelected);
    click(32.4f, 52);
    Script::PressKeys("\x1B");
    choose(StraightLines);
    click(51, 52), click(71, 49);
    Script::PressKeys("\x1B\x1B");
    run();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(11 10) 10(11 90) 11(14 10) 10(14 90) 11(50 50) 10(70 50)");
    GridX = GridY = 0;
}

TEST_CASE_FIXTURE(TEditingUser, "the click behind an Esc selects, whatever was edited before")
{
    const TVectorArray drawing{Start(10, 10), P(50, 10), P(50, 50), Start(10, 60), P(50, 60)};
    draw(drawing);
    const struct { int command; bool picksFirst; } cases[] = {
        {DeleteSelected, false}, {DeletePoints, false}, {DeleteLines, false}, {ShiftPoints, true}, {ConnectLines, true}, {PutLines, true},
        {RoundCorners, false}, {MergeShapes, false},                   // they begin with a dialog or a menu
    };
    for (const auto& c : cases) {
        choose(c.command);
        if (c.picksFirst) click(50, 10);
        Script::PressKeys("\x1B");
        click(30, 60);
        Script::Call([command = c.command] {
            CAPTURE(command);
            CHECK(Text(ReadVectorFile(SelectionFile)) == "11(10 60) 10(50 60)");
        });
        Script::PressKeys("\x1B");
    }
    run();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(drawing));
}

TEST_CASE_FIXTURE(TEditingUser, "the right button begins a new contour, and the tool goes on")
{
    choose(ClickedPoints);
    click(10, 10), click(50, 10), click(10, 60, MouseButton::Right), click(50, 60);
    Script::PressKeys("\x1B\x1B");
    run();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(10 10) 10(50 10) 11(10 60) 10(50 60)");
}

TEST_CASE_FIXTURE(TEditingUser, "the click that brought the question about tool paths selects")
{
    TVectorArray layer{Start(10, 60), P(50, 60)};
    const size_t path = StartPathHeader(layer, 1, {}, 0);
    layer.insert(layer.end(), {Start(10, 10), P(50, 10)});
    FinishPathHeader(layer, path);
    draw(layer);
    click(30, 60);
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::Call([] { CHECK(Text(ReadVectorFile(SelectionFile)) == "11(10 60) 10(50 60)"); });
    Script::Drag(WorldToScreenX(5), WorldToScreenY(5), WorldToScreenX(60), WorldToScreenY(20));
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::Call([] { CHECK(Text(ReadVectorFile(SelectionFile)) == "11(10 10) 10(50 10)"); });
    run();
}
