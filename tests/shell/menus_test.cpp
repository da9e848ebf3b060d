#include <doctest/doctest.h>

#include "platform/script.h"
#include "shell/command_input.h"
#include "shell/menus.h"
#include "shell/screen_layout.h"
#include "shell/services/folders.h"
#include "shell/tab_panel_menu.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int MainPages[] = {2, 3, 4, 9, 5, 6, 16, 7, 8, 26, 19, 10, 22};      // in the order of the menu bar

// The main screen as a user sees it, without a main loop behind it: what is chosen is looked at, not run.
struct TMainScreen {
    explicit TMainScreen(int layoutMode = 2)
    {
        static char name[] = "voxa";
        static char* arguments[] = {name, nullptr};
        int count = 1;
        Script::Start(1280, 1024);
        CreateMainWindow(count, arguments);
        REQUIRE(LoadMenuTexts(ProgramFolder + "Voxa.TXT"));
        GraphicMode = 2;
        MenuLayoutMode = layoutMode;
        ActiveModule = ModuleMain;
        MenuState = MenuBarAccepts | BarButtonsAccept | TabPanelMayBeBuilt;
        MainScreenActive = true;
        LoadColorScheme();
        ComputeScreenLayout();
        ZoomToExtents(PlateExtents);
        InitMenus();
    }
};

int Chosen()
{
    WaitForCommand();
    return CurrentCommand;
}

}  // namespace

TEST_CASE("every entry of the menu bar's pages can be picked, with the mouse and by its letters")
{
    const TMainScreen screen;
    const auto bar = ReadMenuPage(0);
    int x = 20;
    for (size_t i = 0; i < std::size(MainPages); i++) {
        REQUIRE(bar[i].command == MenuPageCommand + MainPages[i]);
        const auto page = ReadMenuPage(MainPages[i]);
        for (size_t line = 0; line < page.size(); line++) {
            if (page[line].text.empty()) continue;
            CAPTURE(page[line].text);
            DisplayFlags = 0;                                  // with the arrows shown, 40 takes them away
            Script::Click(x, 8);
            Script::Click(x + 40, 32 + 17 * int(line));
            CHECK(Chosen() == page[line].command);
            if (page[line].hotKey == ' ') continue;
            DisplayFlags = 0;
            Script::Call([&] { SendInput({.kind = InputEvent::Kind::KeyDown, .key = Key::Character, .character = bar[i].hotKey, .alt = true}); });
            Script::PressKeys(std::string(1, page[line].hotKey));
            CHECK(Chosen() == page[line].command);
        }
        x += TextWidthDialogFont(bar[i].text) / 2 + 14 + TextWidthDialogFont(i + 1 < std::size(MainPages) ? bar[i + 1].text : "") / 2;
    }
}
