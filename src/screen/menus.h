// The menu bar across the top, the side menu at the right and pop-up sub-menus, all from pages of the menu
// text file. A page holds 26 lines, each a text with its hot key and command; command 9900 + n opens page n.
// Modules call this header too, whatever folder they live in.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/screen_region.h"

constexpr int MenuPageCommand = 9900, FirstPopupPage = 51, HighestMenuPage = 69;
enum TMenuPage {                                      // those that code opens; data/menus.txt tells of all
    MainBarPage = 0, FilesPage = 2, FontEditorPage = 11, StraightScalePage = 12, CircularScalePage = 13, ScaleLabelsPage = 14,
    WizardPage = 15, ScannerPage = 17, SignPage = 20, ManyTextsPage = 21, PhotoPage = 23, CurvePage = 24, OutputPage = 26,
    MachinePage = 27, StampPage = 29, ReliefEditorPage = 44
};

struct TMenuLine {
    int command = 0;                                  // an empty line without one is a separator
    char hotKey = ' ';
    char tabPanel = ' ';                              // '0' stays out of the tab panel, '2' begins a row there
    std::string text;
};
bool LoadMenuTexts(std::string_view fileName);        // false: the menus stay as they are
std::vector<TMenuLine> ReadMenuPage(int page);        // 26 lines; those that the file lacks are empty
std::string MenuTextOfCommand(int command);           // of the first line with it
std::string_view CommandIcon(int command);            // its name's, or that of its button in the band
int CommandOfClick(int command, int mouseState);      // a middle click has a meaning of its own on a few; 0: nothing was chosen

void InitMenus();                                     // as the program starts with them
void RestoreMainScreen(int page);                     // side menu, tab panel and layer button; -1 without a menu
void RestoreMainScreenPicture(int page, std::string_view picture);
void DrawSidePanelMenus();                            // side menu and tab panel, as the layout has them

// --- menu bar ---
void LoadMenuBar(int page);                           // MainBarPage, WizardPage or ReliefEditorPage
void DrawMenuBar();
void SetMenuState(int state);                         // TMenuStateBits

// --- side menu; entries count from 0 ---
extern int SideMenuPage, SavedSideMenuPage;
extern bool TabPanelShown;                            // the tab panel is in use, not the side menu

void ReadSideMenu(int page);
void LoadSideMenu(int page);                          // 0 or less: empty
void DrawSideMenu();
void SetSideMenuMark(int index, bool available);
void SetSideMenuValue(int index, std::string_view value);                     // behind the colon of the entry's text
void SetSideMenuBitmap(int index, std::string_view bitmap, int width, int height);

// --- layer buttons at the right end of the menu bar ---
extern bool WLayerFilesUsed, PLayerFilesUsed;

void UpdateLayerButtons();                            // after the current layer changed
void DrawLayerFileButtons();
void DrawBusyButton(bool working);                    // also counts the time spent in commands
TScreenRegion ToolButtonRegion();                     // "G", a click there edits the layer's tool; not Used without room

// --- for the command input loop ---
void ChooseCommand(int command);                      // ends the wait; the command of a pop-up page asks which of its lines
void HandleMenuBarMouse();
void HandleSideMenuMouse();
bool ChooseByHotKey(int key);                         // Alt and a letter opens the menu bar's page; true when it was one
void UnhighlightSideMenu();
TScreenRegion SideMenuBox();                          // from the readout down to the last entry
