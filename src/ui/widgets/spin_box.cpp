#include "ui/widgets/spin_box.h"

#include <algorithm>
#include <cmath>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int ControlWidth = 172;
constexpr int Minus = 1, Plus = 2;

int LeftOfControl(int column) { return std::min(column * 8, ScreenMaxX - ControlWidth - 2); }

// A box of five rows has to end above the work area's bottom.
int PulledUpRow(int row)
{
    const int height = WorkBottom - WorkTop - 4;
    return height < (row + 5) * 16 ? height / 16 - 5 : row;
}

void LayOutControl(TSpinFieldRecord& spin, int x1, int row)
{
    const int x2 = x1 + ControlWidth, top = row * 16 - 4, bottom = row * 16 + 20;
    spin.MinusRegion = {true, x1 + 4, top, x1 + 32, bottom};
    spin.PlusRegion = {true, x2 - 32, top, x2 - 4, bottom};
    spin.ValueRegion = {true, x1 + 33, top, x2 - 33, bottom};
    spin.Column = (x2 - 33) / 8 - 8;
    spin.Row = row;
}

void PlaceTitleButtons(TSpinFieldRecord& spin, int x2, int y1, bool shown)
{
    spin.CancelRegion.Used = spin.OkRegion.Used = shown;
    PlaceIconButton(spin.CancelRegion, x2 - 26, y1 + 4, "Abbruch");
    PlaceIconButton(spin.OkRegion, x2 - 48, y1 + 4, "OK");
}

void DrawControl(const TSpinFieldRecord& spin)
{
    DrawIconButton("StepMinus", spin.MinusRegion, ColorScheme.Highlight, false);
    DrawIconButton("StepPlus", spin.PlusRegion, ColorScheme.Highlight, false);
    DrawSunkenBox(spin.ValueRegion.x1, spin.ValueRegion.y1, spin.ValueRegion.x2 - 1, spin.ValueRegion.y2 - 1);
    DrawSpinValue(spin);
}

const TScreenRegion* RegionUnderPointer(const TSpinFieldRecord& spin)
{
    for (const auto* region : {&spin.CancelRegion, &spin.OkRegion, &spin.MinusRegion, &spin.PlusRegion, &spin.ValueRegion})
        if (region->Used && region->Contains(CursorX, CursorY)) return region;
    return nullptr;
}

int EndByClick(TSpinFieldRecord& spin, int code, int button)
{
    MouseButtons = uint8_t(button);            // the caller's loop sees the same as after a click of that button
    return spin.Result = code;
}

int EditValue(TSpinFieldRecord& spin) { return EditRealFieldClamped(spin.Value, spin.Column, spin.Row, spin.Max, spin.Min, spin.Decimals); }
int TypeValue(TSpinFieldRecord& spin) { return EditValue(spin) == LeaveAccept ? EndByClick(spin, LeaveNext, MouseLeft) : LeaveNone; }

// Typing begins by itself, and Enter then ends the box, too. A click on one of its buttons is the next turn's.
int EndTyping(TSpinFieldRecord& spin, int code)
{
    if (code == LeaveCancel) return EndByClick(spin, LeaveCancel, MouseRight);
    if (code == LeaveMiddle) return spin.Result = LeaveMiddle;
    const bool entered = code == LeaveAccept || (code == LeaveNext && MouseState() == MouseNone);
    return entered ? EndByClick(spin, LeaveNext, MouseLeft) : LeaveNone;
}

void TrackPointer()                            // the keys stay in the queue, for the field
{
    const TPixel at = ReadMouse();
    if (UiInterrupt == InterruptLeaves) MouseButtons = MouseRight;
    LastKey = NoKey;
    ExtendedKeyFlag = false;
    CursorWorldPos = ScreenToWorld(at.x, at.y);
    if (CursorShown && at == TPixel{CursorX, CursorY}) return;
    HideSoftCursor();
    DrawSoftCursor(CursorX = at.x, CursorY = at.y);
}

}  // namespace

void DrawSpinValue(const TSpinFieldRecord& spin)
{
    DrawFieldText({spin.Column, spin.Row, 8, true}, TrimLeadingBlanks(RealToText(8, spin.Decimals, spin.Value)));
}

void ClearWheelStep() { WheelDelta = 0; }

bool ApplyWheelStep(float& value, float step)
{
    if (WheelDelta == 0 || step == 0) return false;
    value = step * (std::nearbyint(value / step) + (WheelDelta > 0 ? 1.0f : -1.0f));
    WheelDelta = 0;
    return true;
}

bool StepSpinValue(TSpinFieldRecord& spin, int button)
{
    if (!HundredthsElapsed(spin.RepeatStamp, spin.RepeatInterval)) return false;
    const float before = spin.Value, next = before + (button == Plus ? spin.Step : -spin.Step);
    const bool pressedAgain = spin.HeldButton != button;
    spin.Value = std::clamp(next, spin.Min, spin.Max);
    if (spin.Value != next && (pressedAgain || spin.Value != before)) SignalBeep();
    spin.RepeatInterval = pressedAgain ? 40 : 5;
    spin.HeldButton = button;
    return true;
}

void ReleaseSpinButton(TSpinFieldRecord& spin)
{
    spin.HeldButton = 0;
    spin.RepeatInterval = 0;
}

int SpinControlStep(TSpinFieldRecord& spin, bool wheelAllowed)
{
    spin.Result = LeaveNone;
    if (wheelAllowed && ApplyWheelStep(spin.Value, spin.Step)) {
        spin.Value = std::clamp(spin.Value, spin.Min, spin.Max);
        DrawSpinValue(spin);
    }
    if (spin.Editable) spin.Result = EditRealField(spin.Value, spin.Column, spin.Row, spin.Max, spin.Min, spin.Decimals);
    else if (KeyWaiting()) return EndTyping(spin, EditValue(spin));
    TrackPointer();
    const bool left = MouseState() == MouseLeft;
    if (spin.Editable && (!left || spin.ValueRegion.Contains(CursorX, CursorY))) return spin.Result;

    spin.Result = LeaveNone;
    if (MouseState() == MouseMiddle) return spin.Result = LeaveMiddle;
    if (MouseState() == MouseRight) return spin.Result = LeaveCancel;
    if (!left) {
        ReleaseSpinButton(spin);
        return spin.Result = UiInterrupt == InterruptLeaves ? LeaveCancel : LeaveNone;
    }
    const auto* region = RegionUnderPointer(spin);
    if (region == &spin.CancelRegion) return EndByClick(spin, LeaveCancel, MouseRight);
    if (region == &spin.OkRegion) return EndByClick(spin, LeaveNext, MouseLeft);
    if (region == &spin.ValueRegion) return TypeValue(spin);
    if (region && StepSpinValue(spin, region == &spin.PlusRegion ? Plus : Minus)) DrawSpinValue(spin);
    return LeaveNone;
}

void PlaceSpinControl(int column, int row, std::string_view caption, TSpinFieldRecord& spin)
{
    const int x1 = LeftOfControl(column), y1 = PulledUpRow(row) * 16 + 1;
    LayOutControl(spin, x1, RowsForHeight(y1 + 30));
    spin.Editable = true;
    spin.Result = LeaveNone;
    SetPenColor(ColorBlack);
    DrawTextButtonFont(x1 + 6, y1 + 8, caption);
    DrawControl(spin);
}

void OpenSpinBox(int column, int row, bool withTitle, std::string_view title, bool buttonsActive, TSpinFieldRecord& spin, TPopupWindowRecord& window)
{
    row = PulledUpRow(row);
    window.X1 = LeftOfControl(column);
    window.X2 = window.X1 + ControlWidth;
    window.Y1 = !withTitle ? row * 16 + 1 : buttonsActive ? ReadoutTop + (row + 2) * 16 + 4 : ReadoutTop + (row + 2) * 17 + 1;
    LayOutControl(spin, window.X1, RowsForHeight(window.Y1 + 30));
    window.Y2 = spin.Row * 16 + 28;
    const auto draw = [&window, &spin, buttonsActive, shown = std::string(title.empty() ? " " : title)] {
        DrawWindowBoxGradient(window.X1, window.Y1, window.X2, window.Y2, shown);
        PlaceTitleButtons(spin, window.X2, window.Y1, buttonsActive);
        DrawControl(spin);
    };
    OpenPopupWindowSlot(draw, window);
    draw();
}

void OpenTitledSpinBox(int column, int row, std::string_view title, TSpinFieldRecord& spin, TPopupWindowRecord& window)
{
    OpenSpinBox(column, row, true, title, !title.starts_with('|'), spin, window);
}

int RunSpinBox(std::string_view title, int column, int row, bool withTitle, float& value, float min, float max, float step, int decimals)
{
    const TModalScreen modal;
    const float before = value;
    TSpinFieldRecord spin{.Value = value, .Min = min, .Max = max, .Step = step, .Decimals = decimals};
    TPopupWindowRecord window;
    OpenSpinBox(std::max(column, 1), std::max(row, 1), withTitle, title, !title.starts_with('|'), spin, window);
    WaitMouseRelease();
    while (SpinControlStep(spin, true) == LeaveNone) value = spin.Value;
    value = spin.Result == LeaveCancel ? before : spin.Value;
    return spin.Result;
}

int AskRealValue(std::string_view title, int row, float& value, float min, float max, float step)
{
    return RunSpinBox(title, ScreenMaxX / 8, row, true, value, min, max, step, 3);
}

int AskIntegerValue(std::string_view title, int row, int32_t& value, int32_t min, int32_t max, int32_t step)
{
    float number = float(value);
    const int code = RunSpinBox(title, ScreenMaxX / 8, row, true, number, float(min), float(max), float(step), 0);
    if (code != LeaveCancel) value = int32_t(std::nearbyint(number));
    return code;
}

float SpinStepFor(float value)
{
    constexpr struct { float upTo, step; } steps[] = {{1, 0.05f}, {10, 0.1f}, {20, 0.2f}, {50, 0.5f}, {100, 1}, {200, 2}, {500, 5}};
    for (const auto& s : steps)
        if (std::abs(value) <= s.upTo) return s.step;
    return 10;
}

// --- several spin fields in one window ------------------------------------------------------------

static void DrawMultiSpinContent(const std::vector<TMultiSpinEntry>& entries, const TPopupWindowRecord& window, std::string_view title)
{
    DrawWindowBoxGradient(window.X1, window.Y1, window.X2, window.Y2, title);
    for (const auto& entry : entries) {
        SetPenColor(ColorBlack);
        DrawTextDialogFont(entry.Spin.MinusRegion.x1, entry.Spin.Row * 16 - 14, entry.Caption);
        DrawControl(entry.Spin);
    }
    if (entries.empty()) return;
    auto cancel = entries.front().Spin.CancelRegion, ok = entries.front().Spin.OkRegion;
    PlaceIconButton(cancel, cancel.x1, cancel.y1, "Abbruch");
    PlaceIconButton(ok, ok.x1, ok.y1, "OK");
}

void LayOutMultiSpinWindow(int column, int rightColumn, int row, std::vector<TMultiSpinEntry>& entries, TPopupWindowRecord& window, std::string_view title)
{
    SetArrowCursor();
    ClearWheelStep();
    window.X1 = column * 8;
    window.X2 = rightColumn * 8 + ControlWidth + 4;
    window.Y1 = row * 16;
    window.Y2 = window.Y1 + (3 * int(entries.size()) + 2) * 16;
    for (size_t i = 0; i < entries.size(); i++) {
        auto& entry = entries[i];
        entry.Spin = {.Value = entry.Value, .Min = entry.Min, .Max = entry.Max, .Step = entry.Step, .Decimals = entry.Decimals};
        LayOutControl(entry.Spin, std::min((column + 1) * 8, ScreenMaxX - ControlWidth - 4), row + 3 * int(i) + 3);
        entry.Spin.CancelRegion = {true, window.X2 - 26, window.Y1 + 4, window.X2 - 4, window.Y1 + 26};
        entry.Spin.OkRegion = {true, window.X2 - 48, window.Y1 + 4, window.X2 - 26, window.Y1 + 26};
    }
    DrawMultiSpinWindow(entries, window, title);
    ClosePopupWindowSlot(window);
}

void DrawMultiSpinWindow(std::vector<TMultiSpinEntry>& entries, TPopupWindowRecord& window, std::string_view title)
{
    const auto draw = [&entries, &window, shown = std::string(title)] { DrawMultiSpinContent(entries, window, shown); };
    OpenPopupWindowSlot(draw, window);
    draw();
}

static bool PointerOnSpinControl(const TSpinFieldRecord& spin)
{
    constexpr int caption = 16;
    return TScreenRegion{true, spin.MinusRegion.x1, spin.MinusRegion.y1 - caption, spin.PlusRegion.x2, spin.PlusRegion.y2}.Contains(CursorX, CursorY);
}

static int TypeOrZoom(TSpinFieldRecord& spin)
{
    constexpr int leaveF7 = LeaveF8 - 1;
    const int code = EditValue(spin);
    if (code == leaveF7 || code == LeaveF8) WheelDelta = code == leaveF7 ? 1 : -1;
    return EndTyping(spin, code);
}

// Keys and the wheel belong to the field under the pointer; beside them all, keys go to the first. A turn of the wheel
// there, F7 or F8 end the call like a change, and stay in WheelDelta for a caller that zooms.
int RunMultiSpinWindow(std::vector<TMultiSpinEntry>& entries)
{
    ClearWheelStep();
    while (!entries.empty()) {
        const auto pointed = std::ranges::find_if(entries, PointerOnSpinControl, &TMultiSpinEntry::Spin);
        const bool beside = pointed == entries.end(), typed = KeyWaiting();
        auto& entry = beside ? entries.front() : *pointed;
        const int code = typed && WheelDelta == 0 ? TypeOrZoom(entry.Spin) : SpinControlStep(entry.Spin, !beside);
        if (entry.Spin.Value != entry.Value) {
            entry.Value = entry.Spin.Value;
            return LeaveNone;
        }
        if (code == LeaveNext || code == LeaveCancel) return code;
        if (WheelDelta != 0 && (typed || std::ranges::none_of(entries, PointerOnSpinControl, &TMultiSpinEntry::Spin))) return LeaveNone;
    }
    return LeaveCancel;
}
