// The main menu as a panel of icons: five tabs, and below them the commands of the chosen tab's menu pages.
#pragma once

extern int MainMenuKind;                              // the group of pages built last

void BuildMainMenuBar(int group, bool withSideMenu);  // fills the panel; a tab chosen by the user brings its side menu
void BuildMenuForPage(int page);
void DrawTabPanel();
void RefreshMenuItemStates();                         // after the selection changed
void InitTabPanelGeometry();

bool HandleMenuAreas();                               // true: the pointer is over side menu or tab panel
void HandleTabPanelMouse();

enum THoverArea { HoverNone, HoverMenuBar, HoverSideMenu, HoverTabPanel };
void UpdateHoverHelp(THoverArea area, int topic);     // a help note, once the pointer has rested there
void CloseHoverHelp();
