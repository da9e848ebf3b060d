#include "screen/tab_panel_menu.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "platform/clock.h"
#include "screen/menus.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/popup_window.h"
#include "ui/work_area.h"

constinit int MainMenuKind = 0;

// --- what the panel holds --------------------------------------------------------------------------

namespace {

constexpr int Columns = 6, Rows = 20, CellWidth = 26, RowHeight = 32;

struct TMenuItem {
    std::string text;
    int command = 0;                                  // 0: an empty cell
    bool needsSelection = false;
};
struct TRowHead {                                     // what stands above a row
    bool line = false;
    std::string caption = {};
};

constexpr int NoCell = -1;                            // cells count from 0, the first row holds the tabs

std::vector<TMenuItem> Items;                         // from the first row below the tabs
constinit int HoveredCell = NoCell;
std::array<TRowHead, Rows + 2> RowHeads;

struct TTab {
    int text, command;                                // command is its first page
    std::string_view icon;
};
constexpr TTab Tabs[] = {
    {692, 2, "Oeffnen"},
    {693, 4, "Linie"},
    {695, 7, "Fraesweg"},
    {697, 44, "Relief"},
    {696, 48, "PaintObjekt"},
};
constexpr int TabCount = int(std::size(Tabs));

// The pages of a group, each with a caption while the panel is high enough for captions.
struct TGroupPage { int page; int caption; };
struct TGroup {
    int kind, captionHeight;                          // shown from this many pixels on
    std::initializer_list<TGroupPage> pages;
};
constexpr TGroup Groups[] = {
    {2, 470, {{2, 692}, {3, 2399}, {10, 0}}},
    {4, 665, {{4, 693}, {9, 2885}, {5, 2831}, {6, 694}}},
    {7, 470, {{7, 1694}, {8, 695}}},
    {44, 470, {{45, 3937}, {46, 3938}, {47, 3939}}},
    {48, 470, {{48, 696}, {49, 0}, {50, 0}}},
};

int GroupOfPage(int page)
{
    if (page >= 44 && page <= 47) return 44;
    for (const auto& group : Groups)
        for (const auto& member : group.pages)
            if (member.page == page) return group.kind;
    return page;                                      // a module's own page
}

const TTab* SelectedTab()
{
    const auto tab = std::ranges::find_if(Tabs, [](const TTab& t) { return GroupOfPage(t.command) == MainMenuKind; });
    return tab == std::end(Tabs) ? nullptr : tab;
}

std::string TabTitle()
{
    const auto* tab = SelectedTab();
    const auto title = tab ? GetProgramText(tab->text, -19) : MenuTextOfCommand(MenuPageCommand + MainMenuKind);
    return title.empty() ? title : "[" + title + "]";
}

int CurrentRow() { return int(Items.size()) / Columns; }

void PadRow()
{
    while (Items.size() % Columns != 0) Items.emplace_back();
}

void AddPage(int page)
{
    bool lastWasEmpty = false;
    for (const auto& line : ReadMenuPage(page)) {
        if (line.tabPanel == '0') continue;
        if (line.tabPanel == '2' || line.tabPanel == '3') PadRow();
        const bool empty = line.text.empty();
        if (!empty) Items.push_back({line.text, line.command, CommandHas(line.command, GreyedWithoutSelection)});
        else if (!lastWasEmpty && Items.size() % Columns != 0) Items.emplace_back();
        lastWasEmpty = empty;
    }
}

void BeginPage(const TGroupPage& page, bool withCaption)
{
    PadRow();
    if (withCaption) Items.resize(Items.size() + Columns);             // the caption takes a row
    if (CurrentRow() >= Rows) return;
    if (withCaption) RowHeads[CurrentRow()].caption = page.caption ? GetProgramText(page.caption, -19) : "Extras";
    else RowHeads[CurrentRow()].line = !Items.empty();
}

}  // namespace

void BuildMainMenuBar(int group)
{
    if (!(MenuState & TabPanelMayBeBuilt)) return;
    Items.clear();
    RowHeads = {};
    HoveredCell = NoCell;
    MainMenuKind = group;
    const auto found = std::ranges::find(Groups, group, &TGroup::kind);
    if (found == std::end(Groups)) {
        AddPage(group);
    } else {
        const bool tall = MenuLayoutMode == TabPanelAlone && TabPanelRegion.y2 - TabPanelRegion.y1 > found->captionHeight;
        for (const auto& page : found->pages) {
            BeginPage(page, tall && (page.caption != 0 || group == 2));
            AddPage(page.page);
        }
        if (group >= 44) ButtonBarMode = ViewButtons;
    }
    while (!Items.empty() && Items.back().command == 0) Items.pop_back();
    Items.resize(std::min(Items.size(), size_t(Columns * Rows)));
}

// A page of a menu bar that belongs to no tab leaves the tab as it was last.
void BuildMenuForPage(int page)
{
    static constinit int drawingTab = 2, reliefTab = 44;
    if (page < 0) return;
    const auto opensIt = [=](int bar) { return std::ranges::count(ReadMenuPage(bar), MenuPageCommand + page, &TMenuLine::command) > 0; };
    const int group = GroupOfPage(page);
    if (std::ranges::count(Groups, group, &TGroup::kind) > 0) BuildMainMenuBar((group < 44 ? drawingTab : reliefTab) = group);
    else BuildMainMenuBar(opensIt(0) ? drawingTab : opensIt(44) ? reliefTab : group);
}

// --- drawing ---------------------------------------------------------------------------------------

namespace {

constexpr int FirstItem = Columns;

constinit bool DrawnWithSelection = false;

bool PanelIsThere() { return MenuLayoutMode != SideMenuAlone && MainScreenActive; }

TScreenRegion CellRegion(int cell)
{
    const int x = TabPanelRegion.x1 + 9 + cell % Columns * CellWidth, y = TabPanelRegion.y1 + 29 + cell / Columns * RowHeight;
    return {true, x, y, x + CellWidth, y + CellWidth};
}

const TMenuItem* ItemOfCell(int cell)
{
    const auto index = size_t(cell - FirstItem);
    return cell >= FirstItem && index < Items.size() && Items[index].command != 0 ? &Items[index] : nullptr;
}

bool IsUsable(const TMenuItem& item) { return !item.needsSelection || SelectionActive; }

int CellAt(int x, int y)
{
    for (int cell = 0; cell < FirstItem + int(Items.size()); cell++)
        if (CellRegion(cell).Contains(x, y)) return cell < TabCount || ItemOfCell(cell) ? cell : NoCell;
    return NoCell;
}

// The chosen tab's name in white, or what the pointer rests on.
void DrawPanelTitle(std::string_view text, int color)
{
    const auto& panel = TabPanelRegion;
    const auto drawShade = color == ColorWhite ? DrawCaptionShadeBlue : DrawCaptionShadeGrey;
    drawShade(panel.x1 + 4, panel.y1 + 3, panel.x2 - 3);
    SetDrawMode(CopyMode, color);
    SetTextJustify(1, 2);
    DrawTextDialogFont((panel.x1 + panel.x2) / 2, panel.y1 + 8, text);
    SetTextJustify(0, 2);
}

// The chosen tab is open towards the panel, the others lie behind it.
void DrawTab(int index, bool hovered)
{
    const auto region = CellRegion(index);
    const bool selected = &Tabs[index] == SelectedTab();
    FillRectRGB(region.x1, region.y1, region.x2 - 1, region.y2,
        selected ? ColorScheme.PanelBase : hovered ? ColorScheme.Highlight : ColorScheme.Button);
    SetPenRGB(ColorScheme.FrameDark);
    if (selected) {
        DrawLine(region.x1, region.y2, region.x1, region.y1);
        DrawLine(region.x1, region.y1, region.x2, region.y1);
        DrawLine(region.x2, region.y1, region.x2, region.y2 + 1);
    } else {
        DrawLine(region.x1, region.y2, region.x2 + 1, region.y2);
    }
    DrawNamedBitmap(region.x1 + 5, region.y1 + 5, 16, 16, Tabs[index].icon);
}

void DrawTabs()
{
    const auto first = CellRegion(0);
    SetPenRGB(ColorScheme.FrameDark);
    DrawLine(TabPanelRegion.x1 + 4, first.y2, TabPanelRegion.x2 - 3, first.y2);
    for (int i = 0; i < TabCount; i++) DrawTab(i, i == HoveredCell);
}

enum TItemStyle { ItemPlain, ItemRaised, ItemPressed };

void DrawItem(int cell, TItemStyle style)
{
    const auto* item = ItemOfCell(cell);
    const auto region = CellRegion(cell);
    if (!item || region.y2 > TabPanelRegion.y2) return;
    if (style == ItemPlain) {
        FillRectRGB(region.x1, region.y1, region.x2, region.y2, ColorScheme.PanelBase);
        FillRectRGB(region.x1 + 2, region.y1 + 2, region.x2 - 3, region.y2 - 3, MixRGB(ColorScheme.PanelBase, 0xFFFFFF, 0.55));     // for dark schemes
    }
    else DrawCaptionButton("", region, ColorLightGrey, ColorBlack, style == ItemPressed);
    DrawNamedBitmap(region.x1 + 5, region.y1 + 5, 16, 16, CommandIcon(item->command), IsUsable(*item) ? 255 : 80);
}

void DrawCell(int cell, TItemStyle style)
{
    if (cell == NoCell) return;
    if (cell < TabCount) DrawTab(cell, style != ItemPlain);
    else DrawItem(cell, style);
}

void DrawRowHead(int row)
{
    const auto& head = RowHeads[row];
    const auto& panel = TabPanelRegion;
    const int y = CellRegion(FirstItem + row * Columns).y1 - 4;
    if (y > panel.y2) return;
    if (head.line || !head.caption.empty()) DrawEngravedHLine(panel.x1 + 7, y, panel.x2 - 5);
    if (head.caption.empty()) return;
    SetDrawMode(CopyMode, 1);
    DrawTextButtonFont(panel.x1 + 12, y - 14, head.caption);
}

}  // namespace

void DrawTabPanel()
{
    const auto& panel = TabPanelRegion;
    if (MenuLayoutMode == SideMenuAlone || panel.x2 <= panel.x1) return;
    HideSoftCursor();
    if (!MainScreenActive) return FillRectRGB(panel.x1, panel.y1, panel.x2, panel.y2, ColorScheme.Button);

    TabPanelShown = true;
    HoveredCell = NoCell;
    FillRectRGB(panel.x1, panel.y1, panel.x2, panel.y2, ColorScheme.PanelBase);
    DrawPanelTitle(TabTitle(), ColorWhite);
    DrawTabs();
    for (int cell = FirstItem; cell < FirstItem + int(Items.size()); cell++) DrawItem(cell, ItemPlain);
    for (int row = 0; row < Rows; row++) DrawRowHead(row);
    const int logoTop = CellRegion(FirstItem + int(Items.size()) + Columns).y1;
    if (logoTop < panel.y2 - 60) DrawLogoPicture(panel.x1 + 1, logoTop, panel.x2, panel.y2);
    DrawnWithSelection = SelectionActive;
}

void RefreshMenuItemStates()
{
    if (!PanelIsThere() || !TabPanelShown || DrawnWithSelection == SelectionActive) return;
    HideSoftCursor();
    for (int cell = FirstItem; cell < FirstItem + int(Items.size()); cell++)
        if (const auto* item = ItemOfCell(cell); item && item->needsSelection) DrawItem(cell, ItemPlain);
    DrawnWithSelection = SelectionActive;
}

// --- the pointer -----------------------------------------------------------------------------------

namespace {

void HoverCell(int cell)
{
    if (cell == HoveredCell || !PanelIsThere()) return;
    HideSoftCursor();
    const int before = HoveredCell;
    HoveredCell = cell;
    DrawCell(before, ItemPlain);
    const auto* item = ItemOfCell(cell);
    if (cell == NoCell) DrawPanelTitle(TabTitle(), ColorWhite);
    else if (!item) DrawPanelTitle(GetProgramText(Tabs[cell].text, -19), ColorBlack);
    else DrawPanelTitle(item->text, IsUsable(*item) ? ColorBlack : ColorGrey);
    if (!item || IsUsable(*item)) DrawCell(cell, ItemRaised);
}

// Tabs of the relief open its editor; the others lead out of a module that runs.
void ChooseTab(const TTab& tab)
{
    const bool ofRelief = tab.command >= 44;
    if (ofRelief || ActiveModule != ModuleMain) {
        if (!ofRelief) SavedSideMenuPage = tab.command;
        return ChooseCommand(ofRelief ? MenuPageCommand + tab.command : CommandLeaveModule);
    }
    RestoreMainScreen(tab.command);
    EnableSearchMarks();
}

void PressCell(int cell)
{
    CloseHoverHelp();
    HideSoftCursor();
    DrawCell(cell, ItemPressed);
    const int button = MouseState();
    WaitMouseRelease();
    const auto* item = ItemOfCell(cell);
    if (!item) return ChooseTab(Tabs[cell]);
    const int special = CommandOfClick(item->command, button), command = special ? special : item->command;
    HoverCell(NoCell);
    ChooseCommand(command);
}

void HandleTabPanelMouse()
{
    const int cell = CellAt(MouseX, MouseY);
    HoverCell(cell);
    if (cell == NoCell) return CloseHoverHelp();
    const auto* item = ItemOfCell(cell);
    UpdateHoverHelp(HoverTabPanel, item ? item->command : MenuPageCommand + Tabs[cell].command);
    const bool cancelKey = MouseState() == MouseRight && (LastKey != NoKey || UiInterrupt == InterruptLeaves);       // Esc comes as that button, too
    if (MouseState() != MouseNone && !cancelKey && (!item || IsUsable(*item))) PressCell(cell);
}

}  // namespace

bool HandleMenuAreas()
{
    const bool menuIsThere = MenuLayoutMode != TabPanelAlone || !MainScreenActive;
    const bool overMenu = menuIsThere && SideMenuBox().Used && SideMenuBox().Contains(MouseX, MouseY);
    const bool overPanel = PanelIsThere() && TabPanelRegion.Contains(MouseX, MouseY);
    const bool inPanel = overPanel && (TabPanelShown || !overMenu);    // where they overlap, the one in use has the pointer

    if (!inPanel) HoverCell(NoCell);
    if (inPanel || !overMenu) UnhighlightSideMenu();
    if (!inPanel && !overMenu) return false;
    if (inPanel != TabPanelShown) inPanel ? DrawTabPanel() : DrawSideMenu();
    inPanel ? HandleTabPanelMouse() : HandleSideMenuMouse();
    return true;
}

// --- help notes ------------------------------------------------------------------------------------

namespace {

struct THoverHelp {
    THoverArea area = HoverNone;
    int topic = 0;
    uint32_t since = 0;
    bool asked = false;                               // once for each stay
    TPopupWindowRecord note;
};
THoverHelp HoverHelp;

}  // namespace

void UpdateHoverHelp(THoverArea area, int topic)
{
    if (area != HoverHelp.area || topic != HoverHelp.topic) {
        CloseHoverHelp();
        HoverHelp.area = area;
        HoverHelp.topic = topic;
        HoverHelp.since = TickCount();
        return;
    }
    if (HoverHelp.asked || topic <= 0) return;
    const int delay = GetParam(ViewBlock).HelpNoteDelay;
    if (delay <= 0 || TickCount() - HoverHelp.since <= uint32_t(delay) * 100) return;
    HoverHelp.asked = true;
    OpenHelpNote(topic, HoverHelp.note, false);
}

void CloseHoverHelp()
{
    if (HoverHelp.asked) CloseHelpNote(HoverHelp.note);
    HoverHelp.asked = false;
    HoverHelp.area = HoverNone;
    HoverHelp.topic = 0;
}
