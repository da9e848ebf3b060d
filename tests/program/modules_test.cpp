// Into modules with something selected, and back: selection, layers and the screen are as they were.
#include "program/user.h"
#include "screen/menus.h"
#include "services/vector_arrays.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "ui/widgets/button_bar.h"
#include "ui/work_area.h"

namespace {

const TVectorArray Square = Rectangle(20, 20, 40, 40), Line{Start(60, 20), P(80, 40)};

struct TModuleUser : TProgramUser {
    TModuleUser()
    {
        WriteVectorFile(LayerFileName(3), Square);
        WriteVectorFile(LayerFileName(5), Line);
        CountAllLayers();
    }
    void press(std::string_view keys) const
    {
        Script::PressKeys(keys);
        waitForButtons();
    }
    void key(int code) const                  // Ctrl and a letter
    {
        Script::Call([code] { PushKey(uint8_t(code)); });
        waitForButtons();
    }
    void clickLayer(int layer) const
    {
        constexpr int top = 51, rowHeight = 20;
        Script::Click(10, top + rowHeight * layer + rowHeight / 2);
        waitForButtons();
    }
    void select(int layer) const
    {
        Script::Call([layer] {
            ReturnSelectionToLayer();
            CurrentLayer = layer;
            SelectWholeCurrentLayer();
        });
    }
};

}  // namespace

TEST_CASE_FIXTURE(TModuleUser, "after the settings in a module the drawing has its layer bar, menus and buttons again")
{
    select(3);
    for (const int module : {9911, 9915, 9917, 9920, 9923, 9929, 9945}) {
        choose(module);
        choose(CommandSettings);
        press("\x1B\x1B");
        choose(CommandLeaveModule);
        Script::Call([module] {
            CAPTURE(module);
            CHECK(ActiveModule == ModuleMain);
            CHECK(LayerBarRegion.Used);
            CHECK(ButtonBarMode == MainButtons);
            CHECK(MenuState == (MenuBarAccepts | BarButtonsAccept | TabPanelMayBeBuilt));
            CHECK(MainScreenActive);
            CHECK(SideMenuPage == 2);
            CHECK_FALSE(SelectionParked);
            CHECK(Text(WholeLayer(3)) == Text(Square));
        });
    }
    run();
}

TEST_CASE_FIXTURE(TModuleUser, "a crash in a module costs none of the settings that were accepted in it")
{
    for (const int module : {9911, 9912, 9915, 9917, 9920, 9923, 9929, 9945}) {
        const auto accepted = "accepted in " + std::to_string(module);
        choose(module);
        press("\x1B");                        // the wizard begins with its navigator
        Script::Call([=] { PutParam(ScannerProgramBlock, TText<255>(accepted)); });
        choose(CommandRedraw);
        Script::Call([=] { CHECK(ReadWholeFile("Voxa.PAR").find(accepted) != std::string::npos); });
        choose(CommandLeaveModule);
    }
    run();
}

TEST_CASE_FIXTURE(TModuleUser, "a text in place of a graphic: the graphic stays selected until the question")
{
    constexpr int graphicText = 1383, undo = 26;
    select(3);
    Script::Call([] {
        TakeUndoSnapshot();
        TransformFilePoints("VekAR1.TMP", {MovePoints, 1});
    });
    select(5);
    choose(graphicText);
    press("A");
    clickLayer(7);
    Script::Call([] {
        CHECK(ReadTextLine(1).layer == 7);
        CHECK(Text(WholeLayer(5)) == Text(Line));
    });
    for (int i = 0; i < 3; i++) key(undo);    // the layer, the letter, and no further
    press("\r");
    press("B");
    key('S' - 64);
    press("graphic\r");
    choose(CommandLeaveModule);
    Script::PressButton("Ja");                // the graphic goes
    Script::Call([] {
        CHECK(WholeLayer(5).empty());
        CHECK(VectorRecordCount(LayerFileName(3)) == 5);
    });
    run();
}

TEST_CASE_FIXTURE(TModuleUser, "a click on the layer bar while a drawing tool waits chooses the layer")
{
    constexpr int rectangle = 118;
    choose(rectangle);
    clickLayer(5);
    Script::Call([] { CHECK(CurrentLayer == 5); });
    run();
}

TEST_CASE_FIXTURE(TModuleUser, "undo after a simulation takes back what was drawn, not the shape that was worked out")
{
    constexpr int rectangle = 118, simulation = 1003, onFinishedForm = 2, start = 7, undo = 632;
    static std::string relief;
    Script::Call([] { StoreToolRecord(0, {.FEt = 1, .FrS = 1, .FWi = 30, .SnR = 3, .WSt = 1}); });
    choose(rectangle);
    press("5 5\r15 10\r\x1B");
    choose(simulation);
    pick(onFinishedForm);
    pick(start);
    press("\r");                              // it has ended
    Script::Call([] {
        CHECK(VectorRecordCount(LayerFileName(0)) == 5);
        relief = ReadWholeFile(ReliefFileName);
        CHECK(relief.size() > 100);
    });
    choose(undo);
    Script::Call([] {
        CHECK(VectorRecordCount(LayerFileName(0)) == 0);
        CHECK(ReadWholeFile(ReliefFileName) == relief);
    });
    run();
}
