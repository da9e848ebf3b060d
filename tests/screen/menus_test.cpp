#include <doctest/doctest.h>

#include "screen/command_input.h"
#include "screen/tab_panel_menu.h"
#include "services/parameter_store.h"
#include "shell/main_loop.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "support/main_screen.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/widgets/button_bar.h"

namespace {

constexpr int MainPages[] = {2, 3, 4, 9, 5, 6, 16, 7, 8, 26, 19, 10, 22};      // in the order of the menu bar

bool OpensPopup(const TMenuLine& line) { return line.command >= MenuPageCommand + FirstPopupPage && line.command <= MenuPageCommand + HighestMenuPage; }

int Chosen()
{
    WaitForCommand();
    return CurrentCommand;
}

}  // namespace

TEST_CASE("the menu bar opens its pages, and their entries are picked with the mouse and by their letters")
{
    const TMainScreen screen;
    const auto bar = ReadMenuPage(0);
    int x = 20;
    for (size_t i = 0; i < std::size(MainPages); i++) {
        REQUIRE(bar[i].command == MenuPageCommand + MainPages[i]);
        auto page = ReadMenuPage(MainPages[i]);
        while (page.back().text.empty() || OpensPopup(page.back())) page.pop_back();
        for (const size_t line : {size_t(0), page.size() - 1}) {
            CAPTURE(page[line].text);
            Script::Click(x, 8);
            Script::Click(x + 40, 32 + 17 * int(line));
            CHECK(Chosen() == page[line].command);
        }
        Script::Call([&] { SendInput({.kind = InputEvent::Kind::KeyDown, .key = Key::Character, .character = bar[i].hotKey, .alt = true}); });
        Script::PressKeys(std::string(1, page[0].hotKey));
        CHECK(Chosen() == page[0].command);
        for (const auto& line : page) {                        // the letters work without the menu, too
            if (line.hotKey == ' ' || OpensPopup(line)) continue;
            CAPTURE(line.text);
            DisplayFlags = 0;                                  // with the arrows shown, 40 takes them away
            Script::PressKeys(std::string(1, line.hotKey));
            CHECK(Chosen() == line.command);
        }
        x += TextWidthDialogFont(bar[i].text) / 2 + 14 + TextWidthDialogFont(i + 1 < std::size(MainPages) ? bar[i + 1].text : "") / 2;
    }
}

TEST_CASE("every entry of a side menu is picked with the mouse")
{
    const TMainScreen screen(1);
    const auto clickLine = [](size_t line, MouseButton button = MouseButton::Left) {
        Script::Click(SideMenuBox().x1 + 60, SideMenuBox().y1 + 26 + 17 * int(line), button);
        return Chosen();
    };
    for (const int number : MainPages) {
        RestoreMainScreen(number);
        const auto page = ReadMenuPage(number);
        for (size_t line = 0; line < page.size(); line++) {
            if (page[line].text.empty() || OpensPopup(page[line])) continue;
            CAPTURE(page[line].text);
            DisplayFlags = 0;
            CHECK(clickLine(line) == page[line].command);
        }
    }
    RestoreMainScreen(2);
    CHECK(clickLine(0, MouseButton::Middle) == 39);            // "new drawing" has a choice behind the middle button
    SetSideMenuMark(0, false);
    CHECK(clickLine(0) == 0);
}

TEST_CASE("every entry of every menu has a picture")
{
    const TMainScreen screen;
    for (int page = 2; page <= HighestMenuPage; page++)
        for (const auto& line : ReadMenuPage(page)) {
            if (page == 15 || page == 44 || line.command == 0) continue;         // menu bars
            CAPTURE(page);
            CAPTURE(line.text);
            CHECK(HasNamedBitmap(CommandIcon(line.command)));
        }
}

TEST_CASE("a help note shows while the pointer rests, and goes when it leaves")
{
    const TMainScreen screen;
    auto settings = GetParam(ViewBlock);
    settings.HelpNoteDelay = 1;
    PutParam(ViewBlock, settings);
    const auto before = ScreenCanvas().PixelAt(100, 90);
    Script::MoveMouse(20, 8);
    Script::Call([] { Delay(150); });
    Script::Call([&] { CHECK(ScreenCanvas().PixelAt(100, 90) != before); });
    Script::MoveMouse(600, 500);
    Script::Call([&] { CHECK(ScreenCanvas().PixelAt(100, 90) == before); });
    Script::PressKeys("n");
    Chosen();
}

TEST_CASE("the tab panel offers the commands of its tab, those for a selection only while there is one")
{
    const TMainScreen screen;
    const auto& panel = TabPanelRegion;
    const auto cell = [&](int column, int row) { Script::Click(panel.x1 + 22 + 26 * column, panel.y1 + 42 + 32 * row); };
    cell(1, 0);                                                // the tab for drawing
    cell(0, 2);
    CHECK(Chosen() == 106);
    CHECK(SideMenuPage == 4);

    cell(0, 0);
    cell(1, 8);                                                // copies the selection into a layer
    cell(0, 2);
    CHECK(Chosen() == 38);
    SetSelectionActive(true);
    cell(1, 8);
    CHECK(Chosen() == 75);
    SetSelectionActive(false);

    cell(3, 0);                                                // the relief's tab opens its editor
    CHECK(Chosen() == 9944);
}

TEST_CASE("buttons, keys and clicks in the drawing become commands")
{
    const TMainScreen screen;
    const auto bar = [](int button, MouseButton mouse = MouseButton::Left) {
        const auto& region = BarButtonRegions[button];
        Script::Click(region.x1 + 10, region.y1 + 10, mouse);
        return Chosen();
    };
    CHECK(bar(BarSave) == 3113);
    CHECK(bar(BarSave, MouseButton::Middle) == 3114);
    CHECK(bar(BarParameter) == 1092);
    CHECK(bar(BarHelp, MouseButton::Middle) == 7901);

    const auto tab = [](int number) {
        const auto& region = StatusButtonRegions[number];
        Script::Click(region.x1 + 10, region.y1 + 10);
        return Chosen();
    };
    CHECK(tab(TabZoomIn) == 1107);
    CHECK(tab(TabStartPoints) == 40);
    CHECK(tab(TabStartPoints) == 1102);                        // a second click takes the arrows away

    Script::Click(RulerTopRegion.x1 + 300, RulerTopRegion.y1 + 5);
    CHECK(Chosen() == 1696);
    Script::Click(600, 500);
    CHECK(Chosen() == 41);
    Script::Click(600, 500, MouseButton::Middle);
    CHECK(Chosen() == 1698);
    Script::Click(600, 500, MouseButton::Right);               // there is nothing to edit
    Script::PressKeys("v");
    CHECK(Chosen() == 9948);
    ActiveModule = ModuleReliefEditor;
    Script::PressKeys("x");
    CHECK(Chosen() == CommandLeaveModule);
    ActiveModule = ModuleMain;
    LayerRecordCounts[0] = 5;
    Script::Click(600, 500, MouseButton::Right);
    CHECK(Chosen() == 45);
    LayerRecordCounts[0] = 0;

    CurrentCommand = 118;                                      // a rectangle: the next click draws another one
    Script::Click(600, 500);
    CHECK(Chosen() == 118);
    WaitMouseRelease();
    Script::PressKeys("\x1B");                                 // back to selecting
    Script::Click(600, 500);
    CHECK(Chosen() == 41);
}

TEST_CASE("after a look at a command's help the next click goes on with what the user did before")
{
    const TMainScreen screen;
    const auto& redraw = BarButtonRegions[BarRedraw];
    for (const auto& [module, mode] : {std::pair{ModuleMain, 118}, {ModuleReliefEditor, +CommandSelect}}) {
        ActiveModule = module;
        CurrentCommand = mode;
        Script::PressKey(Key::F9);
        Script::Click(redraw.x1 + 10, redraw.y1 + 10);
        Script::PressKeys("\x1B");                             // closes the help
        Script::Click(600, 500);
        CHECK(Chosen() == mode);
        WaitMouseRelease();
    }
    ActiveModule = ModuleMain;
}

TEST_CASE("a click on a 3-D view brings the drawing back and picks nothing")
{
    const TMainScreen screen;
    StoredViewValid = ViewOfOthers;
    RunCommand(CommandSelect);                                 // would wait for the user
    CHECK(StoredViewValid == ViewOfDrawing);
}

TEST_CASE("a window of another size has everything in its place")
{
    const struct { int width, height, layout; TScreenRegion tabPanel; int status; } cases[] = {
        {1024, 768, 3, {true, 847, 95, 1023, 767}, 772},
        {1280, 1024, 3, {true, 1103, 351, 1279, 1023}, 1028},
        {1280, 1301, 3, {true, 1103, 529, 1279, 1201}, 1028},
        {1280, 1024, 2, {true, 1103, 67, 1279, 1023}, 1028},
    };
    for (const auto& c : cases) {
        CAPTURE(c.height);
        const TMainScreen screen(c.layout, c.width, c.height);
        CHECK(TabPanelRegion.y1 == c.tabPanel.y1);
        CHECK(TabPanelRegion.y2 == c.tabPanel.y2);
        CHECK(TabPanelRegion.x1 == c.tabPanel.x1);
        CHECK(StatusLineWidth == c.status);
        CHECK(WorkLeft == 35);
        CHECK(WorkTop == 65);
    }
}

TEST_CASE("cursor keys choose no command, and Esc none of the icon under the pointer")
{
    const TMainScreen screen;
    Script::MoveMouse(TabPanelRegion.x1 + 48, TabPanelRegion.y1 + 106);
    for (const Key key : {Key::Left, Key::Right, Key::Up, Key::Down, Key::PageUp, Key::PageDown, Key::Home, Key::End}) Script::PressKey(key);
    Script::PressKeys("\x1B" "n");
    CHECK(Chosen() == 38);
    CHECK(Script::Done());
}

TEST_CASE("a line of a pop-up page opens it at the pointer")
{
    const TMainScreen screen;
    RestoreMainScreen(4);
    const auto keyOf = [](int page, int command) {
        const auto lines = ReadMenuPage(page);
        const auto line = std::ranges::find(lines, command, &TMenuLine::command);
        REQUIRE(line != lines.end());
        return line->hotKey;
    };
    Script::PressKeys(std::string{keyOf(4, 9951), keyOf(51, 97)});
    CHECK(Chosen() == 97);
}
