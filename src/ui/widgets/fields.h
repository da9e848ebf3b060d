// Fields edited in place on the grid of 8 x 16 characters, the frames of small dialogs with their title buttons,
// and the question whether Esc is meant. Every editor returns how it was left, so that a dialog can go on from there.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "services/screen_region.h"
#include "ui/widgets/popup_window.h"

enum TLeavingCode {
    LeaveNone = 0,
    LeavePicked = 1,                           // an entry of a choice list was clicked
    LeaveNext = 2,                             // Enter, Tab or the left button
    LeaveCancel = 3,                           // Esc, the right button or UiInterrupt
    LeaveUp = 4, LeaveDown = 5, LeavePageDown = 6, LeavePageUp = 7,
    LeaveF1 = 8, LeaveF2 = 9, LeaveF3 = 10, LeaveF4 = 11, LeaveF8 = 15, LeaveF10 = 17,
    LeaveAccept = LeaveF1,                     // the OK button of a dialog
    LeaveMiddle = LeaveF2,                     // the middle button
    LeaveCleared = 18, LeaveLetterA = 19,      // Ctrl+Y; Ctrl+K and a letter
    LeaveLeft = 45, LeaveRight = 46, LeaveDelete = 47,
    LeaveCtrlRight = 121, LeaveCtrlLeft = 122,
};

// One turn of a loop that waits for the user: a mouse button (TMouseState) or a key as it was typed, not both.
struct TFieldInput {
    int Mouse = 0;
    int Key = 0;                               // 0: none
    bool Extended = false;
};
TFieldInput ReadFieldInput();
int LeavingCodeOf(const TFieldInput& input);   // of buttons, Enter, Tab, Esc and the keys below
int LeavingCodeOfKey(int extendedKey);         // of the arrows, page and function keys; 0 for the others
// UiInterrupt ends an input, so that its owner can draw everything again. A redraw from before it began doesn't count.
class TFreshInput {
public:
    TFreshInput();
    ~TFreshInput();
    TFreshInput(const TFreshInput&) = delete;
private:
    bool redrawnBefore;
};

enum TFieldKind { FieldText, FieldUpperCase, FieldNumber, FieldNumberLeaves, FieldNumberLeavesOnDelete, FieldSecret = 6 };

// A number is selected at first: the first digit replaces it. Esc keeps the old value of the typed fields.
int EditField(int column, int row, int width, int kind, std::string& text, int& cursor);
int EditTextField(int column, int row, int width, int kind, std::string& text);
// wasTyped tells whether anything was, be it the same number.
int EditRealField(float& value, int column, int row, float maximum, float minimum, int decimals, int width = 8, bool* wasTyped = nullptr);
int EditRealFieldClamped(float& value, int column, int row, float maximum, float minimum, int decimals);     // doesn't ask again
int EditIntField(int& value, int maximum, int minimum, int width, int column, int row);

// One key of a text field: characters, Backspace, Delete, Ctrl+Y and the cursor keys; false for all others.
char CharacterOfAltKey(int scanCode);           // characters that the keyboard lacks, by Alt and a letter; 0: none
bool ApplyEditKey(std::string& text, int& cursor, int maxLength, int key, bool extended);

// A field's place in characters of 8 x 16. Numbers stand at its right end.
struct TFieldPlace {
    int Column = 0, Row = 0, Width = 0;
    bool RightAligned = false;
};
struct TFieldColors { TColor Background, Text; };
constexpr TFieldColors FieldIdle{0xFFFFFF, 0}, FieldSelected{AccentColor, 0xFFFFFF};
void DrawFieldText(const TFieldPlace& place, std::string_view text, const TFieldColors& colors = FieldIdle);
// The text cursor, in front of the character that it counts to from 1. Call it on every turn of a loop.
void BlinkTextCursor(const TFieldPlace& place, std::string_view text, int cursor);
void HideTextCursor();

void MakeCancelButton(int x, int y, TScreenRegion& region);
void MakeOkButton(int x, int y, TScreenRegion& region);
void OpenOkCancelBoxAt(int x1, int y1, int x2, int y2, std::string_view title, TScreenRegion& ok, TScreenRegion& cancel);
void DrawOkCancelFrame(const TPopupWindowRecord& window, std::string_view title, bool filled, TScreenRegion& ok, TScreenRegion& cancel);
// Draws those of the buttons whose Used is set.
void DrawFiveButtonFrame(int x1, int y1, int x2, int y2, std::string_view title, int kind,
                         TScreenRegion& help, TScreenRegion& open, TScreenRegion& saveAs, TScreenRegion& ok, TScreenRegion& cancel);

// Every long operation polls this. After a yes ErrorCode is 1 and the operation ends.
bool EscPressed();
bool EscPressedUnclipped();                    // asks over the whole window, whatever the viewport is
bool ConfirmEscAbort();
