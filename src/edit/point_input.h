// How the drawing tools ask for points: clicked and caught by the contour's start, guide lines and elements, typed, or
// found with the menu behind the middle button.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "edit/guide_lines.h"
#include "edit/open_contour.h"
#include "edit/rubber_band.h"
#include "ui/widgets/status_line.h"

// A loop that waits for an answer, with a preview:
//     TPointInput input(drawing, GetProgramText(35));
//     while (input.Waits()) input.Show(CircleTo(input.Cursor()));
//     if (!input.Given()) return;
class TPointInput {
public:
    using TCatch = std::function<void(TVectorRecord2D&)>;      // in place of the usual one; works while the cursor moves, too
    TPointInput(TConstructionState& state, std::string_view line, TCatch catcher = {}) : TPointInput(&state, line, std::move(catcher)) {}
    explicit TPointInput(std::string_view line, TCatch catcher = {}) : TPointInput(nullptr, line, std::move(catcher)) {}     // no contour is drawn
    bool Waits();                              // one turn; false once there is an answer
    TVectorRecord Cursor() const;
    void Show(TVectorArray preview, std::string_view notice = {});
    char TakeLetter(std::string_view letters);             // one typed in front of everything else; 0: none

    void Accept();                             // as a click would
    bool PointerMoved() const;                 // since the question
    bool Given() const { return given; }       // else cancelled, or the pointer went to the menus
    bool RightClicked() const;                 // not Esc, a snap that failed or a window that closes, which cancel too
    TCoordinateInput Typed() const { return ParseCoordinateInput(text); }
    TVectorRecord Point();                     // two typed numbers, or:
    TVectorRecord Pointed();                   // the place of the click
    TVectorRecord Picked();                    // Point(), but a click counts under the pointer: nothing has caught it

    int snapsTo = SnapCurrentLayer;            // of the menu; another one also catches clicks, in place of the user's choice
    bool endsAtMenus = true;                   // when the pointer goes there
    int fewestNumbers = 2, mostNumbers = 2;    // that may be typed

private:
    TPointInput(TConstructionState* state, std::string_view line, TCatch catcher);
    void Prompt();
    void FindWithMenu();
    void Catch() const;
    bool CaughtByStart(const TVectorRecord2D& point) const;

    TConstructionState nothingDrawn{.catchRadius = SnapCatchRadius};
    TConstructionState& drawing;
    std::string prompt, text, shownNotice;
    TCatch ownCatcher;
    TRubberBand band;
    int askedAtX = 0, askedAtY = 0;            // the pointer
    bool wasOutside = false;                   // the pointer, of the menus
    bool found = false;                        // with the menu: exact as it is
    bool given = false, searched = false;
};

// EditTextField in the status line. A click beside the work area ends it, too, and still chooses what lies there.
int EditStatusText(std::string_view question, int width, std::string& text);

// As many as the question asks for. Otherwise the user is told, and the question should stand again with its text.
bool HasNumbers(std::string_view text, int fewest, int most);
bool Mistyped(std::string_view text, int fewest, int most);        // entered so: Enter would take the place where the pointer happens to be

std::optional<TVectorRecord> InputConstructionPoint(TConstructionState& drawing, std::string_view prompt);
std::optional<TVectorRecord> InputPointWithRubberBand(TConstructionState& drawing, std::string_view prompt);     // from the last point
TVectorArray BandBetween(const TVectorRecord& from, const TVectorRecord& to);

// A line to the point, or a dotted one to a new start.
void CommitConstructionPoint(TConstructionState& drawing, const TVectorRecord& point, uint8_t kind);

// --- commands that place single positions ---
void AddConstructionPoint(TConstructionState& drawing, uint8_t kind);    // 102, 103
void DrawDrillMark(TConstructionState& drawing);                         // 94
void InputPositionByValues(TConstructionState& drawing);                 // 104
void InputPositions(TConstructionState& drawing);                        // 105
void InputPositionsByMouse(TConstructionState& drawing);                 // 93
void InputPosition3D(TConstructionState& drawing);                       // 131
