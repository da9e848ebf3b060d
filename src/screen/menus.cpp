#include "screen/menus.h"

#include <algorithm>
#include <array>
#include <cctype>

#include "platform/clock.h"
#include "screen/tab_panel_menu.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/popup_window.h"
#include "ui/work_area.h"

constinit int SideMenuPage = 0, SavedSideMenuPage = 0;
constinit bool TabPanelShown = false;
constinit bool WLayerFilesUsed = false, PLayerFilesUsed = false;

// --- the menu text file ----------------------------------------------------------------------------

namespace {

constexpr size_t LineSize = 42, PageLines = 26;

std::string MenuTexts;                                // the file as it is: lines of 40 characters and CR LF

TMenuLine ReadMenuLine(size_t number)
{
    std::string line = number * LineSize < MenuTexts.size() ? MenuTexts.substr(number * LineSize, 40) : "";
    line.resize(40, ' ');
    return {
        .command = TextToInt(std::string_view(line).substr(36, 4)).value,
        .hotKey = char(std::toupper(uint8_t(line[35]))),
        .tabPanel = line[28],
        .text = TrimTrailingBlanks(std::string_view(line).substr(0, 18)),
    };
}

constexpr bool OpensPage(int command) { return command >= MenuPageCommand && command <= MenuPageCommand + HighestMenuPage; }
constexpr bool OpensPopup(int command) { return OpensPage(command) && command >= MenuPageCommand + FirstPopupPage; }

}  // namespace

bool LoadMenuTexts(std::string_view fileName)
{
    auto texts = ReadWholeFile(fileName);
    if (texts.empty()) return false;
    MenuTexts = std::move(texts);
    return true;
}

std::vector<TMenuLine> ReadMenuPage(int page)
{
    std::vector<TMenuLine> lines(PageLines);
    for (size_t i = 0; i < PageLines && page >= 0; i++) lines[i] = ReadMenuLine(size_t(page) * PageLines + i);
    return lines;
}

int CommandOfClick(int command, int button)
{
    if (button == MouseLeft) return command;
    if (button != MouseMiddle) return 0;
    switch (command) {
    case 38: return 39;
    case 618: return 627;
    case 3187: return 3188;
    case 8992: return 8993;
    default: return 0;
    }
}

std::string_view CommandIcon(int command)
{
    if (OpensPopup(command)) return CommandIcon(ReadMenuPage(command - MenuPageCommand)[0].command);
    return IconOfCommand(command);
}

std::string MenuTextOfCommand(int command)
{
    for (size_t i = 0; i * LineSize < MenuTexts.size(); i++)
        if (const auto line = ReadMenuLine(i); line.command == command) return line.text;
    return {};
}

// --- layer buttons ---------------------------------------------------------------------------------

namespace {

enum TLayerButton { BusyButton, ToolButton, WLayerButton, PLayerButton, LayerButtonCount };
constexpr int LayerButtonX[LayerButtonCount] = {25, 50, 76, 102};      // from the right edge

constinit int LayerButtonsShown = 0;                  // those that the menu bar leaves room for
constinit bool LayerHasPaths = false;
constinit uint32_t WorkingSince = 0;                  // 0: no command runs

void DrawLayerFileButton(TLayerButton button, std::string_view icon)
{
    if (button < LayerButtonsShown) DrawNamedBitmap(ScreenMaxX - LayerButtonX[button], 0, 25, 26, icon);
}

void PlaceLayerButtons(int barWidth)
{
    LayerButtonsShown = 0;
    while (LayerButtonsShown < LayerButtonCount && barWidth < ScreenMaxX - 33 - 25 * LayerButtonsShown) LayerButtonsShown++;
    const int left = LayerButtonsShown > 0 ? ScreenMaxX - LayerButtonX[LayerButtonsShown - 1] : ScreenMaxX;
    MenuBarRegion.x2 = left;
    ShadeLegendX = barWidth < left - 156 ? left - 142 : 0;
}

bool HoldsToolPaths(std::string_view file)
{
    if (VectorRecordCount(file) == 0) return false;
    auto in = OpenVectorFile(file);
    const auto block = NextBlock(in);
    const auto start = block.first(std::min<size_t>(block.size(), 1000));
    return std::ranges::any_of(start, [](const auto& r) {
        return r.kind == KindLine || r.kind == KindToolShape || r.kind == KindToolCorner || (r.kind >= KindToolPlunge && r.kind <= KindToolNumber);
    });
}

}  // namespace

void DrawLayerFileButtons()
{
    DrawLayerFileButton(ToolButton, LayerHasPaths ? "_LDGLayer3D" : "_LDGLayer2D");
    DrawLayerFileButton(WLayerButton, WLayerFilesUsed ? "_LDWLayer" : "_LDNotWLayer");
    DrawLayerFileButton(PLayerButton, PLayerFilesUsed ? "_LDPLayer" : "_LDNotPLayer");
}

void UpdateLayerButtons()
{
    UpdateLayerCount(CurrentLayer);
    LayerHasPaths = HoldsToolPaths(CurrentLayerFile());
    DrawLayerFileButtons();
}

void DrawBusyButton(bool working)
{
    DrawLayerFileButton(BusyButton, working ? "_LDAktion" : "_LDFrei");
    if (working) {
        WorkingSince = std::max(TickCount(), 1u);
    } else if (WorkingSince != 0) {
        auto settings = GetParam(GeneralBlock);
        if (settings.WorkMilliseconds > 2'073'600'000) settings.WorkMilliseconds = 0;
        settings.WorkMilliseconds = int32_t(uint32_t(settings.WorkMilliseconds) + TickCount() - WorkingSince);
        PutParam(GeneralBlock, settings);
        WorkingSince = 0;
    }
}

TScreenRegion ToolButtonRegion() { return {LayerButtonsShown > ToolButton, ScreenMaxX - 50, 0, ScreenMaxX - 25, 25}; }

// --- menu bar --------------------------------------------------------------------------------------

namespace {

struct TMenuBarEntry {
    int x = 0, width = 0;                             // of the text
    TMenuLine line;
};
std::vector<TMenuBarEntry> MenuBar;
constinit int MenuBarWidth = 0;
constinit bool NarrowMenuBar = false;                 // where the window has no room for more
constexpr int BarEntryMargin = 7;                     // left and right of each text

int BarTextWidth(std::string_view text) { return NarrowMenuBar ? TextWidthNarrow(text) : TextWidthDialogFont(text); }

void DrawMenuBarEntry(const TMenuBarEntry& entry, bool highlighted)
{
    const bool accepts = MenuState & MenuBarAccepts;
    if (highlighted) FillRectRGB(entry.x - BarEntryMargin, 1, entry.x + entry.width + BarEntryMargin - 1, 16, ColorOfIndex(ColorBlack));
    SetDrawMode(CopyMode, highlighted ? ColorWhite : accepts ? ColorBlack : ColorGrey);
    if (NarrowMenuBar) DrawTextDialogNarrow(entry.x, 3, entry.line.text);
    else DrawTextDialogFont(entry.x, 3, entry.line.text);
    if (accepts) UnderlineHotKey(entry.x, 15, entry.line.text, entry.line.hotKey, BarTextWidth);
}

void PlaceMenuBarEntries()
{
    MenuBarWidth = 3;
    for (auto& entry : MenuBar) {
        entry.x = MenuBarWidth + BarEntryMargin;
        entry.width = BarTextWidth(entry.line.text);
        MenuBarWidth = entry.x + entry.width + BarEntryMargin;
    }
}

int MenuBarEntryAt(int x, int y)                      // -1: none
{
    if (!MenuBarRegion.Contains(x, y)) return -1;
    for (size_t i = 0; i < MenuBar.size(); i++)
        if (x >= MenuBar[i].x - BarEntryMargin && x < MenuBar[i].x + MenuBar[i].width + BarEntryMargin) return int(i);
    return -1;
}

void ShowMenuFileSubMenu(int x, int y, int page)
{
    CurrentCommand = 0;
    auto lines = ReadMenuPage(page);
    while (!lines.empty() && lines.back().text.empty()) lines.pop_back();
    if (lines.empty()) return;

    TPopupMenuRecord menu{.X = x, .Y = y, .Draggable = false, .FrameKind = 20};
    for (const auto& line : lines) {
        if (line.text.empty()) menu.Entries.push_back({std::string(MenuSeparator)});
        else menu.Entries.push_back({line.text + (OpensPopup(line.command) ? " ..." : ""), std::string(CommandIcon(line.command)), EntryMarked, line.hotKey});
    }
    if (const int chosen = ShowPopupMenuEx(menu, 17, MenuClosesOnAnyClick, 0, 4); chosen > 0) ChooseCommand(lines[chosen - 1].command);
}

// Opens the entry's page as a pop-up or in the side menu, as the layout has it.
void OpenMenuBarEntry(int index)
{
    const auto& entry = MenuBar[index];
    const int command = entry.line.command;
    if (!OpensPage(command)) return ChooseCommand(command);

    const int page = command - MenuPageCommand;
    if (page != SideMenuPage) RestoreMainScreen(page);
    DrawMenuBar();
    DrawMenuBarEntry(entry, true);
    if (MenuLayoutMode == TabPanelAlone) ShowMenuFileSubMenu(entry.x - BarEntryMargin, 20, page);
}

}  // namespace

void LoadMenuBar(int page)
{
    HideSoftCursor();
    FillRectRGB(0, 0, MenuBarWidth, 16, ColorScheme.Button);
    MenuBar.clear();
    for (auto& line : ReadMenuPage(page))
        if (!line.text.empty() && MenuBar.size() < 24) MenuBar.push_back({.line = std::move(line)});
    NarrowMenuBar = false;
    PlaceMenuBarEntries();
    NarrowMenuBar = MenuBarWidth > ScreenMaxX - 110;
    if (NarrowMenuBar) PlaceMenuBarEntries();
    PlaceLayerButtons(MenuBarWidth);
    DrawMenuBar();
    DrawBusyButton(false);
    DrawLayerFileButtons();
}

void DrawMenuBar()
{
    HideSoftCursor();
    FillRectRGB(0, 0, MenuBarWidth, 16, ColorScheme.Button);
    for (const auto& entry : MenuBar) DrawMenuBarEntry(entry, false);
}

void SetMenuState(int state)
{
    if (state == MenuState) return;
    MenuState = state;
    DrawMenuBar();
    RestoreButtonBar();
}

void ChooseCommand(int command)
{
    if (OpensPopup(command)) return ShowMenuFileSubMenu(MouseX - 20, MouseY - 10, command - MenuPageCommand);
    CurrentCommand = command;
    CommandReady = true;
}

void HandleMenuBarMouse()
{
    if (!(MenuState & MenuBarAccepts)) return;
    int index = MenuBarEntryAt(MouseX, MouseY);
    if (MouseState() != MouseLeft || index < 0) return UpdateHoverHelp(HoverMenuBar, 7907);
    CloseHoverHelp();

    // A click that closes one menu on another entry opens that one.
    for (int opened = -1; index >= 0 && index != opened && !CommandReady;) {
        opened = index;
        OpenMenuBarEntry(index);
        if (MenuLayoutMode != TabPanelAlone) break;
        index = MenuBarEntryAt(MouseX, MouseY);
    }
    WaitMouseRelease();
    if (MenuLayoutMode == TabPanelAlone) DrawMenuBar();           // in the other layouts the mark shows whose page the side menu has
}

// --- side menu -------------------------------------------------------------------------------------

namespace {

struct TSideMenuEntry {
    TMenuLine line;
    bool available = true;
    std::string value = {};                           // behind the text's colon
    std::string bitmap = {};
    int bitmapWidth = 0, bitmapHeight = 0;
};
std::vector<TSideMenuEntry> SideMenu;                 // up to the last one with a text
constinit int HighlightedEntry = -1;

constexpr int RowHeight = 17;
int RowTop(int index) { return ReadoutTop + 20 + RowHeight * index; }     // the readout ends above
constexpr bool Exists(int index, size_t count) { return index >= 0 && index < int(count); }

bool SideMenuIsDrawn() { return MenuLayoutMode != TabPanelAlone || !MainScreenActive; }

void DrawEntryValue(const TSideMenuEntry& entry, int y)
{
    const int right = ScreenMaxX - 8;
    if (!entry.bitmap.empty()) {
        DrawNamedBitmap(right + 5 - entry.bitmapWidth, y + (RowHeight - entry.bitmapHeight) / 2, entry.bitmapWidth, entry.bitmapHeight, entry.bitmap);
        return;
    }
    DrawTextDialogFont(right - TextWidthDialogFont(entry.value), y + 3, entry.value);
}

int EntryTextColor(const TSideMenuEntry& entry, bool highlighted)
{
    if (!entry.available) return 7;
    if (highlighted || entry.line.command == 0) return ColorWhite;
    return OpensPage(entry.line.command) ? 1 : ColorBlack;
}

void DrawSideMenuEntry(int index, bool highlighted)
{
    const auto& entry = SideMenu[index];
    const int y = RowTop(index), left = SidePanelX + 3, right = ScreenMaxX - 3;
    HideSoftCursor();
    if (highlighted) DrawShadedBar(left, y, right);
    else FillRectRGB(left, y, right, y + RowHeight - 1, ColorScheme.PanelBase);
    if (entry.line.text.empty()) return DrawEngravedHLine(left, y + 8, right);

    DrawNamedBitmap(SidePanelX + 5, y, 16, 16, CommandIcon(entry.line.command), entry.available ? 255 : 90);
    SetDrawMode(CopyMode, EntryTextColor(entry, highlighted));
    DrawTextDialogFont(SidePanelX + 26, y + 3, entry.line.text);
    UnderlineHotKey(SidePanelX + 26, y + 14, entry.line.text, entry.line.hotKey, TextWidthDialogFont);
    DrawEntryValue(entry, y);
}

void RedrawSideMenuEntry(int index)
{
    if (SideMenuIsDrawn()) DrawSideMenuEntry(index, index == HighlightedEntry);
}

void ClearSideMenuArea()
{
    if (SideMenu.empty() || !SideMenuIsDrawn()) return;
    HideSoftCursor();
    FillRectRGB(SidePanelX + 1, RowTop(0), ScreenMaxX, RowTop(int(SideMenu.size())) + 4, ColorScheme.Button);
}

void SetSideMenuEntry(int index, TSideMenuEntry entry)
{
    SideMenu[index] = std::move(entry);
    RedrawSideMenuEntry(index);
}

// The text up to its colon; a text without one gives way after 9 characters.
TSideMenuEntry WithoutValue(int index)
{
    const auto& entry = SideMenu[index];
    TSideMenuEntry cleared{.line = entry.line, .available = entry.available};
    auto& text = cleared.line.text;
    if (const auto colon = text.find(':'); colon != text.npos) text.resize(colon + 1);
    else text.resize(std::min<size_t>(text.size(), 9));
    return cleared;
}

}  // namespace

void ReadSideMenu(int page)
{
    SideMenu.clear();
    for (auto& line : ReadMenuPage(page)) SideMenu.push_back({.line = std::move(line)});
    while (!SideMenu.empty() && SideMenu.back().line.text.empty()) SideMenu.pop_back();
    SideMenuPage = page;
}

void LoadSideMenu(int page)
{
    ClearSideMenuArea();
    HighlightedEntry = -1;
    CurrentCommand = 0;
    if (page > 0) ReadSideMenu(page);
    else SideMenu.clear();
}

void DrawSideMenu()
{
    if (!SideMenuIsDrawn() || SideMenu.empty()) return;
    HideSoftCursor();
    DrawWindowBox(SidePanelX, RowTop(0) - 1, ScreenMaxX - 1, RowTop(int(SideMenu.size())) + 1, "", BoxHighlight);
    for (int i = 0; i < int(SideMenu.size()); i++) DrawSideMenuEntry(i, i == HighlightedEntry);
    TabPanelShown = false;
}

void SetSideMenuMark(int index, bool available)
{
    if (!Exists(index, SideMenu.size())) return;
    SideMenu[index].available = available;
    RedrawSideMenuEntry(index);
}

void SetSideMenuValue(int index, std::string_view value)
{
    if (!Exists(index, SideMenu.size())) return;
    auto entry = WithoutValue(index);
    entry.value = value.substr(0, 12);
    SetSideMenuEntry(index, std::move(entry));
}

void SetSideMenuBitmap(int index, std::string_view bitmap, int width, int height)
{
    if (!Exists(index, SideMenu.size())) return;
    auto entry = WithoutValue(index);
    entry.bitmap = bitmap;
    entry.bitmapWidth = width;
    entry.bitmapHeight = height;
    SetSideMenuEntry(index, std::move(entry));
}

void UnhighlightSideMenu()
{
    const int index = HighlightedEntry;
    HighlightedEntry = -1;
    if (Exists(index, SideMenu.size())) RedrawSideMenuEntry(index);
}

TScreenRegion SideMenuBox()
{
    auto box = SideMenuRegion;
    box.y2 = RowTop(int(SideMenu.size())) + 1;
    box.Used = !SideMenu.empty();
    return box;
}

void HandleSideMenuMouse()
{
    const int index = std::clamp((MouseY - RowTop(0)) / RowHeight, 0, int(SideMenu.size()) - 1);
    if (SideMenu.empty() || MouseY < RowTop(0)) return;
    const auto& entry = SideMenu[index];
    UpdateHoverHelp(HoverSideMenu, entry.line.command);
    if (index != HighlightedEntry) {
        UnhighlightSideMenu();
        HighlightedEntry = entry.line.text.empty() ? -1 : index;
        if (HighlightedEntry >= 0) RedrawSideMenuEntry(index);
    }

    const int command = CommandOfClick(entry.line.command, MouseState());
    if (command == 0) return;
    ChooseCommand(entry.available ? command : 0);
    WaitMouseRelease();
}

bool ChooseByHotKey(int key)
{
    if (key & 128) {
        const auto entry = std::ranges::find(MenuBar, char(key & 127), [](const auto& e) { return e.line.hotKey; });
        if (entry == MenuBar.end() || !(MenuState & MenuBarAccepts)) return false;
        OpenMenuBarEntry(int(entry - MenuBar.begin()));
        if (MenuLayoutMode == TabPanelAlone) DrawMenuBar();
        return true;
    }
    const auto entry = std::ranges::find(SideMenu, char(key), [](const auto& e) { return e.line.hotKey; });
    if (key == ' ' || entry == SideMenu.end()) return false;
    ChooseCommand(entry->available ? entry->line.command : 0);
    return true;
}

// --- the whole -------------------------------------------------------------------------------------

// The menu that is in use is drawn last, where the two overlap.
void DrawSidePanelMenus()
{
    const bool panelLast = MenuLayoutMode == SideMenuAndTabPanel && TabPanelShown && MainScreenActive;
    if (panelLast) DrawSideMenu();
    DrawTabPanel();
    if (!panelLast) DrawSideMenu();
}

void RestoreMainScreen(int page)
{
    LoadSideMenu(page);
    BuildMenuForPage(page);
    DrawSidePanelMenus();
    CurrentCommand = 0;
    DrawLayerButton(CurrentLayer, false);
}

void RestoreMainScreenPicture(int page, std::string_view picture)
{
    LoadSideMenu(page);
    BuildMenuForPage(page);
    DrawTabPanel();
    if (!MainScreenActive) {
        if (!picture.empty()) DrawDialogPicture(picture, SidePanelX + 4, ScreenMaxY - 202, 170, 200);
        DrawSideMenu();
    }
    CurrentCommand = 0;
    DrawLayerButton(CurrentLayer, false);
}

void InitMenus()
{
    RestoreMainScreen(-1);
    LoadMenuBar(MainBarPage);
    RestoreMainScreen(FilesPage);
}
