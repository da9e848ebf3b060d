#include "relief/dialog/panel.h"

#include <algorithm>
#include <cmath>

#include "relief/combining.h"
#include "relief/dialog/point_markers.h"
#include "relief/relief_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int StatePlain = 1, StateCurrent = 2;            // of a menu's entry
constexpr float AnyHeight = 9999;

struct TCombineChoice { int mode; const char* name; const char* icon; int offer = 0, text = 0; };       // a text, where languages differ
constexpr TCombineChoice CombineChoices[] = {
    {CombineAdd, "ADD (+)", "RelADD"},
    {CombineSubtract, "SUB (-)", "RelSUB"},
    {CombineCopy, "COPY", "RelCopy"},
    {CombineMin, "AND (min)", "RelAND"},
    {CombineMax, "OR (max)", "RelOR"},
    {CombinePressIn, "-OR (min)", "_RELMINOR", OfferPressIn},
    {CombineInverse, "", "RelSUB", OfferInverse, 5808},
    {CombineScale, "", "RelDZGraf", OfferScale, 5807},
    {CombineClear, "AND (Clr)", "_RelANDClr"},
    {CombineInactive, "", "_RELINACTIV", 0, 5806},
};

const TCombineChoice& ChoiceOfMode(int mode)
{
    const int shown = mode & CombineInactive ? int(CombineInactive) : std::min(mode, int(CombineClear));
    const auto found = std::ranges::find(CombineChoices, shown, &TCombineChoice::mode);
    return found == std::end(CombineChoices) ? CombineChoices[0] : *found;
}

struct TTransitionChoice { int type, text; const char* icon; };
constexpr TTransitionChoice Transitions[] = {
    {TransitionStep, 0, "RelSprung"}, {TransitionLinear, 2570, "RelLLin"}, {TransitionRadius, 3105, "_RELLRADIUS"},
    {TransitionParabola, 2571, "RelLParab"}, {TransitionCubic, 2572, "RelLCUBIC"},
};

const TTransitionChoice& TransitionOf(int type)
{
    const auto found = std::ranges::find(Transitions, type == 7 ? int(TransitionParabola) : type, &TTransitionChoice::type);
    return found == std::end(Transitions) ? Transitions[0] : *found;
}

bool AskOrPick(int row, std::string_view name, float& value, float minimum, float maximum, float step)
{
    constexpr int textMiddleClick = 6730;
    float asked = value;
    PrintStatusLine(-1, GetProgramText(textMiddleClick));
    const int code = AskRealValue(name, row, asked, minimum, maximum, step);
    RestoreButtonBar();
    if (code == LeaveCancel) return false;
    if (code == LeaveMiddle) {
        const auto picked = PickReliefHeight();
        if (!picked) return false;
        asked = std::max(std::min(*picked, maximum), minimum);
    }
    value = asked;
    return true;
}

}  // namespace

void InitPanelPopup(TPopupMenuRecord& menu) { menu = {.X = ScreenMaxX, .Y = WorkTop + 160, .DimBackground = false}; }

int ShowPanelPopup(TPopupMenuRecord& menu)
{
    constexpr int lineHeight = 21, dialogFont = 2;
    for (auto& entry : menu.Entries)
        if (entry.Icon.starts_with('1')) entry.Icon.erase(0, 1);      // large icons too are as high as a row here
    return ShowPopupMenuEx(menu, lineHeight, MenuClosesOnChoice, dialogFont, PanelWidth);
}

void OpenRightPanelWindow(int slot, TPopupWindowRecord& window)
{
    window.X1 = ScreenMaxX - PanelWidth;
    window.X2 = ScreenMaxX;
    window.Y1 = WorkTop + slot * 16 - 1;
    window.Y2 = WorkTop + slot * 16 + 125;
    OpenPopupWindow(window);
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, " ");
}

TBlankSidePanel::TBlankSidePanel() : window(SidePanelX + 1, ScreenMaxX, ReadoutTop + 18, ScreenMaxY)
{
    const auto draw = [this] { FillRectRGB(window.X1, window.Y1, window.X2, window.Y2, ColorScheme.PanelBase); };
    HideSoftCursor();
    OpenPopupWindowSlot(draw, window);
    draw();
}

TPercentProgress StartPercentProgress(double start, double end)
{
    ProgressStartIfOn(100);
    return {start, std::abs(end - start) < 0.001 ? 1 : 100 / (end - start)};
}

void StepPercentProgress(const TPercentProgress& progress, double value) { ProgressUpdate(NearestWithin((value - progress.start) * progress.step, 0, 100)); }

bool InputZHeight(int row, std::string_view name, float& value) { return InputHeightOrPick(row, name, value, MinOfSettingsPair(), -MinOfSettingsPair()); }

// The limit catches slips. Who wants more raises it once, as far as the relief is deep.
static bool RaisesHeightLimit(float limit)
{
    constexpr int heightLimit = 4240, raiseTo = 6936, depth = 2911;
    auto settings = GetParam(NewReliefBlock);
    const auto number = [](float value) { return ' ' + RealToText(0, 3, value); };
    if (settings.Depth <= limit) return InfoBox(GetProgramText(depth) + number(limit)), false;
    if (!AskYesNo(GetProgramText(heightLimit) + ':' + number(limit) + "\r\n" + GetProgramText(raiseTo) + number(settings.Depth) + '?')) return false;
    settings.HeightLimit = settings.Depth;
    PutParam(NewReliefBlock, settings);
    return true;
}

bool InputHeightOrPick(int row, std::string_view name, float& value, float maximum, float minimum)
{
    float asked = value;
    if (!AskOrPick(row, name, asked, minimum < 0 ? -AnyHeight : minimum, AnyHeight, SpinStepFor(value))) return false;
    if (asked == value) return true;          // one that was meant before
    const float most = std::abs(asked) > maximum && RaisesHeightLimit(maximum) ? MinOfSettingsPair() : maximum;
    value = std::clamp(asked, -most, most);
    return true;
}

bool InputValueOrPick(std::string_view name, float& value, int row) { return AskOrPick(row, name, value, -AnyHeight, AnyHeight, 0.1f); }

float MinOfSettingsPair()
{
    const auto settings = GetParam(NewReliefBlock);
    return std::min(+settings.Depth, +settings.HeightLimit);
}

int ChooseCombineMode(int mode, int offers)
{
    TPopupMenuRecord menu;
    InitPanelPopup(menu);
    menu.Title = GetProgramText(5804);
    std::vector<int> modes;
    for (const auto& choice : CombineChoices) {
        if (choice.offer & ~offers) continue;
        modes.push_back(choice.mode);
        menu.Entries.push_back({CombineModeName(choice.mode), choice.icon, &choice == &ChoiceOfMode(mode) ? StateCurrent : StatePlain});
    }
    if (ShowPanelPopup(menu) < 1) return mode;
    const int chosen = modes[menu.Chosen - 1];
    return chosen == CombineInactive ? mode ^ CombineInactive : chosen;
}

std::string CombineModeName(int mode) { return ChoiceOfMode(mode).text ? GetProgramText(ChoiceOfMode(mode).text) : ChoiceOfMode(mode).name; }
std::string CombineModeIcon(int mode) { return ChoiceOfMode(mode).icon; }

int ChooseTransitionType(int type)
{
    TPopupMenuRecord menu;
    InitPanelPopup(menu);
    menu.Title = GetProgramText(5805);
    for (const auto& choice : Transitions)
        menu.Entries.push_back({TransitionTypeName(choice.type), choice.icon, &choice == &TransitionOf(type) ? StateCurrent : StatePlain});
    return ShowPanelPopup(menu) < 1 ? type : Transitions[menu.Chosen - 1].type;
}

std::string TransitionTypeName(int type) { return TransitionOf(type).text == 0 ? "Planar" : GetProgramText(TransitionOf(type).text); }
std::string TransitionTypeIcon(int type) { return TransitionOf(type).icon; }
