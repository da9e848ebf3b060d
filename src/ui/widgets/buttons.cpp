#include "ui/widgets/buttons.h"

#include <algorithm>

#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

// --- buttons --------------------------------------------------------------------------------------

namespace {

struct TCodedIcon { char code; const char* icon; };      // the first character of a caption stands for an icon
constexpr TCodedIcon CodedIcons[] = {
    {1, "MarkAbLi"}, {2, "MarkAb"}, {3, "MarkAbRe"}, {4, "MarkLinks"}, {6, "MarkRechts"}, {7, "MarkSuch"}, {8, "MarkHoch"}, {9, "MarkHochR"},
    {10, "MarkStPkt"}, {11, "GrafikZoomP"}, {12, "GrafikZoomM"}, {13, "GrafikNorm"}, {14, "GrafikNeu"}, {15, "FRSpur"}, {16, "MarkSuch"},
};

const TCodedIcon* CodedIconOf(std::string_view caption)
{
    const auto found = std::ranges::find(CodedIcons, caption.front(), &TCodedIcon::code);
    return found == std::end(CodedIcons) ? nullptr : found;
}

TColor FillColor(int fill)
{
    return fill == 0 ? ColorScheme.Button : fill == ColorLightGrey ? ColorScheme.Highlight : ColorOfIndex(fill);
}

void DrawButtonFrame(int x1, int y1, int x2, int y2, int style)
{
    if (style == ButtonRaised) DrawRaisedFrame(x1, y1, x2, y2);
    else if (style > ButtonRaised) DrawSunkenFrame(x1, y1, x2, y2);
}

constexpr int IconSize = 16;

}  // namespace

void DrawButton(std::string_view caption, std::string_view icon, const TScreenRegion& region, int fill, int textColor, int style)
{
    if (region.x2 <= region.x1 || region.y2 <= region.y1) return;
    const int x2 = region.x2 - 1, y2 = region.y2 - 1;
    FillRectRGB(region.x1, region.y1, x2, y2, FillColor(fill));
    DrawButtonFrame(region.x1, region.y1, x2, y2, style);
    if (caption.empty()) return;

    int centreX = (region.x1 + x2) / 2;
    const int centreY = (region.y1 + y2) / 2;
    if (const auto* coded = CodedIconOf(caption)) {
        icon = coded->icon;
        caption.remove_prefix(1);
    }
    if (!icon.empty()) {
        const bool alone = TrimTrailingBlanks(caption).empty();
        DrawNamedBitmap(alone ? centreX - IconSize / 2 + 1 : region.x1 + 6, centreY - IconSize / 2 + 1, IconSize, IconSize, icon);
        centreX += 12;
    }
    SetPenColor(textColor);
    DrawTextButtonFont(centreX - TextWidthDialogFont(caption) / 2, centreY - 4, caption);
}

void DrawCaptionButton(std::string_view caption, const TScreenRegion& region, int fill, int textColor, bool sunken)
{
    DrawButton(caption, "", region, fill, textColor, sunken ? ButtonSunken : ButtonRaised);
}

void DrawIconButton(std::string_view icon, const TScreenRegion& region, TColor fill, bool sunken)
{
    if (region.x2 <= region.x1 || region.y2 <= region.y1) return;
    FillRectRGB(region.x1, region.y1, region.x2 - 1, region.y2 - 1, fill);
    DrawButtonFrame(region.x1, region.y1, region.x2 - 1, region.y2 - 1, sunken ? ButtonSunken : ButtonRaised);
    DrawNamedBitmap((region.x1 + region.x2) / 2 - IconSize / 2, (region.y1 + region.y2) / 2 - IconSize / 2, IconSize, IconSize, icon);
}

void DrawIconButtonIndexed(std::string_view icon, const TScreenRegion& region, int fill, bool sunken)
{
    DrawIconButton(icon, region, fill == ColorLightGrey ? ColorScheme.Highlight : ColorOfIndex(fill), sunken);
}

void DrawCushionButton(std::string_view caption, const TScreenRegion& region, int fill, int textColor, bool sunken)
{
    if (region.x2 <= region.x1 || region.y2 <= region.y1) return;
    FillRectRGB(region.x1 + 2, region.y1 + 3, region.x2 - 3, region.y2 - 4, FillColor(fill));
    DrawButtonFrame(region.x1 + 2, region.y1 + 3, region.x2 - 3, region.y2 - 4, sunken ? ButtonSunken : ButtonRaised);
    SetPenColor(textColor);
    DrawTextButtonFont((region.x1 + region.x2 - TextWidthDialogFont(caption)) / 2, (region.y1 + region.y2) / 2 - 4, caption);
}

void PlaceIconButton(TScreenRegion& region, int x, int y, std::string_view icon)
{
    if (!region.Used) return;
    region = {true, x, y, x + 22, y + 22};
    DrawIconButton(icon, region, ColorScheme.Highlight, false);
}

// The small mark in a button's corner: a middle click does something else.
void DrawActiveMark(int x) { DrawNamedBitmap(x + 3, 42, 5, 5, "MarkF2"); }

// --- the buttons below the menu bar ---------------------------------------------------------------

constexpr std::string_view TabIcons[StatusTabCount] = {
    "", "GrafikNeu", "GrafikNorm", "GrafikZoomM", "GrafikZoomP", "MarkStPkt", "MarkSuch", "FRSpur", "_RCGrafVol", "_RCGrafGrid",
};

static bool HasMiddleClick(int tab)
{
    switch (tab) {
    case TabSearchMarks: case TabToolTrack: return true;
    case TabZoomIn: case TabZoomOut: return ActiveModule != ModuleTexts;
    case TabNormalView: return ActiveModule == ModuleReliefEditor;
    default: return false;
    }
}

void DrawStatusTab(int tab, bool enabled, int style)
{
    HideSoftCursor();
    const auto& region = StatusButtonRegions[tab];
    if (region.x2 - region.x1 < IconSize || StatusTextCovers(region.x1)) return;
    DrawBandButton(region, TabIcons[tab], enabled && style >= ButtonSunken, enabled);
    if (HasMiddleClick(tab)) DrawActiveMark(region.x1);
}

void DrawStatusTabFlat(int tab, bool enabled) { DrawStatusTab(tab, enabled, ButtonFlat); }

void DrawLayerButton(int layer, bool sunken)
{
    const auto& region = StatusButtonRegions[TabLayer];
    const auto caption = GetProgramText(1511, -10) + std::to_string(layer);
    const bool active = LayerActive[layer];
    DrawCushionButton(caption, region, active ? LayerColor(layer) : 15, active ? LayerTextColor(layer) : 7, sunken);
    if (ButtonBarMode == MainButtons) DrawActiveMark(region.x1);
}

// --- the pad that moves the view ------------------------------------------------------------------

int ShowViewNavigationPad()
{
    const TModalScreen modal(false);
    DrawStatusTab(TabRedraw, true, ButtonSunken);

    TPopupWindowRecord window(ScreenMaxX - 149, ScreenMaxX - 4, 80, 404);
    TScreenRegion buttons[14];
    const auto draw = [&] {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(6310));
        buttons[0].Used = true;
        PlaceIconButton(buttons[0], window.X2 - 26, window.Y1 + 4, "Abbruch");
        const int left = ScreenMaxX - 136, top = 114, size = 40;
        constexpr std::string_view pad = "\x10\x08\x09\x04\x0E\x06\x01\x02\x03";
        for (int i = 0; i < 9; i++) {
            const int x = left + i % 3 * size, y = top + i / 3 * size;
            buttons[i + 1] = {true, x, y, x + size, y + size};
            DrawCaptionButton(pad.substr(i, 1), buttons[i + 1], ColorLightGrey, ColorBlack, false);
        }
        const struct { std::string caption, icon; } wide[] = {
            {"ZOOM +", "GRAFIKZOOMP"}, {"ZOOM -", "GRAFIKZOOMM"}, {GetProgramText(6311), "GRAFIKAlles"}, {"NORM", "GRAFIKNorm"}};
        for (int i = 0; i < 4; i++) {
            const int y = top + (i + 3) * size;
            buttons[i + 10] = {true, left, y, left + 3 * size, y + size};
            DrawButton(wide[i].caption, wide[i].icon, buttons[i + 10], ColorLightGrey, ColorBlack, ButtonRaised);
        }
    };
    OpenPopupWindowSlot(draw, window);
    draw();
    WaitMouseRelease();

    int choice = -1;
    while (choice < 0) {
        TrackCursorQuiet();
        if (MouseState() == MouseRight) choice = 0;
        if (MouseState() != MouseLeft) continue;
        const auto hit = std::ranges::find_if(buttons, [](const auto& button) { return button.Contains(CursorX, CursorY); });
        if (hit != std::end(buttons)) choice = int(hit - buttons);
    }
    DrawStatusTab(TabRedraw, true, ButtonRaised);
    return choice;
}

// --- pictures and scroll arrows -------------------------------------------------------------------

void DrawLogoPicture(int x1, int y1, int x2, int y2)
{
    constexpr int width = 97, height = 60, margin = 6;
    if (width >= x2 - x1 - 2 * margin || height >= y2 - y1 - 2 * margin) return;
    DrawNamedBitmap(x2 - width - margin, y2 - height - margin, width, height, "Logo");
}

TScrollArrows DrawScrollArrows(int x, int y1, int y2, int size)
{
    const auto button = [&](int top, std::string_view icon) {
        const TScreenRegion region{true, x - size, top, x, top + size};
        FillRectRGB(region.x1, region.y1, region.x2, region.y2, ColorScheme.Highlight);
        DrawRaisedFrame(region.x1, region.y1, region.x2, region.y2);
        DrawNamedBitmap(region.x1 + (size - IconSize) / 2 + 1, top + (size - IconSize) / 2 + 1, IconSize, IconSize, icon);
        return region;
    };
    DrawInsetFrame(x - size, y1, x, y2);
    return {button(y1, "ScrollUp"), button(y1 + size, "ScrollPageUp"), button(y2 - 2 * size, "ScrollPageDown"), button(y2 - size, "ScrollDown")};
}

// --- the choice list ------------------------------------------------------------------------------

namespace {

void DrawChoice(const TChoiceListRecord& list, int entry, int row, bool selected)
{
    const auto text = TrimTrailingBlanks(TrimLeadingBlanks(list.Entries[entry - 1]));
    DrawFieldText({list.Column, row, list.Width, true}, text, selected ? FieldSelected : FieldIdle);
}

int RunClosedList(const TChoiceListRecord& list)
{
    DrawChoice(list, list.Selected, list.Row, true);
    WaitMouseRelease();
    int code = LeaveNone;
    while (code == LeaveNone) code = LeavingCodeOf(ReadFieldInput());
    return code;
}

// One turn of the open list. Up and Down stay inside until they reach an end.
int OpenListStep(TChoiceListRecord& list)
{
    const int count = int(list.Entries.size());
    const auto input = ReadFieldInput();
    const int code = LeavingCodeOf(input);
    const int next = list.Selected + (input.Extended && code == LeaveUp ? -1 : input.Extended && code == LeaveDown ? 1 : 0);
    if (next != list.Selected && next >= 1 && next <= count) {
        DrawChoice(list, list.Selected, list.Row + list.Selected, false);
        list.Selected = next;
        DrawChoice(list, list.Selected, list.Row + list.Selected, true);
        return LeaveNone;
    }
    const TScreenRegion entries{true, list.Column * 8, (list.Row + 1) * 16, (list.Column + list.Width) * 8, (list.Row + count + 1) * 16 - 1};
    if (input.Mouse != MouseLeft || !entries.Contains(MouseX, MouseY)) return code;
    list.Selected = (MouseY - entries.y1) / 16 + 1;
    return LeavePicked;
}

}  // namespace

int RunChoiceList(TChoiceListRecord& list, bool open)
{
    const TFreshInput fresh;
    const auto firstEmpty = std::ranges::find_if(list.Entries, &std::string::empty);
    list.Entries.erase(firstEmpty, list.Entries.end());
    if (list.Entries.empty()) return LeaveNone;
    const int count = int(list.Entries.size());
    list.Selected = std::clamp(list.Selected, 1, count);
    if (!open) return RunClosedList(list);

    const TModalScreen modal(false);
    const int fieldRow = list.Row;
    if ((list.Row + count + 1) * 16 > ScreenMaxY && list.Row > count) list.Row -= count + 1;      // no room below the field
    const int left = list.Column * 8 - 5, top = (list.Row + 1) * 16;
    TPopupWindowRecord window(left, left + list.Width * 8 + 10, top, top + count * 16 + 2);
    const auto draw = [&] {
        DrawSunkenBox(window.X1, window.Y1, window.X2, window.Y2);
        for (int i = 1; i <= count; i++) DrawChoice(list, i, list.Row + i, i == list.Selected);
    };
    OpenPopupWindowSlot(draw, window);
    draw();
    WaitMouseRelease();
    const int before = list.Selected;
    int code = LeaveNone;
    while (code == LeaveNone) code = OpenListStep(list);
    if (code == LeaveCancel && UiInterrupt == 0) {         // closes the list, not the dialog around it
        list.Selected = before;
        code = LeavePicked;
    }
    if (code == LeavePicked) WaitMouseRelease();
    list.Row = fieldRow;
    return code;
}
