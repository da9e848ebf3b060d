#include "screen/module_screen.h"

#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/screen_layout.h"
#include "services/error_reporter.h"
#include "services/quiet_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_caption.h"

TModuleScreen::TModuleScreen(TActiveModule module, TButtonBarMode buttons, TModuleSelection selection, bool withMenus)
    : parks(selection == SelectionWaits)
{
    SavedSideMenuPage = SideMenuPage;         // a tab that is clicked in the module leads to another one
    if (parks) ParkSelection();
    if (selection == SelectionReturns) ReturnSelectionToLayer();
    ActiveModule = module;
    ButtonBarMode = buttons;
    MainScreenActive = withMenus;
    if (buttons == ZoomButtons) ResetViewRectangles();     // it has no use for layers
    if (!withMenus) SetMenuState(BarButtonsAccept);
    DrawButtonBar();
}

TModuleScreen::~TModuleScreen()
{
    const int command = CurrentCommand == CommandExit ? CommandExit : 0;
    ActiveModule = ModuleMain;
    if (parks) RestoreParkedSelection();
    ButtonBarMode = MainButtons;
    MainScreenActive = true;
    MenuState = MenuBarAccepts | BarButtonsAccept | TabPanelMayBeBuilt;
    ApplyScreenLayout();
    LoadMenuBar(MainBarPage);
    RestoreMainScreen(SavedSideMenuPage);
    RestoreButtonBar();
    RedrawInMode(ModeDrawing);
    UpdateMainCaption();
    CurrentCommand = command;
}

bool LeadsBack(int command) { return command == MenuPageCommand || command >= CommandLeaveModule; }

void RunModuleLoop(const TModuleLoop& loop)
{
    do {
        CurrentCommand = 0;                   // or a click into the work area would run the last one again
        loop.prepare();
        WaitForCommand();
        if (loop.ends(CurrentCommand)) return;
        ErrorCode = IoErrorCode = 0;          // Esc has set one
        RunWithinMemory([&] { loop.run(CurrentCommand); });
        ReportAndForgetError();
        loop.keepSettings();
        loop.release();
        UiInterrupt = 0;
    } while (!loop.ends(CurrentCommand));
}
