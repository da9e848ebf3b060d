#include <QApplication>
#include <QWidget>
#include <algorithm>

#include "platform/picture.h"
#include "program/user.h"
#include "relief/reliefs.h"
#include "screen/menus.h"
#include "services/vector_arrays.h"
#include "store/object_properties.h"
#include "store/selection.h"
#include "ui/widgets/status_line.h"

namespace {

struct TReliefUser : TProgramUser {
    void press(std::string_view keys) const
    {
        Script::PressKeys(keys);
        waitForButtons();
    }
    void undoKey() const
    {
        Script::Call([] { PushKey('Z' - 64); });
        waitForButtons();
    }
    static int highest() { return ReadCurrentReliefHeader().RawMax; }
};

}  // namespace

TEST_CASE_FIXTURE(TReliefUser, "the editor changes the relief once for each command, and the undo key takes it back")
{
    auto slope = GridOf(41, 41, [](int column, int) { return 10 * column; });
    SaveWorkGrid(slope, "HANG.HRL");
    choose(ReliefEditor);
    choose(OpenRelief);
    press("HANG.HRL\r");
    Script::Call([] { CHECK(highest() == 400); });
    choose(RemoveSlope);
    Script::Call([] { CHECK(highest() == 200); });
    choose(UndoReliefStep);
    Script::Click(500, 500);                  // runs nothing again
    waitForButtons();
    Script::Call([] { CHECK(highest() == 400); });
    choose(RedoRelief);
    Script::Call([] { CHECK(highest() == 200); });
    undoKey();
    Script::Call([] { CHECK(highest() == 400); });
    choose(CommandLeaveModule);
    Script::Call([] {
        CHECK(ActiveModule == ModuleMain);
        CHECK(SideMenuPage == 2);
        CHECK(GraphicMode == 2);
    });
    run();
}

TEST_CASE_FIXTURE(TReliefUser, "the title bar follows the relief")
{
    constexpr int turnLeft = 4;
    auto narrow = GridOf(21, 41, [](int, int) { return 100; });
    SaveWorkGrid(narrow, "HANG.HRL");
    const auto expect = [](const char* title) {
        Script::Call([title] {
            const auto windows = QApplication::topLevelWidgets();
            CHECK(std::ranges::any_of(windows, [=](const QWidget* window) { return window->windowTitle().endsWith(title); }));
        });
    };
    choose(ReliefEditor);
    expect("Voxa 8.204");
    choose(OpenRelief);
    press("HANG.HRL\r");
    expect(" - {20.000mm x 40.000mm} - \"HANG\"");
    choose(MirrorOrTurnRelief);
    pick(turnLeft);
    expect(" - {40.000mm x 20.000mm} - \"HANG\"");
    press("\x1B");
    choose(UndoReliefStep);
    expect(" - {20.000mm x 40.000mm} - \"HANG\"");
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TReliefUser, "undo in the editor's menu takes back an object with what it did to the relief")
{
    static int ground;
    ground = 0;
    SUBCASE("from a blank relief") {}
    SUBCASE("from one that was opened, which stays") { ground = 300; }
    auto flat = GridOf(41, 41, [](int, int) { return ground; });
    SaveWorkGrid(flat, ReliefFileName);
    WriteVectorFile("Layer0.TMP", TVectorArray{{KindContour, 5, 5}, {KindPoint, 15, 5}, {KindPoint, 15, 15}, {KindPoint, 5, 15}, {KindPoint, 5, 5}});
    SelectWholeCurrentLayer();
    choose(ReliefEditor);
    Script::Call([] { AutomarkOn = true; });
    choose(NewBorderPlane);
    pick(7);                                  // creates it
    const auto expect = [](bool there) {
        Script::Call([there] {
            CHECK((VectorRecordCount(LayerFileName(ReliefObjectLayer)) > 0) == there);
            CHECK((highest() > ground) == there);
            CHECK(highest() >= ground);
        });
    };
    expect(true);
    choose(UndoReliefStep);
    expect(false);
    choose(RedoRelief);
    expect(true);
    Script::Call([] { AutomarkOn = false; });
    run();
}

TEST_CASE_FIXTURE(TReliefUser, "selected objects go back to their layer when the editor opens, and only they")
{
    static const std::string objects = LayerFileName(ReliefObjectLayer);
    const TVectorArray dome{{KindContour, 5, 5, ObjectNumberInZ(0, 1)}, {KindPoint, 15, 5}, {KindPoint, 15, 15}, {KindPoint, 5, 5}};
    auto layer = dome;
    layer.insert(layer.begin(), {{KindContour, 20, 20}, {KindPoint, 30, 20}});
    REQUIRE(WriteObjectProperties(1, "BALLFL 2 0 1 1 0.5 10 10 5 5 4"));
    REQUIRE(WriteVectorFile(objects, layer));
    CurrentLayer = ReliefObjectLayer;
    SelectWholeCurrentLayer();
    choose(ReliefEditor);
    Script::Call([] {
        CHECK(VectorRecordCount(objects) == 4);
        CHECK(VectorRecordCount("VekArZw.TMP") == 2);
    });
    choose(CommandLeaveModule);
    Script::Call([] {
        CHECK(VectorRecordCount(objects) == 4);
        CHECK(VectorRecordCount("VekAR1.TMP") == 2);
    });
    run();
}

TEST_CASE_FIXTURE(TReliefUser, "level curves come along into the drawing, and closing the window ends editor and program")
{
    auto pyramid = Pyramid();
    SaveWorkGrid(pyramid, ReliefFileName);
    choose(ReliefOfDrawing);
    choose(ReliefOutline);
    Script::PressKey(Key::F1);
    choose(BackToDrawing);
    Script::Call([] {
        CHECK(ActiveModule == ModuleMain);
        CHECK(SelectionActive);
        CHECK(VectorRecordCount("VekAR1.TMP") >= 5);
    });
    choose(PaintRelief);
    run();
    CHECK(ActiveModule == ModuleMain);
}

TEST_CASE_FIXTURE(TReliefUser, "a picture that is loaded as the background shows behind the drawing")
{
    TCanvas picture(200, 100);
    picture.Fill({0, 0, 100, 100}, 0x000000);
    picture.Fill({100, 0, 150, 100}, 0x282828);       // lighter tones fade to white
    SaveCanvas("FOTO.GIF", picture);
    choose(BackgroundPicture);
    pick(1);
    press("FOTO.GIF\r");
    press("\x1B");                            // its size stays 100 mm
    Script::Call([] {
        CHECK(TReliefScreen::brightnessAt(22, 22) + 40 < TReliefScreen::brightnessAt(62, 22));
        CHECK(TReliefScreen::brightnessAt(62, 22) + 40 < TReliefScreen::brightnessAt(87, 22));
    });
    run();
}

TEST_CASE_FIXTURE(TReliefUser, "a command that is cancelled leaves the relief and the editor as they were")
{
    auto pyramid = Pyramid();
    SaveWorkGrid(pyramid, ReliefFileName);
    choose(ReliefEditor);
    for (const int command : {11, 1002, 1115, 1116, 1201, 1709, 1710, 1711, 1712, 1713, 1715, 1718, 1719, 1720, 1738, 1739, 1740, 1741, 1746, 1747,
                              1749, 1750, 1751, 1752, 1756, 1762, 1765, 1767, 1778, 1780, 1781, 1782, 1783, 1786, 1789, 1802, 1806, 1813, 3302, 3306}) {
        choose(command);
        press("\x1B");
        Script::Call([command] {
            CAPTURE(command);
            CHECK(CurrentCommand != command);
            CHECK(ActiveModule == ModuleReliefEditor);
            CHECK(TReliefScreen::relief().cells == Pyramid().cells);
        });
    }
    run();
}
