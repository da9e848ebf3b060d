#include "edit/point_input.h"

#include <algorithm>

#include "edit/centring.h"
#include "edit/element_frame.h"
#include "edit/object_snap.h"
#include "screen/command_input.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/marked_text.h"
#include "ui/world_view.h"

static bool PointerOverMenus() { return CursorOverSideMenus() || (MenuBarRegion.Used && MenuBarRegion.Contains(CursorX, CursorY)); }
static bool DrawingShows() { return ActiveModule != ModuleFontEditor; }       // else its points mustn't be found

int EditStatusText(std::string_view question, int width, std::string& text)
{
    constexpr int row = 2;
    StartStatusInput(question);
    LastKey = NoKey;
    const auto edit = TakeInputMark() ? EditMarkedText : EditTextField;
    int code;
    do code = edit(InputColumn, row, width, FieldText, text);
    while (code >= LeaveCleared);
    PressChooses = ClickedBesideWorkArea();
    return code;
}

bool HasNumbers(std::string_view text, int fewest, int most)
{
    const int count = ParseCoordinateInput(text).Count;
    if (count >= fewest && count <= most) return true;
    if (count == 0) SignalBeep();
    else ParseCoordinateInput(text, most);                // offers help
    WaitMouseRelease();
    MarkStatusInput(text);
    return false;
}

bool Mistyped(std::string_view text, int fewest, int most)
{
    return MouseState() == MouseLeft && LastKey == '\r' && !text.empty() && !HasNumbers(text, fewest, most);
}

// --- the loop ------------------------------------------------------------------------------------

TPointInput::TPointInput(TConstructionState* state, std::string_view line, TCatch catcher)
    : drawing(state ? *state : nothingDrawn), prompt(line), ownCatcher(std::move(catcher))
{
    Prompt();
    WaitMouseRelease();
    askedAtX = MouseX, askedAtY = MouseY;
}

void TPointInput::Prompt()
{
    constexpr int snapHint = 5650;
    StartStatusInput(TrimTrailingBlanks(prompt) + (DrawingShows() ? "     " + GetProgramText(snapHint) : ""));
    InputCursor = int(text.size()) + 1;
    shownNotice.clear();
}

// The pointer leaves the tool when it goes to the menus. One that is still there from choosing the tool comes out first.
bool TPointInput::Waits()
{
    if (StatusLineMode == 0) Prompt();        // the window was drawn again
    EditStatusInputStep(text);
    if (MouseState() == MouseMiddle) FindWithMenu();
    else if (text.empty()) Catch();

    PressChooses = text.empty() && !found && ClickedBesideWorkArea();
    const bool over = PointerOverMenus(), left = (over && wasOutside && endsAtMenus) || PressChooses;
    wasOutside = wasOutside || !over;
    const bool onlyEnter = MouseState() == MouseLeft && !left && text.empty() && !found;
    const bool hasNoPlace = onlyEnter && !WorkAreaRegion.Contains(MouseX, MouseY);
    if ((MouseState() == MouseNone && !left) || hasNoPlace || Mistyped(text, fewestNumbers, mostNumbers)) return true;
    given = !left && MouseState() != MouseRight;
    band.Hide();
    return false;
}

void TPointInput::FindWithMenu()
{
    if (!DrawingShows()) return WaitMouseRelease();
    band.Hide();
    SnapPoint(CursorWorldPos, text, snapsTo, drawing.lastPoint);
    drawing.catchRadius = 0;
    found = MouseState() == MouseLeft;
    searched = MouseState() != MouseNone;
    if (searched) return;
    Prompt();                                 // nothing was chosen, the tool still asks
    WaitMouseRelease();
}

bool TPointInput::CaughtByStart(const TVectorRecord2D& point) const
{
    constexpr int smallestRadius = 8;
    const auto& start = drawing.contourStart;
    const float radius = float(std::max(drawing.catchRadius, smallestRadius)) / ScaleX;
    return start.kind != KindEmpty && PointDistance({KindPoint, point.x, point.y, 0}, start) < radius;
}

void TPointInput::Catch() const
{
    if (ownCatcher) return ownCatcher(CursorWorldPos);
    if (drawing.catchRadius == 0) SnapToGuideLines(CursorWorldPos);
    if (CaughtByStart(CursorWorldPos)) CursorWorldPos = {KindPoint, drawing.contourStart.x, drawing.contourStart.y};
}

TVectorRecord TPointInput::Cursor() const { return {KindPoint, CursorWorldPos.x, CursorWorldPos.y, 0}; }

void TPointInput::Show(TVectorArray preview, std::string_view notice)
{
    preview.insert(preview.begin(), drawing.marks.begin(), drawing.marks.end());
    band.Show(std::move(preview));
    if (notice == shownNotice || !text.empty()) return;
    shownNotice = notice;
    ShowStatusNotice(notice);
}

char TPointInput::TakeLetter(std::string_view letters)
{
    if (text.empty()) return 0;
    const char letter = UpperCaseGerman(text.substr(0, 1))[0];
    if (letters.find(letter) == std::string_view::npos) return 0;
    text.erase(0, 1);
    Prompt();
    return letter;
}

void TPointInput::Accept()
{
    band.Hide();
    given = true;
    MouseButtons = MouseLeft;
}

bool TPointInput::RightClicked() const { return MouseState() == MouseRight && LastKey == NoKey && UiInterrupt != InterruptLeaves && !searched; }

bool TPointInput::PointerMoved() const { return MouseX != askedAtX || MouseY != askedAtY; }

TVectorRecord TPointInput::Point()
{
    const auto typed = Typed();
    const auto point = typed.Count == 2 ? TVectorRecord{KindPoint, typed.Points[0].x, typed.Points[0].y, 0} : Pointed();
    drawing.marks.push_back({KindContour, point.x, point.y, 0});
    return point;
}

TVectorRecord TPointInput::Pointed()
{
    auto point = CursorWorldPos;
    if (!found && ownCatcher) ownCatcher(point);
    else if (!found && !CaughtByStart(point)) SnapPointToNearest(point, snapsTo == SnapCurrentLayer ? SnapCatchValue : snapsTo);
    return {KindPoint, point.x, point.y, 0};
}

TVectorRecord TPointInput::Picked()
{
    if (found || Typed().Count == 2) return Point();
    const auto [kind, x, y] = ScreenToWorld(MouseX, MouseY);
    return {KindPoint, x, y, 0};
}

// --- points --------------------------------------------------------------------------------------

TVectorArray BandBetween(const TVectorRecord& from, const TVectorRecord& to) { return {{KindContour, from.x, from.y, 0}, {KindPoint, to.x, to.y, 0}}; }

std::optional<TVectorRecord> InputConstructionPoint(TConstructionState& drawing, std::string_view prompt)
{
    TPointInput input(drawing, prompt);
    while (input.Waits()) input.Show({});
    if (!input.Given()) return {};
    return input.Point();
}

std::optional<TVectorRecord> InputPointWithRubberBand(TConstructionState& drawing, std::string_view prompt)
{
    TPointInput input(drawing, prompt);
    while (input.Waits()) input.Show(BandBetween(drawing.lastPoint, input.Cursor()));
    if (!input.Given()) return {};
    return input.Point();
}

static void PlaceStart(TConstructionState& drawing, const TVectorRecord& point)
{
    StartContour(drawing, point);
    WriteStart(drawing);
    HideSoftCursor();
    SetDrawMode(CopyMode, 12);
    DrawPointMarker(2, point.x, point.y);     // nothing else shows it
}

void CommitConstructionPoint(TConstructionState& drawing, const TVectorRecord& point, uint8_t kind)
{
    const auto last = drawing.lastPoint;
    if (kind == last.kind && !PointsDiffer(point, last)) return;
    if (kind == KindPoint) return AddToContour(drawing, {point});
    PlaceStart(drawing, point);
    SetDrawMode(CopyMode, CurrentLayerColor());
    SetLineStyle(4, DottedLine, 1);
    WorldMoveTo(last.x, last.y);
    WorldLineTo(point.x, point.y);
    SetLineStyle(0, SolidLine, 1);
}

// --- single positions ----------------------------------------------------------------------------

void AddConstructionPoint(TConstructionState& drawing, uint8_t kind)
{
    const auto point = InputConstructionPoint(drawing, GetProgramText(PromptPoint));
    if (!point) return;
    if (kind == KindContour) PlaceStart(drawing, *point);
    else AddToContour(drawing, {*point});
}

void DrawDrillMark(TConstructionState& drawing)
{
    const auto point = InputConstructionPoint(drawing, GetProgramText(PromptPoint));
    if (!point) return;
    StartContour(drawing, *point);
    AddToContour(drawing, {*point});
    SetDrawMode(CopyMode, CurrentLayerColor());
    DrawPointMarker(7, point->x, point->y);
}

void InputPositionByValues(TConstructionState& drawing)
{
    if (const auto point = InputPointWithRubberBand(drawing, GetProgramText(PromptPoint))) CommitConstructionPoint(drawing, *point, KindContour);
}

// A or E takes the place that the user has pointed at. While the pointer rests, the letter waits for typed numbers.
void InputPositions(TConstructionState& drawing)
{
    uint8_t kind = KindPoint;
    TPointInput input(drawing, GetProgramText(PromptPoint) + ' ' + GetProgramText(5652));
    while (input.Waits()) {
        const char letter = input.TakeLetter("AES");
        if (letter == 'S') {
            CloseCurrentContour(drawing);
            MouseButtons = MouseLeft;
            return;
        }
        if (letter) kind = letter == 'A' ? KindContour : KindPoint;
        if (letter && input.PointerMoved() && !KeyWaiting()) {
            input.Accept();
            break;
        }
        input.Show(kind == KindPoint ? BandBetween(drawing.lastPoint, input.Cursor()) : TVectorArray{},
            GetProgramText(kind == KindPoint ? 5655 : 5656));
    }
    if (!input.Given()) return;
    const auto point = input.Point();
    if (kind == KindPoint) CommitConstructionPoint(drawing, point, KindPoint);
    else PlaceStart(drawing, point);
}

// The left button draws a line, the right one jumps; only Esc ends it.
void InputPositionsByMouse(TConstructionState& drawing)
{
    const bool empty = drawing.lastPoint.kind == KindEmpty;
    TPointInput input(drawing, GetProgramText(PromptPoint) + ' ' + GetProgramText(empty ? 5653 : 5654) + ' ' + GetProgramText(371) + ':');
    while (input.Waits()) input.Show(empty ? TVectorArray{} : BandBetween(drawing.lastPoint, input.Cursor()));
    const bool jumps = input.RightClicked();
    if (!input.Given() && !jumps) return;
    const auto point = input.Point();
    if (empty || jumps) PlaceStart(drawing, point);
    else CommitConstructionPoint(drawing, point, KindPoint);
    BeginAgain();
}

static std::optional<TVectorRecord> InputPointWithDepth(TConstructionState& drawing, bool starts)
{
    TPointInput input(drawing, GetProgramText(1636));
    input.endsAtMenus = false;
    input.mostNumbers = 3;
    while (input.Waits()) input.Show(starts ? TVectorArray{} : BandBetween(drawing.lastPoint, input.Cursor()));
    if (!input.Given()) return {};
    const auto typed = input.Typed();
    auto point = typed.Count == 3 ? TVectorRecord{KindLine, typed.Points[0].x, typed.Points[0].y, typed.Points[1].x} : input.Point();
    if (typed.Count < 2) {
        EditPointCoordinates(point);
        MouseButtons = MouseLeft;             // the click still counts: the tool goes on
    }
    return point;
}

// A start lies on the surface. One with a depth is followed by a point of its own there, and waits for the next one with it.
void InputPosition3D(TConstructionState& drawing)
{
    TVectorArray points;
    if (NewContourPending(drawing)) {
        const auto start = InputPointWithDepth(drawing, true);
        if (!start) return;
        if (start->z == 0) PlaceStart(drawing, *start);
        else {
            StartContour(drawing, {KindContour, start->x, start->y, 0});
            points.push_back(*start);
        }
    }
    const auto point = InputPointWithDepth(drawing, false);
    if (!point || (point->kind == drawing.lastPoint.kind && !PointsDiffer(*point, drawing.lastPoint))) return;
    points.push_back(*point);
    AddToContour(drawing, points);
}
