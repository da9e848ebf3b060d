#include "screen/module_screen.h"

#include "screen/menus.h"
#include "screen/screen_layout.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/widgets/calculator.h"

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
