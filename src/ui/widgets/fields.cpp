#include "ui/widgets/fields.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/character_set.h"
#include "platform/clipboard.h"
#include "platform/clock.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/calculator.h"
#include "ui/widgets/marked_text.h"
#include "ui/widgets/pasting.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/wheel_as_keys.h"

// --- the text cursor ------------------------------------------------------------------------------

char CharacterOfAltKey(int scanCode)
{
    constexpr struct { int scanCode; uint8_t character; } keys[] = {       // Alt and T Y U P S F G H K Z X V N
        {20, 31}, {21, 27}, {22, 22}, {25, 4}, {31, 19}, {33, 219}, {34, 24}, {35, 30}, {37, 25}, {44, 8}, {45, 26}, {47, 29}, {49, 15},
    };
    const auto key = std::ranges::find(keys, scanCode, [](const auto& k) { return k.scanCode; });
    return key == std::end(keys) ? 0 : char(key->character);
}

namespace {

struct TTextCursor {
    int x = 0, y = 0;
    bool shown = false;
    uint32_t stamp = 0;
};
constinit TTextCursor textCursor;

void FlipTextCursor()
{
    SetLineStyle(0, SolidLine, 1);
    SetDrawMode(XorMode, ColorWhite);
    DrawLine(textCursor.x, textCursor.y, textCursor.x, textCursor.y + 14);
    SetCopyMode();
    textCursor.shown = !textCursor.shown;
}

}  // namespace

void HideTextCursor()
{
    if (textCursor.shown) FlipTextCursor();
    textCursor.x = -1;                         // the next blink shows it at once
}

// Symbols below code 32 have pictures of one cell each (ui/progress.h); any other text is set in the dialog font.
static bool HasSymbols(std::string_view text) { return std::ranges::any_of(text, [](char c) { return uint8_t(c) < 32; }); }

static int FieldTextWidth(std::string_view text, size_t count)
{
    return HasSymbols(text) ? int(count) * 8 : TextWidthDialogFont(text.substr(0, count));
}

static int LeftOfText(const TFieldPlace& place, std::string_view text)
{
    const int left = place.Column * 8 + 2, right = (place.Column + place.Width) * 8 - 4;
    const int width = FieldTextWidth(text, text.size());
    return place.RightAligned || width > right - left ? right - width : left;  // of a long text the end shows
}

void DrawFieldText(const TFieldPlace& place, std::string_view text, const TFieldColors& colors)
{
    auto& target = DrawingTarget();
    const auto clip = target.Clip();
    const int room = place.Width == 1 ? 8 : 0;             // one cell doesn't hold a character and its margin
    const int x1 = place.Column * 8 - room, x2 = (place.Column + place.Width) * 8, y = place.Row * 16;
    FillRectRGB(x1, y + RowTop, x2 - 1, y + RowBottom, colors.Background);
    IntersectClip(x1, y + RowTop, x2, y + RowBottom + 1);
    SetPenTextRGB(colors.Text);
    if (HasSymbols(text)) DrawCellText(LeftOfText(place, text), y + TextInRow - 1, text);
    else DrawTextDialogFont(LeftOfText(place, text), y + TextInRow, text);
    target.SetClip(clip);
}

void BlinkTextCursor(const TFieldPlace& place, std::string_view text, int cursor)
{
    const int x = LeftOfText(place, text) + FieldTextWidth(text, cursor - 1), y = place.Row * 16 + RowTop;
    if (x != textCursor.x || y != textCursor.y) {
        HideTextCursor();
        textCursor = {x, y, false, TickCount()};
        FlipTextCursor();
    } else if (HundredthsElapsed(textCursor.stamp, textCursor.shown ? 50 : 30)) FlipTextCursor();
}

// --- keys -----------------------------------------------------------------------------------------

int LeavingCodeOfKey(int extendedKey)
{
    switch (extendedKey) {
    case KeyUp: return LeaveUp;
    case KeyDown: return LeaveDown;
    case KeyPageDown: return LeavePageDown;
    case KeyPageUp: return LeavePageUp;
    default: return extendedKey >= KeyF1 && extendedKey <= KeyF8 ? LeaveF1 + extendedKey - KeyF1 : LeaveNone;
    }
}


TFreshInput::TFreshInput() : redrawnBefore(UiInterrupt == InterruptRedrawn)
{
    if (redrawnBefore) UiInterrupt = 0;
}

TFreshInput::~TFreshInput()
{
    if (redrawnBefore && UiInterrupt == 0) UiInterrupt = InterruptRedrawn;
}

static constinit bool WheelPages = false;

TWheelAsPageKeys::TWheelAsPageKeys() { WheelPages = true; }
TWheelAsPageKeys::~TWheelAsPageKeys() { WheelPages = false; }

TFieldInput ReadFieldInput()
{
    UpdateMouseState();
    if (MouseState() != MouseNone) return {.Mouse = MouseState()};
    if (WheelPages && WheelDelta != 0) return {.Key = std::exchange(WheelDelta, 0) > 0 ? KeyPageUp : KeyPageDown, .Extended = true};
    if (!KeyWaiting()) return {};
    const int key = ReadKeyCode();
    if (key != 0) return {.Key = key};
    return {.Key = ReadKeyCode(), .Extended = true};
}

int LeavingCodeOf(const TFieldInput& input)
{
    if (UiInterrupt) return LeaveCancel;
    if (input.Mouse != MouseNone) return input.Mouse == MouseLeft ? LeaveNext : input.Mouse == MouseMiddle ? LeaveMiddle : LeaveCancel;
    if (input.Extended) {
        if (input.Key == KeyF9) CallHelpKey();
        return LeavingCodeOfKey(input.Key);
    }
    return input.Key == '\r' ? LeaveNext : input.Key == '\t' ? LeaveDown : input.Key == KeyEscape ? LeaveCancel : LeaveNone;
}

bool ApplyEditKey(std::string& text, int& cursor, int maxLength, int key, bool extended)
{
    const int length = int(text.size());
    const auto deleteAt = [&](int place) {
        if (place < 1 || place > length) return;
        text.erase(place - 1, 1);
        cursor = place;
    };
    if (extended) {
        switch (key) {
        case KeyHome: cursor = 1; return true;
        case KeyEnd: cursor = length + 1; return true;
        case KeyLeft: cursor = std::max(cursor - 1, 1); return true;
        case KeyRight: cursor = std::min(cursor + 1, length + 1); return true;
        case KeyDelete: deleteAt(cursor); return true;
        default: return false;
        }
    }
    constexpr int backspace = 8, ctrlY = 25, foreignLetter = 5750;
    if (key == backspace) deleteAt(cursor - 1);
    else if (key == ctrlY) text.clear(), cursor = 1;
    else if (key < 32) return false;
    else if (char(key) == ForeignKey) InfoBox(GetProgramText(foreignLetter));
    else if (length >= maxLength) SignalBeep();
    else text.insert(cursor++ - 1, 1, char(key));
    return true;
}

// --- the field editor -----------------------------------------------------------------------------

namespace {

constexpr int CtrlA = 1, CtrlB = 2, CtrlC = 3, CtrlE = 5, CtrlK = 11, CtrlL = 12, CtrlS = 19, CtrlV = 22, CtrlY = 25;
constexpr int AltE = 18, AltR = 19;

struct TField {
    int column, row, width, kind;
    std::string& text;
    int& cursor;
    bool selected;                             // the first digit replaces a whole number, the first character a whole text

    bool IsNumber() const { return kind >= FieldNumber && kind != FieldSecret; }
    std::string Shown() const { return kind == FieldSecret ? std::string(text.size(), '*') : text; }
    TFieldPlace Place() const { return {column, row, width, IsNumber()}; }
};

void DrawField(const TField& field)
{
    HideTextCursor();
    DrawFieldText(field.Place(), field.Shown(), field.selected ? FieldSelected : FieldIdle);
}

void SetFieldText(TField& field, std::string_view text)
{
    field.text = field.IsNumber() ? text : text.substr(0, field.width);         // half a number would be another one
    field.cursor = int(field.text.size()) + 1;
}

// Only decimals are cut off: a number that is too long stays whole, for the limits to refuse it.
void SetFieldNumber(TField& field, std::string number)
{
    if (const size_t point = number.find('.'); point != number.npos) {
        number.resize(std::min(number.size(), std::max(point, size_t(field.width))));
        while (number.size() > point && (number.back() == '0' || number.back() == '.')) number.pop_back();
    }
    field.text = number;
    field.cursor = int(number.size()) + 1;
}

int ReadCommandLetter()
{
    const int key = UpperCaseGerman(std::string(1, char(ReadKeyCode()))).front();
    return key >= 'A' && key <= 'Z' ? LeaveLetterA + key - 'A' : key >= 1 && key <= 26 ? LeaveLetterA + key - 1 : LeaveNone;
}

int TextCommandCode(TField& field, int key)     // keys that only plain text fields know
{
    switch (key) {
    case CtrlB: return (field.cursor + 155) % 256;
    case CtrlE: return 126;
    case CtrlK: return ReadCommandLetter();
    case CtrlL: return 125;
    case CtrlS: return 127;
    case CtrlY: SetFieldText(field, ""); return LeaveCleared;
    default: return LeaveNone;
    }
}

int ApplyPlainKey(TField& field, int key)
{
    switch (key) {
    case CtrlA: SetClipboardText(field.text); SetFieldText(field, ""); return LeaveNone;
    case CtrlC: SetClipboardText(field.text); return LeaveNone;
    case CtrlV: SetFieldText(field, (field.selected ? "" : field.text) + ClipboardLine()); return LeaveNone;
    }
    if (field.kind == FieldText)
        if (const int code = TextCommandCode(field, key)) return code;
    if (field.kind == FieldUpperCase || field.kind == FieldSecret) key = uint8_t(UpperCaseGerman(std::string(1, char(key))).front());
    if (field.IsNumber() && key == ',') key = '.';
    const bool fits = field.IsNumber() ? std::string_view("0123456789.-+").find(char(key)) != std::string_view::npos : key >= ' ' && char(key) != ForeignKey;
    if ((field.selected && fits) || (field.width == 1 && key >= ' ')) SetFieldText(field, std::string(1, char(key)));
    else ApplyEditKey(field.text, field.cursor, field.width, key, false);
    return LeaveNone;
}

int ApplyExtendedKey(TField& field, int key)
{
    const bool leavesSideways = field.kind == FieldNumberLeaves, control = !CtrlKeyUp();
    switch (key) {
    case KeyLeft: if (leavesSideways || control) return control ? LeaveCtrlLeft : LeaveLeft; break;
    case KeyRight: if (leavesSideways || control) return control ? LeaveCtrlRight : LeaveRight; break;
    case KeyDelete: if (leavesSideways || field.kind == FieldNumberLeavesOnDelete) return LeaveDelete; break;
    case KeyCtrlHome: return 123;
    case KeyCtrlEnd: return 124;
    case AltE: return LeaveLetterA + 25;
    case AltR:
        if (!field.IsNumber()) break;
        if (const auto result = PocketCalculator(); !result.empty()) SetFieldNumber(field, result);
        return LeaveNone;
    }
    if (const char symbol = CharacterOfAltKey(key)) {
        if (field.selected) SetFieldText(field, "");
        if (int(field.text.size()) < field.width) field.text.insert(field.cursor++ - 1, 1, symbol);
        return LeaveNone;
    }
    ApplyEditKey(field.text, field.cursor, field.width, key, true);
    return LeaveNone;
}

int FieldStep(TField& field)
{
    BlinkTextCursor(field.Place(), field.Shown(), field.cursor);
    const auto input = ReadFieldInput();
    if (const int code = LeavingCodeOf(input)) return code == LeaveDown && !input.Extended ? LeaveNext : code;
    if (input.Key == 0 || (input.Extended && input.Key == KeyF9)) return LeaveNone;        // the help was shown, and all is as it was
    const int code = input.Extended ? ApplyExtendedKey(field, input.Key) : ApplyPlainKey(field, input.Key);
    field.selected = false;
    DrawField(field);
    return code;
}

}  // namespace

static int EditField(TField field)
{
    const TFreshInput fresh;
    if (field.IsNumber()) {
        field.selected = true;
        field.text = TrimLeadingBlanks(field.text);
    }
    field.cursor = std::clamp(field.cursor, 1, int(field.text.size()) + 1);
    WaitMouseRelease();
    HideSoftCursor();
    DrawField(field);
    int code = LeaveNone;
    while (code == LeaveNone) code = FieldStep(field);
    field.selected = false;
    DrawField(field);
    return code;
}

int EditField(int column, int row, int width, int kind, std::string& text, int& cursor)
{
    return EditField({column, row, width, kind, text, cursor, false});
}

int EditTextField(int column, int row, int width, int kind, std::string& text)
{
    int cursor = int(text.size()) + 1;
    return EditField(column, row, width, kind, text, cursor);
}

int EditMarkedText(int column, int row, int width, int kind, std::string& text)
{
    int cursor = int(text.size()) + 1;
    return EditField({column, row, width, kind, text, cursor, true});
}

// --- numbers --------------------------------------------------------------------------------------

namespace {

enum class TOutside { AsksAgain, IsClamped };

// Whoever only passes through a field leaves its value exactly as it was, digits that don't show included.
template <class T, class TShow, class TRead>
int EditNumber(T& value, T minimum, T maximum, int column, int row, int width, TOutside outside, TShow show, TRead read, bool* wasTyped = nullptr)
{
    const auto allowed = [=](T number) { return std::clamp(number, minimum, std::max(minimum, maximum)); };
    const T before = value = allowed(value);
    for (;;) {
        const auto shown = TrimLeadingBlanks(show(value));
        auto text = shown;
        const int code = EditTextField(column, row, width, FieldNumber, text);
        const auto typed = read(text);
        if (code == LeaveCancel) value = before;
        else if (text != shown && typed.error != 0) {
            SignalBeep();
            continue;
        } else if (text != shown) {
            value = allowed(T(typed.value));
            if (show(value) != show(T(typed.value))) {
                SignalBeep();
                if (outside == TOutside::AsksAgain) continue;
            }
        }
        DrawFieldText({column, row, width, true}, TrimLeadingBlanks(show(value)));
        if (wasTyped) *wasTyped = code != LeaveCancel && text != shown;
        return code;
    }
}

int EditReal(float& value, int column, int row, float maximum, float minimum, int width, int decimals, TOutside outside, bool* wasTyped = nullptr)
{
    return EditNumber(value, minimum, maximum, column, row, width, outside,
                      [=](float number) { return RealToText(width, decimals, number); }, EvaluateNumberInput, wasTyped);
}

}  // namespace

int EditRealField(float& value, int column, int row, float maximum, float minimum, int decimals, int width, bool* wasTyped)
{
    return EditReal(value, column, row, maximum, minimum, width, decimals, TOutside::AsksAgain, wasTyped);
}

int EditRealFieldClamped(float& value, int column, int row, float maximum, float minimum, int decimals)
{
    return EditReal(value, column, row, maximum, minimum, 8, decimals, TOutside::IsClamped);
}

int EditIntField(int& value, int maximum, int minimum, int width, int column, int row)
{
    return EditNumber(value, minimum, maximum, column, row, width, TOutside::AsksAgain, [=](int number) { return IntToText(number, width); },
                      [](std::string_view text) { return TextToInt(TrimLeadingBlanks(text)); });
}

// --- frames with buttons in the title -------------------------------------------------------------

static void PlaceTitleButton(TScreenRegion& region, int x2, int y1, int fromRight, std::string_view icon)
{
    PlaceIconButton(region, x2 - 4 - 22 * fromRight, y1 + 4, icon);
}

void MakeCancelButton(int x, int y, TScreenRegion& region)
{
    region.Used = true;
    PlaceIconButton(region, x, y, "Abbruch");
}

void MakeOkButton(int x, int y, TScreenRegion& region)
{
    region.Used = true;
    PlaceIconButton(region, x, y, "OK");
}

void OpenOkCancelBoxAt(int x1, int y1, int x2, int y2, std::string_view title, TScreenRegion& ok, TScreenRegion& cancel)
{
    DrawWindowBox(x1, y1, x2, y2, title, BoxHighlight);
    MakeCancelButton(x2 - 26, y1 + 4, cancel);
    MakeOkButton(x2 - 48, y1 + 4, ok);
}

void DrawOkCancelFrame(const TPopupWindowRecord& window, std::string_view title, bool filled, TScreenRegion& ok, TScreenRegion& cancel)
{
    while (title.size() > 1 && TextWidthDialogFont(title) > window.X2 - window.X1 - 60) title.remove_suffix(1);
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, title, BoxGradientFromRight);
    if (filled) DrawSunkenBox(window.X1 + 4, window.Y1 + 27, window.X2 - 4, window.Y2 - 4);
    else DrawSunkenFrame(window.X1 + 4, window.Y1 + 27, window.X2 - 4, window.Y2 - 4);
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, cancel);
    MakeOkButton(window.X2 - 48, window.Y1 + 4, ok);
}

void DrawFiveButtonFrame(int x1, int y1, int x2, int y2, std::string_view title, int kind,
                         TScreenRegion& help, TScreenRegion& open, TScreenRegion& saveAs, TScreenRegion& ok, TScreenRegion& cancel)
{
    DrawWindowBox(x1, y1, x2, y2, title, kind);
    PlaceTitleButton(cancel, x2, y1, 1, "Abbruch");
    PlaceTitleButton(ok, x2, y1, 2, "OK");
    PlaceTitleButton(saveAs, x2, y1, 3, "SpeichUnter");
    PlaceTitleButton(open, x2, y1, 4, "OEFFNEN");
    PlaceTitleButton(help, x2, y1, 5, "KHilfe");
}

// --- Esc ------------------------------------------------------------------------------------------

bool ConfirmEscAbort()
{
    if (!AskYesNoText(QuestionStop)) return false;
    ErrorCode = ErrorAborted;
    LogError(CurrentCommand, TimeText() + " Abbruch mit Esc-Taste");
    return true;
}

bool EscPressed() { return EscTyped() && ConfirmEscAbort(); }

bool EscPressedUnclipped()
{
    if (!EscTyped()) return false;
    auto& target = DrawingTarget();
    const auto clip = target.Clip();
    const auto origin = target.Origin();
    ResetViewport();
    if (ConfirmEscAbort()) return true;
    target.SetClip(clip);
    target.SetOrigin(origin.x, origin.y);
    return false;
}
