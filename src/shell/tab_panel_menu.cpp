#include "shell/tab_panel_menu.h"

#include "shell/services/not_built.h"

constinit int MainMenuKind = 0;

void BuildMainMenuBar(int, bool) { NotBuilt("BuildMainMenuBar"); }
void BuildMenuForPage(int) { NotBuilt("BuildMenuForPage"); }
void DrawTabPanel() { NotBuilt("DrawTabPanel"); }
void RefreshMenuItemStates() { NotBuilt("RefreshMenuItemStates"); }
void InitTabPanelGeometry() { NotBuilt("InitTabPanelGeometry"); }
bool HandleMenuAreas() { NotBuilt("HandleMenuAreas"); return {}; }
void HandleTabPanelMouse() { NotBuilt("HandleTabPanelMouse"); }
void UpdateHoverHelp(THoverArea, int) { NotBuilt("UpdateHoverHelp"); }
void CloseHoverHelp() { NotBuilt("CloseHoverHelp"); }
