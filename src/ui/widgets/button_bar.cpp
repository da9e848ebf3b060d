#include "ui/widgets/button_bar.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "services/current_command.h"
#include "services/drawing_state.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"

TScreenRegion BarButtonRegions[BarButtonCount];
TScreenRegion StatusButtonRegions[StatusTabCount];
constinit int ButtonBarMode = MainButtons;

namespace {

constexpr int SlotWidth = 25, ButtonTop = 25, ButtonBottom = 50;

constexpr std::string_view BarIcons[BarButtonCount] = {
    "KHilfe1", "Parameter", "GrafikHintG", "GRAFIKAUSW", "HANDVERSCH", "GRAFIKALLES", "GRAFIKNEU", "UnDo", "ReDo", "SPEICHE", "EXPORTFR", "Printer16",
};

// What stands in a slot, counted from the right edge: a button, or a status tab from AsTab on.
constexpr int AsTab = 100;
struct TBarItem {
    int slot, what;
    bool marked = false;                       // a middle click does something else
    int slots = 1;
};
constexpr TBarItem LayerItem = {3, AsTab + TabLayer, false, 3};

const std::vector<TBarItem> BarContents[] = {
    {},
    {LayerItem, {4, BarHelp, true}, {5, BarParameter, true},
     {7, BarBackground}, {8, BarSelectView}, {9, BarPan}, {10, BarShowAll}, {11, BarRedraw},
     {12, AsTab + TabNormalView}, {13, AsTab + TabZoomOut}, {14, AsTab + TabZoomIn},
     {16, AsTab + TabToolTrack}, {17, AsTab + TabStartPoints}, {18, AsTab + TabSearchMarks},
     {20, BarExport, true}, {21, BarPrint}, {22, BarSave, true}, {23, BarRedo}, {24, BarUndo},
     {27, AsTab + TabReliefVolume, false, 2}, {29, AsTab + TabReliefGrid, false, 2}},
    {LayerItem, {4, BarHelp, true}, {5, BarParameter}, {6, BarShowAll}, {7, BarRedraw},
     {8, AsTab + TabNormalView}, {9, AsTab + TabZoomOut}, {10, AsTab + TabZoomIn}},
    {LayerItem, {4, BarHelp, true}, {5, BarParameter, true}, {6, BarShowAll}, {7, BarRedraw},
     {8, AsTab + TabNormalView}, {9, AsTab + TabZoomOut}, {10, AsTab + TabZoomIn}, {11, AsTab + TabSearchMarks}, {12, BarRedo}, {13, BarUndo}},
    {{1, BarHelp, true}, {2, BarParameter, true}, {3, BarRedraw},
     {4, AsTab + TabNormalView}, {5, AsTab + TabZoomOut}, {6, AsTab + TabZoomIn}},
    {LayerItem, {4, BarHelp, true}, {5, BarParameter, true}, {7, BarSelectView}, {8, BarPan}, {9, BarShowAll}, {10, BarRedraw},
     {11, AsTab + TabNormalView}, {12, AsTab + TabZoomOut}, {13, AsTab + TabZoomIn}},
    {LayerItem, {4, BarHelp, true}, {5, BarParameter, true}, {7, BarBackground}, {8, BarPan}, {9, BarShowAll}, {10, BarRedraw},
     {11, AsTab + TabNormalView}, {12, AsTab + TabZoomOut}, {13, AsTab + TabZoomIn}, {15, AsTab + TabStartPoints}, {16, AsTab + TabSearchMarks},
     {18, BarSave}, {19, BarRedo}, {20, BarUndo}},
};

int StatusLineWidthOfMode()
{
    switch (ButtonBarMode) {
    case 3: return BarSlotX(13) - 1;
    case 4: return BarSlotX(9);
    case 5: return BarSlotX(14) - 1;
    case 6: return BarSlotX(20) > 640 ? BarSlotX(20) : BarSlotX(10);
    default: return BarSlotX(10) - 1;
    }
}

void HideAllButtons()
{
    const int outside = ScreenMaxX + 1;
    for (auto& region : BarButtonRegions) region = {false, outside, ButtonTop, outside, ButtonBottom};
    for (auto& region : StatusButtonRegions) region = {false, outside, ButtonTop, outside, ButtonBottom};
}

void DrawBarItem(const TBarItem& item)
{
    const bool isTab = item.what >= AsTab;
    auto& region = isTab ? StatusButtonRegions[item.what - AsTab] : BarButtonRegions[item.what];
    const int x = BarSlotX(item.slot);
    region = {true, x, ButtonTop, x + item.slots * SlotWidth, ButtonBottom};
    if (!isTab) DrawBarButton(item.what, false);
    else if (item.what == AsTab + TabLayer) DrawLayerButton(CurrentLayer, false);
    else DrawStatusTabFlat(item.what - AsTab, true);
}

}  // namespace

int BarSlotX(int slot) { return ScreenMaxX - SlotWidth * slot; }

void ClearBarGap(int x1, int x2)
{
    auto& target = DrawingTarget();
    const auto clip = target.Clip();
    IntersectClip(x1, ButtonTop - 1, x2, ButtonBottom);
    DrawTopBarGradient(true);
    target.SetClip(clip);
}

void DrawBandButton(const TScreenRegion& region, std::string_view icon, bool pressed, bool available)
{
    if (StatusTextCovers(region.x1)) return;
    ClearBarGap(region.x1, region.x2);
    if (pressed) DrawInputField(region.x1 + 1, region.y1, region.x2 - 2, region.y2 - 2);
    const int width = region.x2 - region.x1 > 2 * 16 + 4 ? 36 : 16;
    DrawNamedBitmap((region.x1 + region.x2 - width) / 2, (region.y1 + region.y2) / 2 - 8, width, 16, icon, available ? 255 : 90);
}

void DrawBarButton(int button, bool pressed)
{
    const auto& region = BarButtonRegions[button];
    if (!region.Used) return;
    DrawBandButton(region, BarIcons[button], pressed);
    const auto& items = BarContents[ButtonBarMode];
    if (std::ranges::any_of(items, [=](const auto& item) { return item.what == button && item.marked; })) DrawActiveMark(region.x1);
}

void DrawButtonBar()
{
    if (ButtonBarMode < 1 || ButtonBarMode > 6) {
        StatusButtonRegions[TabRedraw].Used = false;
        return;
    }
    static constinit int shownMode = 0;
    constexpr int firstButton = 4;             // the slots right of it are taken in all modes
    if (std::exchange(shownMode, ButtonBarMode) != ButtonBarMode) ClearBarGap(0, BarSlotX(firstButton));
    HideAllButtons();
    for (const auto& item : BarContents[ButtonBarMode]) DrawBarItem(item);
    StatusLineWidth = StatusLineWidthOfMode();
}

void RedrawButtonBar()
{
    HideSoftCursor();
    HideTextCursor();                          // of an input that was left with Esc
    StatusLineMode = 0;
    DrawTopBarGradient(false);
    DrawButtonBar();
}

void RestoreButtonBar() { RedrawButtonBar(); }

void EnableSearchMarks()
{
    if (UiInterrupt) return;
    CurrentCommand = CommandSelect;
    StatusButtonRegions[TabSearchMarks].Used = true;
    DrawStatusTab(TabSearchMarks, MenuState & BarButtonsAccept, ButtonSunken);
    DisplayFlags |= DisplaySearchMarks;
}
