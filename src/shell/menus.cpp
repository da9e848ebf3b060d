#include "shell/menus.h"

#include "shell/services/not_built.h"

constinit int SideMenuPage = 0, SavedSideMenuPage = 0;
constinit bool TabPanelShown = false;
constinit bool WLayerFilesUsed = false, PLayerFilesUsed = false;

bool OpenMenuTexts(std::string_view) { NotBuilt("OpenMenuTexts"); return {}; }
std::vector<TMenuLine> ReadMenuPage(int) { NotBuilt("ReadMenuPage"); return {}; }
std::string MenuTextOfCommand(int) { NotBuilt("MenuTextOfCommand"); return {}; }
std::string CommandIconName(int) { NotBuilt("CommandIconName"); return {}; }
void LoadMenuBar(int) { NotBuilt("LoadMenuBar"); }
void DrawMenuBar() { NotBuilt("DrawMenuBar"); }
void SetMenuState(int) { NotBuilt("SetMenuState"); }
void ReadSideMenu(int) { NotBuilt("ReadSideMenu"); }
void LoadSideMenu(int) { NotBuilt("LoadSideMenu"); }
void DrawSideMenu() { NotBuilt("DrawSideMenu"); }
void DrawSideMenuEntry(int, bool) { NotBuilt("DrawSideMenuEntry"); }
void SetSideMenuMark(int, bool) { NotBuilt("SetSideMenuMark"); }
void SetSideMenuValue(int, std::string_view) { NotBuilt("SetSideMenuValue"); }
void SetSideMenuValueColored(int, std::string_view, int) { NotBuilt("SetSideMenuValueColored"); }
void SetSideMenuBitmap(int, std::string_view, int, int) { NotBuilt("SetSideMenuBitmap"); }
void RestoreMainScreen(int) { NotBuilt("RestoreMainScreen"); }
void RestoreMainScreenPicture(int, std::string_view) { NotBuilt("RestoreMainScreenPicture"); }
bool ShowMenuFileSubMenu(int, int) { NotBuilt("ShowMenuFileSubMenu"); return {}; }
void UpdateLayerButtons() { NotBuilt("UpdateLayerButtons"); }
void DrawBusyButton(bool) { NotBuilt("DrawBusyButton"); }
void DrawWLayerButton() { NotBuilt("DrawWLayerButton"); }
void OpenHelpMenu() { NotBuilt("OpenHelpMenu"); }
void PrepareMenus() { NotBuilt("PrepareMenus"); }
void HandleMenuBarMouse() { NotBuilt("HandleMenuBarMouse"); }
void HandleSideMenuMouse() { NotBuilt("HandleSideMenuMouse"); }
bool HotKeyToPointer(int) { NotBuilt("HotKeyToPointer"); return {}; }
void UnhighlightSideMenu() { NotBuilt("UnhighlightSideMenu"); }
int SideMenuBottom() { NotBuilt("SideMenuBottom"); return {}; }
