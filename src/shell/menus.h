// The menu bar across the top, the side menu at the right and pop-up sub-menus, all from pages of the menu
// text file. A page holds 26 lines, each a text with its hot key and command; command 9900 + n opens page n.
// Modules with loops of their own call this header too, from any room.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

constexpr int MenuPageCommand = 9900;

struct TMenuLine {
    int command = 0;                                  // 0: a separator when the text is empty too
    char hotKey = ' ';
    char tabPanel = ' ';                              // '0' stays out of the tab panel, '2' and '3' begin a row there
    std::string text;
};
bool OpenMenuTexts(std::string_view fileName);        // false: the menus stay as they are
std::vector<TMenuLine> ReadMenuPage(int page);        // 26 lines; those that the file lacks are empty
std::string MenuTextOfCommand(int command);           // of the first line with it
std::string CommandIconName(int command);

// --- menu bar ---
extern int SideMenuPage, SavedSideMenuPage;
extern bool TabPanelShown;                            // the tab panel lies over the side menu
extern bool WLayerFilesUsed, PLayerFilesUsed;

void LoadMenuBar(int page);                           // 0 main, 15 relief wizard, 44 relief editor
void DrawMenuBar();
void SetMenuState(int state);                         // TMenuStateBits

// --- side menu; entries count from 0 ---
void ReadSideMenu(int page);
void LoadSideMenu(int page);                          // 0 or less: empty
void DrawSideMenu();
void DrawSideMenuEntry(int index, bool highlighted);
void SetSideMenuMark(int index, bool available);
void SetSideMenuValue(int index, std::string_view value);                     // behind the colon of the entry's text
void SetSideMenuValueColored(int index, std::string_view value, int colorIndex);
void SetSideMenuBitmap(int index, std::string_view bitmap, int width, int height);

void RestoreMainScreen(int page);                     // side menu, tab panel and layer button, -1 without a menu
void RestoreMainScreenPicture(int page, std::string_view picture);
bool ShowMenuFileSubMenu(int x, int page);            // true: CurrentCommand was chosen

// --- layer buttons at the right end of the menu bar ---
void UpdateLayerButtons();
void DrawBusyButton(bool working);                    // also counts the time spent in commands
void DrawWLayerButton();

void OpenHelpMenu();
void PrepareMenus();

// --- for the command input loop ---
void HandleMenuBarMouse();
void HandleSideMenuMouse();
bool HotKeyToPointer(int key);                        // true: the pointer stands on the entry and clicks it
void UnhighlightSideMenu();
int SideMenuBottom();                                 // last row of pixels
