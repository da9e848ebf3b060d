// A key means what the screen says: it acts on what is being edited, and nothing but a choice starts a command.
#include "documents/drawing_file.h"
#include "program/user.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/selection.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "ui/world_view.h"

namespace {

struct TKeyUser : TProgramUser {
    TKeyUser()
    {
        WriteVectorFile("Layer0.TMP", Rectangle(10, 10, 20, 20) + Rectangle(40, 10, 50, 20));
        CountAllLayers();
    }
    void key(int code) const
    {
        Script::Call([code] { PushKey(uint8_t(code)); });
        waitForButtons();
    }
    static std::string drawing() { return Text(WholeLayer(0)); }
};

}  // namespace

TEST_CASE_FIXTURE(TKeyUser, "the zoom keys run no command again")
{
    const auto drawn = drawing();
    choose(SelectAll);
    choose(CopyToClipboard);
    choose(Deselect);
    choose(PasteClipboardHere);               // pastes a copy of both
    key('+');
    key('-');
    Script::Call([&] { CHECK(VectorRecordCount(SelectionFile) == 10); });
    for (int i = 0; i < 250; i++) Script::Call([] { ZoomAtCursor(false); });        // there is an end to it
    run();
    CHECK(drawing().size() == 2 * drawn.size() + 1);
}

TEST_CASE_FIXTURE(TKeyUser, "the drawing's keys leave the drawing alone while a module runs")
{
    const auto drawn = drawing();
    choose(SelectAll);
    choose(ReverseLines);                     // reversed, a step that could be undone
    static std::string before;
    Script::Call([] { before = drawing(); });
    choose(Stamps);
    for (const int code : {26, 22, 24, 25}) key(code);
    Script::PressKeys("\x1B");
    choose(CommandLeaveModule);
    Script::Call([] {
        CHECK(ActiveModule == ModuleMain);
        CHECK(drawing() == before);
    });
    run();
    CHECK(before != drawn);
}

TEST_CASE_FIXTURE(TKeyUser, "only a pressed No discards the drawing")
{
    const auto drawn = drawing();
    choose(NewDrawing);
    Script::PressKey(Key::F1);
    Script::PressKeys("\x1B");
    waitForButtons();
    run();
    CHECK(drawing() == drawn);
}

TEST_CASE_FIXTURE(TKeyUser, "Delete ends with the selection, and the next click selects")
{
    choose(SelectAll);
    choose(DeleteSelected);
    Script::Call([] { CHECK(CurrentCommand == CommandSelect); });
    choose(CommandUndo);
    run();
    CHECK(WholeLayer(0).size() == 10);
}

TEST_CASE_FIXTURE(TKeyUser, "a project that isn't saved after all leaves the drawing its name")
{
    Script::Call([] { SetCurrentDrawingName("A.SLD"); });
    choose(SaveWholeProject);
    Script::PressKeys("\x1B\x1B");
    waitForButtons();
    run();
    CHECK(CurrentDrawingName() == "A.SLD");
}

TEST_CASE_FIXTURE(TKeyUser, "typed points come one after the other, however fast they are typed and wherever the pointer rests")
{
    const auto drawn = drawing();
    const auto type = [&](std::string_view keys) {
        Script::Call([keys] { for (const char key : keys) PushKey(uint8_t(key)); });
        waitForButtons();
        Script::PressKeys("\x1B");
        waitForButtons();
    };
    for (const int x : {1200, 600}) {         // over the panel, and in the drawing
        Script::MoveMouse(x, 500);
        choose(DrillMarks);
        type("25 105\r75 105\r75 115\r");
        choose(StraightLines);
        type("10 50\r50 50\r10 60\r50 60\r");
    }
    run();
    const std::string holes = " 11(25 105) 10(25 105) 11(75 105) 10(75 105) 11(75 115) 10(75 115)", lines = " 11(10 50) 10(50 50) 11(10 60) 10(50 60)";
    CHECK(drawing() == drawn + holes + lines + holes + lines);
}
