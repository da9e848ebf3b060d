#include "screen/module_screen.h"

#include "screen/menus.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/widgets/button_bar.h"

TModuleScreen::TModuleScreen(TActiveModule module, bool keepsSelection) : pageBefore(SideMenuPage)
{
    if (!keepsSelection) ReturnSelectionToLayer();
    MainScreenActive = false;
    ActiveModule = module;
    SetMenuState(BarButtonsAccept);
}

TModuleScreen::~TModuleScreen()
{
    MainScreenActive = true;
    ActiveModule = ModuleMain;
    ButtonBarMode = MainButtons;
    SetMenuState(MenuBarAccepts | BarButtonsAccept | TabPanelMayBeBuilt);
    RestoreMainScreen(pageBefore);
    RedrawInMode(ModeDrawing);
}
