#include "ui/widgets/status_line.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>
#include <vector>

#include "platform/clock.h"
#include "services/current_command.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/calculator.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/marked_text.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

constinit int StatusLineMode = 0;
constinit int InputColumn = 1, InputMaxLength = 1, InputCursor = 1;
constinit bool AutomarkOn = false;

static constinit int noticeWidth = 0;          // of the last notice box since the line was cleared
static constinit bool inputMarked = false;

namespace {
struct TMessage { std::string text; int color; };
std::vector<TMessage> LeftMessages;
}

constexpr int BandTop = 17, InputRow = 2;
constexpr int LineInUse = 1, LineHasText = 2;

// --- messages -------------------------------------------------------------------------------------

void ClearStatusLine()
{
    HideSoftCursor();
    HideTextCursor();
    DrawSunkenBox(0, BandTop, StatusLineWidth, TopBarHeight - 1);
    noticeWidth = 0;
    if (StatusLineWidth < InputColumn * 8 + 200) {
        DrawButtonBar();
        InputColumn = 1;
    }
    StatusLineMode = LineInUse;
}

void PrintStatusLine(int line, std::string_view text, int background, int textColor)
{
    if (StatusLineMode == 0 || line <= 0) ClearStatusLine();
    line = std::abs(line);
    text = text.substr(0, std::max(StatusLineWidth / 8 - 1, 0));
    if (line == 1 && background != ColorWhite) CellLabel(1, InputRow, text, background, textColor, false);
    else {
        SetPenColor(textColor);
        DrawTextDialogFont(8, line * 16 + 21, text);
    }
    StatusLineMode |= LineHasText;
}

void RefreshStatusLine()
{
    if (MenuState == 0) ClearStatusLine();
    else if (StatusLineMode != 0) RestoreButtonBar();
}

static void DrawMessages()
{
    ClearStatusLine();
    for (int line = 2 - int(LeftMessages.size()); const auto& message : LeftMessages) PrintStatusLine(line++, message.text, ColorWhite, message.color);
}

void ShowStatusMessage(std::string_view text, int textColor)
{
    const auto withoutCount = [](std::string_view message) { return message.substr(0, message.find_last_not_of("0123456789") + 1); };
    std::erase_if(LeftMessages, [&](const auto& message) { return withoutCount(message.text) == withoutCount(text); });
    if (LeftMessages.size() == 2) LeftMessages.erase(LeftMessages.begin());
    LeftMessages.push_back({std::string(text), textColor});
    DrawMessages();
}

void ShowOutputMessage(std::string_view text)
{
    if (LeftMessages.size() == 2) LeftMessages.erase(LeftMessages.begin());
    LeftMessages.insert(LeftMessages.begin(), {std::string(text), 274});
    DrawMessages();
}

bool ShowLeftMessages()
{
    if (LeftMessages.empty()) return false;
    DrawMessages();
    LeftMessages.clear();
    return true;
}

bool StatusTextStands() { return StatusLineMode & LineHasText; }
void EndStatusText() { StatusLineMode &= ~LineHasText; }
bool StatusTextCovers(int x) { return StatusTextStands() && x < StatusLineWidth; }

void ShowStatusNoticeWithIcon(std::string_view icon, std::string_view text)
{
    if (StatusLineMode == 0) ClearStatusLine();
    const int width = TextWidthDialogFont(text) + (icon.empty() ? 8 : 24);
    FillRectRGB(StatusLineWidth - std::max(width, noticeWidth) - 2, 19, StatusLineWidth - 3, 34, 0xFFFFFF);
    if (!icon.empty()) DrawNamedBitmap(StatusLineWidth - 19, 19, 16, 16, icon);
    SetPenColor(5);                                  // dark enough to be read on white
    DrawTextDialogFont(StatusLineWidth - width - 2, 23, text);
    noticeWidth = width;
    StatusLineMode |= LineHasText;
}

void ShowStatusNotice(std::string_view text) { ShowStatusNoticeWithIcon("", text); }

void ShowAutomarkNotice()
{
    if (!AutomarkOn) return RestoreButtonBar();
    PrintStatusLine(-1, "*** VEZ Automark is on - disable with <F3> ***", ColorWhite, ColorSelected);
}

// --- typing into the line -------------------------------------------------------------------------

bool HundredthsElapsed(uint32_t& stamp, int interval)
{
    const auto now = TickCount();
    if (now - stamp < uint32_t(interval) * 10) return false;
    stamp = now;
    return true;
}

void WaitForMouseButton()
{
    WaitMouseRelease();
    while (MouseState() == MouseNone) TrackCursor();
}

bool ClickedBesideWorkArea() { return MouseState() == MouseLeft && LastKey == NoKey && !WorkAreaRegion.Contains(MouseX, MouseY); }

void StartStatusInput(std::string_view prompt)
{
    ClearStatusLine();
    SetPenColor(ColorBlack);
    DrawTextDialogFont(10, 21, TrimLeadingBlanks(prompt));
    InputColumn = 1;
    InputMaxLength = std::max(StatusLineWidth / 8 - 1, 1);
    InputCursor = 1;
    PenUp = true;
}

static TFieldPlace InputPlace() { return {InputColumn, InputRow, InputMaxLength}; }

void MarkStatusInput(std::string_view text)
{
    inputMarked = true;
    HideTextCursor();
    DrawFieldText(InputPlace(), text, FieldSelected);
}

bool TakeInputMark() { return std::exchange(inputMarked, false); }

// As long as nothing is typed the pointer picks points and a letter may mean a click; after that keys are text.
static void WaitForInputKey(std::string_view typed)
{
    BlinkTextCursor(InputPlace(), typed, InputCursor);
    if (typed.empty()) {
        const bool before = std::exchange(TypingAhead, true);      // a zoom that is drawn here must not take the next digits
        TrackCursor();
        TypingAhead = before;
    } else {
        LastKey = NoKey;
        ExtendedKeyFlag = false;
        HideSoftCursor();
        UpdateMouseState();
        if (MouseState() == MouseNone && KeyWaiting()) {
            LastKey = ReadKeyCode();
            ExtendedKeyFlag = LastKey == 0;
            if (ExtendedKeyFlag) LastKey = ReadKeyCode();
        }
    }
    if (UiInterrupt == InterruptLeaves) MouseButtons = MouseRight;
}

void EditStatusInputStep(std::string& text)
{
    constexpr int altR = 19, altRTranslated = 'R' + 128;       // TrackCursor gives it another code than the key queue
    WaitForInputKey(text);
    if (MouseState() != MouseNone) inputMarked = false;        // a click answers, and the next text is another one
    if (MouseState() != MouseNone || LastKey == NoKey) return;
    const int key = LastKey;
    if (TakeInputMark() && !ExtendedKeyFlag && key >= ' ') text.clear(), InputCursor = 1;
    if (!ExtendedKeyFlag && key == '\r') MouseButtons = MouseLeft;
    else if (!ExtendedKeyFlag && key == KeyEscape) MouseButtons = MouseRight;
    else if (ExtendedKeyFlag && (key == altR || key == altRTranslated)) {
        if (const auto result = PocketCalculator(); !result.empty()) text = result.substr(0, InputMaxLength);
        InputCursor = int(text.size()) + 1;
    } else ApplyEditKey(text, InputCursor, InputMaxLength, key, ExtendedKeyFlag);
    HideTextCursor();
    DrawFieldText(InputPlace(), text);
    BlinkTextCursor(InputPlace(), text, InputCursor);
}

// --- points and rectangles ------------------------------------------------------------------------

static bool BelongsToNumber(char c) { return std::string_view("0123456789.,-+*x/:Ww").find(c) != std::string_view::npos; }

static void OfferCoordinateHelp()
{
    if (!AskYesNoTwoLines(GetProgramText(1610), GetProgramText(1865)) || !HelpKeyProc) return;
    const THelpAbout help(7802);
    HelpKeyProc();
}

static TCoordinateInput ReadNumbers(std::string_view text)
{
    constexpr float limit = 1000000;           // millimetres: no drawing can hold more
    TCoordinateInput input;
    auto at = text.begin();
    for (int i = 0; i < 6; i++) {
        at = std::find_if(at, text.end(), BelongsToNumber);
        const auto end = std::find_if_not(at, text.end(), BelongsToNumber);
        if (at == end) break;
        std::string token(at, end);
        std::ranges::replace(token, ',', '.');
        const auto number = EvaluateNumberInput(token);
        if (number.error || !(std::abs(number.value) < limit)) return {};
        auto& point = input.Points[i / 2];
        (i % 2 == 0 ? point.x : point.y) = number.value;
        input.Count = i + 1;
        at = end;
    }
    return input;
}

// A comma is always a decimal sign; blanks divide the numbers.
TCoordinateInput ParseCoordinateInput(std::string_view text, int expected)
{
    const auto input = ReadNumbers(text);
    if (input.Count != 0 && expected != 0 && input.Count != expected) OfferCoordinateHelp();
    return input;
}

TVectorRecord2D AskPointOnGrid(std::string_view prompt, bool leaveAtSidePanel)
{
    std::string text;
    bool wasOutside = false, atSidePanel = false;
    StartStatusInput(prompt);
    WaitMouseRelease();
    while (MouseState() == MouseNone && !atSidePanel) {
        EditStatusInputStep(text);
        if (!leaveAtSidePanel) continue;
        const bool over = CursorOverSideMenus();
        atSidePanel = over && wasOutside;
        wasOutside |= !over;
    }
    const uint8_t kind = atSidePanel ? 255 : MouseState() == MouseRight || (text.empty() && ClickedBesideWorkArea()) ? 0 : 10;
    const bool entered = kind == 10 && LastKey == '\r' && !text.empty();
    const auto typed = kind == 10 ? ParseCoordinateInput(text, 2) : TCoordinateInput{};
    ClearStatusLine();
    if (typed.Count == 2) return {kind, typed.Points[0].x, typed.Points[0].y};
    if (entered) return AskPointOnGrid(prompt, leaveAtSidePanel);      // the pointer's place is not what was meant
    return {kind, CursorWorldPos.x, CursorWorldPos.y};
}

TVectorRecord2D AskPoint(std::string_view prompt, bool leaveAtSidePanel)
{
    const TFreeCursor picks;
    return AskPointOnGrid(prompt, leaveAtSidePanel);
}

namespace {

// The rubber rectangle, drawn with exclusive or: moving it erases the old one.
struct TRubberRect {
    TExtentsRecord box;
    void (*catchPoint)(TVectorRecord2D&);
    void Flip() const
    {
        HideSoftCursor();
        SetLineStyle(0, SolidLine, 1);
        SetDrawMode(XorMode, XorColor);
        DrawWorldRect(box);
        SetCopyMode();
    }
    void FollowCursor()
    {
        auto at = CursorWorldPos;
        catchPoint(at);
        MoveTo(at.x, at.y);
    }
    void MoveTo(float x, float y)
    {
        if (box.max.x == x && box.max.y == y) return;
        Flip();
        box.max.x = x, box.max.y = y;
        Flip();
    }
};

bool StartsDragging()                          // the button stays down and the pointer moves away
{
    const int x = CursorX, y = CursorY;
    const auto start = TickCount();
    while (MouseState() != MouseNone) {
        TrackCursor();
        const bool moved = std::abs(CursorX - x) > 6 || std::abs(CursorY - y) > 6;
        if (moved && TickCount() - start > 200 && MouseState() == MouseLeft) return true;
    }
    return false;
}

bool PickOtherCornerByClick(TRubberRect& rubber)
{
    std::string text;
    StartStatusInput(GetProgramText(7));
    while (MouseState() == MouseNone) {
        EditStatusInputStep(text);
        if (text.empty()) rubber.FollowCursor();
    }
    const bool given = MouseState() == MouseLeft, entered = given && LastKey == '\r' && !text.empty();
    const auto typed = given ? ParseCoordinateInput(text, 2) : TCoordinateInput{};
    if (typed.Count == 2) rubber.MoveTo(typed.Points[0].x, typed.Points[0].y);
    ClearStatusLine();
    WaitMouseRelease();
    return entered && typed.Count != 2 ? PickOtherCornerByClick(rubber) : given;
}

bool PickOtherCornerByDragging(TRubberRect& rubber)
{
    while (MouseState() == MouseLeft) {
        TrackCursor();
        rubber.FollowCursor();
    }
    return true;
}

}  // namespace

std::optional<TExtentsRecord> PickRectangle(void (*catchPoint)(TVectorRecord2D&))
{
    auto first = AskPointOnGrid(GetProgramText(6));
    if (first.kind == 0) return {};
    const bool typed = first.x != CursorWorldPos.x || first.y != CursorWorldPos.y;
    if (!typed) catchPoint(first);
    TRubberRect rubber{{{KindBoxMin, first.x, first.y}, {KindBoxMax, first.x, first.y}}, catchPoint};
    rubber.Flip();
    const bool given = StartsDragging() ? PickOtherCornerByDragging(rubber) : PickOtherCornerByClick(rubber);
    rubber.Flip();

    const float x1 = rubber.box.min.x, y1 = rubber.box.min.y, x2 = rubber.box.max.x, y2 = rubber.box.max.y;
    rubber.box = {{KindBoxMin, std::min(x1, x2), std::min(y1, y2)}, {KindBoxMax, std::max(x1, x2), std::max(y1, y2)}};
    if (!given || std::abs(x2 - x1) < 0.001f || std::abs(y2 - y1) < 0.001f) return {};
    rubber.Flip();                             // stays on the screen
    return rubber.box;
}

// --- numbers --------------------------------------------------------------------------------------

int AskIntInStatusLine(std::string_view prompt, int& value, int maximum, int minimum)
{
    StartStatusInput(prompt);
    const int code = EditIntField(value, maximum, minimum, 8, InputColumn, InputRow);
    ClearStatusLine();
    return code;
}

static void DrawStatusSpinValue(const TSpinFieldRecord& spin)
{
    const int x1 = spin.StatusMinusRegion.x2 + 1, x2 = spin.StatusPlusRegion.x1 - 1, y1 = spin.StatusMinusRegion.y1;
    DrawSunkenBox(x1, y1, x2, spin.StatusMinusRegion.y2 - 1);
    const auto text = TrimLeadingBlanks(RealToText(8, spin.Decimals, spin.Value));
    SetPenColor(ColorBlack);
    DrawTextDialogFont(x2 - 5 - TextWidthDialogFont(text), y1 + 8, text);
}

void StartStatusSpinInput(std::string_view prompt, TSpinFieldRecord& spin)
{
    StartStatusInput(prompt);
    int column = StatusLineWidth / 8 - 16;
    if (column < InputColumn + 9) {
        column = ScreenMaxX < InputColumn * 8 + 200 ? ScreenMaxX / 8 - 16 : InputColumn + 9;
        FillRectRGB(0, 35, column * 8, TopBarHeight - 2, 0xFFFFFF);
    }
    const int x = column * 8, y1 = TopBarHeight - 25, y2 = TopBarHeight - 1;
    spin.StatusMinusRegion = {true, x + 4, y1, x + 32, y2};
    spin.StatusPlusRegion = {true, x + 96, y1, x + 124, y2};
    DrawIconButton("StepMinus", spin.StatusMinusRegion, ColorScheme.Highlight, false);
    DrawIconButton("StepPlus", spin.StatusPlusRegion, ColorScheme.Highlight, false);
    DrawStatusSpinValue(spin);
    InputMaxLength = std::clamp(column - InputColumn, 1, 39);
    InputCursor = 1;
}

void StatusSpinInputStep(TSpinFieldRecord& spin)
{
    EditStatusInputStep(spin.Text);
    const bool minus = spin.StatusMinusRegion.Contains(CursorX, CursorY), plus = spin.StatusPlusRegion.Contains(CursorX, CursorY);
    if (!spin.Text.empty() || MouseState() != MouseLeft || (!minus && !plus)) {
        if (MouseState() == MouseNone) ReleaseSpinButton(spin);
        return;
    }
    if (StepSpinValue(spin, plus ? 2 : 1)) DrawStatusSpinValue(spin);
}
