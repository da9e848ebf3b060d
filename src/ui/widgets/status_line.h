// The band below the menu bar, up to StatusLineWidth, as status line: prompts, messages, and the input of points, rectangles and numbers.
// The user types coordinates or clicks in the work area. RestoreButtonBar brings the buttons back.
// The steps return at once; the caller repeats them until MouseState isn't 0 (2 Enter or left, 4 Esc or right).
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "services/vector_records.h"
#include "ui/widgets/spin_box.h"

extern int StatusLineMode;                     // 0: the button bar is shown; bit 0 cleared and in use, bit 1 holds a text
extern int InputColumn, InputMaxLength, InputCursor;
extern bool AutomarkOn;                        // the relief editor marks relief objects by itself

void ClearStatusLine();
void PrintStatusLine(int line, std::string_view text, int background = 261, int textColor = 274);     // line -1 clears first
void RefreshStatusLine();
void ShowStatusNotice(std::string_view text);
void ShowStatusNoticeWithIcon(std::string_view icon, std::string_view text);
void ShowAutomarkNotice();

void StartStatusInput(std::string_view prompt);
void EditStatusInputStep(std::string& text);

// The point's kind: 10 given, 0 cancelled, and 255 when leaveAtSidePanel is set and the pointer went there.
TVectorRecord2D AskPoint(std::string_view prompt, bool leaveAtSidePanel = false);
TVectorRecord2D AskPointOnGrid(std::string_view prompt, bool leaveAtSidePanel = false);    // a place, not a thing that is there
// Stays drawn; nothing when cancelled or too thin. Clicked corners may be caught by something.
std::optional<TExtentsRecord> PickRectangle(void (*catchPoint)(TVectorRecord2D& point) = [](TVectorRecord2D&) {});

struct TCoordinateInput {
    int Count = 0;                             // numbers read, 0 when one of them can't be read
    TVectorRecord2D Points[3];
};
// Up to three pairs such as "10,5 20": a comma is a decimal sign. Another count than the expected one
// offers help; expected 0 takes any.
TCoordinateInput ParseCoordinateInput(std::string_view text, int expected = 0);

int AskIntInStatusLine(std::string_view prompt, int& value, int maximum, int minimum);     // returns the leaving code
void StartStatusSpinInput(std::string_view prompt, TSpinFieldRecord& spin);
void StatusSpinInputStep(TSpinFieldRecord& spin);

void WaitForMouseButton();
bool ClickedBesideWorkArea();                  // with the button: Enter counts as a click, too
bool HundredthsElapsed(uint32_t& stamp, int interval); // true once they are over; the stamp is then the present
