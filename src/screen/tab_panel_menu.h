// The main menu as a panel of icons: five tabs, and below them the commands of the chosen tab's menu pages.
#pragma once

extern int MainMenuKind;                              // the group of pages in the panel

void BuildMainMenuBar(int group);                     // fills the panel; draws nothing. Only while MenuState allows it
void BuildMenuForPage(int page);                      // with the group that the page belongs to
void DrawTabPanel();
void RefreshMenuItemStates();                         // after the selection changed

bool HandleMenuAreas();                               // true: the pointer is over side menu or tab panel

enum THoverArea { HoverNone, HoverMenuBar, HoverSideMenu, HoverTabPanel };
void UpdateHoverHelp(THoverArea area, int topic);     // a help note, once the pointer has rested there
void CloseHoverHelp();
