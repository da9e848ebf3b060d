#include "machining/stamps/stamp_dialog.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>

#include "services/current_command.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/correction_parameters.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "tools/tool_library.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"

namespace {

using T = TStampParams;

constexpr TLetterText PassKinds[] = {{PassFlat, 1540}, {PassWithFlank, 1541}, {PassFlankOnly, 1543}, {PassCorners, 1542}};
constexpr TLetterText VCutModes[] = {{SizeAtSurface, 1539}, {SizeAtBottom, 1538}};

// --- the menus behind the buttons -----------------------------------------------------------------

void TellFileError()                          // now: the dialog goes on
{
    ReportCamError();
    ErrorCode = 0;
}

void ParameterSetMenu(T& params)
{
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY, .Title = GetProgramText(818),
                          .Entries = {{GetProgramText(598), "OEFFNEN"}, {GetProgramText(739), "SPEICHE"}}};
    if (ShowPopupMenu(menu) == 1) LoadParameterSet(params);
    if (menu.Chosen == 2) SaveParameterSet(params);
    TellFileError();
}

void ToolGroupMenu(T& params)
{
    enum { EditTools = 1, Lower, Higher, Load, Save, Close };
    constexpr int firstGroup = LayerToolCount, lastGroup = ToolCount - MostStampPasses;
    int group = std::max(params.Passes[0].Tool / MostStampPasses * MostStampPasses, firstGroup);
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY, .Title = GetProgramText(1868)};
    for (;;) {
        menu.Entries = {
            {GetProgramText(1690), "Werkzeug"}, {"- " + std::to_string(group), "DPfeilAuf"}, {"+ " + std::to_string(group), "DPfeilAb"},
            {GetProgramText(598), "OEFFNEN"}, {GetProgramText(739), "SPEICHE"}, {GetProgramText(787), "OK"},
        };
        switch (ShowPopupMenu(menu)) {
        case EditTools: OpenToolLibrary(group, ToolPagePlain); break;
        case Lower: group = std::max(group - MostStampPasses, firstGroup); break;
        case Higher: group = std::min(group + MostStampPasses, lastGroup); break;
        case Load: LoadToolGroup(group), TellFileError(); break;
        case Save: SaveToolGroup(group), TellFileError(); continue;
        default: return;
        }
        AssignToolGroup(params, group);
    }
}

// --- the window -----------------------------------------------------------------------------------

// Places count in characters from the window's corner.
constexpr int Columns = 66, Rows = 26, FirstPassRow = 3, FirstValueRow = 14, HintRow = 21;
constexpr int ToolColumn = 6, KindColumn = 11, NameColumn = 22, ValueColumn = 31, SideColumn = 44, ValueWidth = 10;

struct TField {
    int column = 0, row = 0, width = 0;
    std::function<std::string()> text;
    std::function<int(const TFieldPlace& place)> edit;    // returns the leaving code
    int firstHint = 0, lastHint = 0;
    int pass = -1;                            // whose tool is sketched
    int caption = 0;
    const char* icon = "";
    std::function<bool()> matters = [] { return true; };
};

constexpr struct TButton { int text; const char* icon; void (*run)(T& params); } Buttons[] = {
    {1456, "Parameter", [](T&) { EditCorrectionParameters(DialogCentre); }},
    {1868, "Werkzeug",  ToolGroupMenu},
    {4553, "Stempel",   ParameterSetMenu},
};

class TStampDialog {
public:
    explicit TStampDialog(const T& settings);
    bool Run();
    T params;

private:
    const TModalScreen modal;
    TPopupWindowRecord window;
    TScreenRegion okButton, cancelButton;
    std::vector<TField> fields;
    int current = 0, sketched = 0;
    bool clicked = false;                     // the current field was reached with the mouse

    int X(int column) const { return window.X1 + 8 * column; }
    int Y(int row) const { return window.Y1 + 16 * row; }
    TFieldPlace PlaceOf(const TField& field) const { return {window.X1 / 8 + field.column, window.Y1 / 16 + field.row, field.width, true}; }
    TScreenRegion ButtonRegion(int button) const
    {
        const int top = Y(FirstValueRow + 2 * button) + 2;
        return {true, X(SideColumn), top, X(Columns - 1), top + 26};
    }
    bool Reachable(const TField& field) const { return field.pass <= 0 || params.Passes[field.pass].Tool >= 0 || params.Passes[field.pass - 1].Tool >= 0; }

    void AddPassFields(int pass);
    void AddValueFields();
    void Draw();
    void DrawField(const TField& field) const;
    int EditTool(int pass, const TFieldPlace& place);
    int EditLetter(char& letter, std::span<const TLetterText> choices, const TFieldPlace& place);
    int HandleClick();
    void Step(int by);
};

TStampDialog::TStampDialog(const T& settings) : params(settings)
{
    const auto centre = ScreenCentreCell();
    window.X1 = std::max(centre.x - Columns / 2 * 8, 0);
    window.Y1 = std::max(centre.y - Rows / 2 * 16, 0);
    window.X2 = X(Columns);
    window.Y2 = Y(Rows) - 8;
    window.Rows = Rows;
    window.CellAligned = true;
    for (int pass = 0; pass < MostStampPasses; pass++) AddPassFields(pass);
    AddValueFields();
}

void TStampDialog::AddPassFields(int pass)
{
    auto& choice = params.Passes[pass];
    fields.push_back({ToolColumn, FirstPassRow + pass, 4, [&choice] { return choice.Tool < 0 ? "" : std::to_string(choice.Tool); },
                      [this, pass](const TFieldPlace& place) { return EditTool(pass, place); }, 1523, 1524, pass});
    fields.push_back({KindColumn, FirstPassRow + pass, ValueWidth, [&choice] { return choice.Tool < 0 ? "" : TextOfLetter(PassKinds, choice.Kind); },
                      [this, &choice](const TFieldPlace& place) { return EditLetter(choice.Kind, PassKinds, place); }, 1525, 1528, pass});
}

void TStampDialog::AddValueFields()
{
    int row = FirstValueRow;
    const auto letter = [&](int caption, const char* icon, char& value, std::span<const TLetterText> choices, int firstHint, int lastHint) {
        fields.push_back({ValueColumn, row++, ValueWidth, [&value, choices] { return TextOfLetter(choices, value); },
                          [this, &value, choices](const TFieldPlace& place) { return EditLetter(value, choices, place); },
                          firstHint, lastHint, -1, caption, icon});
    };
    const auto number = [&](int caption, const char* icon, float T::* field, float min, float max, int firstHint, int lastHint) {
        const auto edit = [=, this](const TFieldPlace& place) {
            float value = FieldOf(params, field);
            const int code = EditRealField(value, place.Column, place.Row, max, min, 3, place.Width);
            SetFieldOf(params, field, value);
            return code;
        };
        fields.push_back({ValueColumn, row++, ValueWidth, [=, this] { return RealToText(ValueWidth, 3, FieldOf(params, field)); },
                          edit, firstHint, lastHint, -1, caption, icon});
    };
    letter(2896, "AbraeumVerf", params.Clearing, StampClearings, 1529, 1531);
    number(4554, "AbraeumWinkel", &T::ClearingAngle, -360, 360, 3121, 3122);
    fields.back().matters = [this] { return params.Clearing == ClearZigzag || params.Clearing == ClearLines; };
    number(4555, "AbrauemBreit", &T::ClearingWidth, 0, 100, 3119, 3120);
    fields.back().matters = [this] { return params.Clearing == ClearStrip; };
    letter(4556, "SpiegelGrund", params.VCutMode, VCutModes, 1534, 1535);
    letter(4557, "AKorRichtung", params.Form, StampForms, 1536, 1537);
    number(3219, "_SPITZENOFFSET", &T::ExtraOffset, -100, 10, 3123, 3125);
}

void TStampDialog::DrawField(const TField& field) const
{
    const int y = Y(field.row);
    const bool grey = !Reachable(field) || !field.matters();
    DrawFieldText(PlaceOf(field), field.text(), grey ? TFieldColors{ColorScheme.Highlight, ColorOfIndex(ColorGrey)} : FieldIdle);
    SetPenColor(grey ? ColorGrey : ColorBlack);
    if (field.pass < 0) {
        DrawNamedBitmap(X(2), y + 2, 16, 16, field.icon);
        DrawTextDialogFont(X(ToolColumn), y + TextInRow, GetProgramText(field.caption));
    } else if (field.column == ToolColumn) {
        const auto number = std::to_string(field.pass + 1);
        const int tool = params.Passes[field.pass].Tool;
        DrawTextDialogFont(X(ToolColumn - 2) - 4 - TextWidthDialogFont(number), y + TextInRow, number);
        DrawNamedBitmap(X(ToolColumn - 2) - 2, y + 2, 16, 16, "WerkzeugF" + std::to_string(std::min(field.pass, 6)));
        if (tool >= 0) DrawTextDialogFont(X(NameColumn), y + TextInRow, FitTextToWidth(ReadToolRecord(tool).FrText.str(), 8 * (SideColumn - NameColumn - 3)));
        if (field.pass == sketched) DrawNamedBitmap(X(SideColumn - 2) - 2, y + 2, 16, 16, "PfeilRechts");
    }
}

void TStampDialog::Draw()
{
    HideSoftCursor();
    DrawOkCancelFrame(window, GetProgramText(507), false, okButton, cancelButton);
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
    for (const auto& [column, icon] : {std::pair{ToolColumn + 1, "Werkzeug"}, {KindColumn + 4, "AKorrVerfa"}, {NameColumn, "TexEdit"}})
        DrawNamedBitmap(X(column), Y(FirstPassRow - 1), 16, 16, icon);
    for (const auto& field : fields) DrawField(field);
    DrawToolOfIndex(X(SideColumn), Y(FirstPassRow - 1), X(Columns - 1), Y(FirstPassRow + MostStampPasses), params.Passes[sketched].Tool);
    for (int i = 0; i < int(std::size(Buttons)); i++)
        DrawButton(GetProgramText(Buttons[i].text), Buttons[i].icon, ButtonRegion(i), 0, ColorBlack, ButtonRaised);
    for (const int row : {FirstValueRow, HintRow}) DrawEngravedHLine(window.X1 + 5, Y(row) - 6, window.X2 - 6);
    SetPenColor(ColorBlack);
    const auto& field = fields[current];
    for (int hint = field.firstHint; hint <= field.lastHint; hint++) DrawTextDialogFont(X(2), Y(HintRow + hint - field.firstHint) + 2, GetProgramText(hint));
}

int TStampDialog::EditTool(int pass, const TFieldPlace& place)
{
    int tool = params.Passes[pass].Tool;
    auto text = tool < 0 ? "" : std::to_string(tool);
    int code = EditTextField(place.Column, place.Row, place.Width, FieldNumberLeaves, text);
    if (code == LeaveCancel) return code;
    tool = TrimTrailingBlanks(text).empty() ? -1 : int(std::clamp(std::strtol(text.c_str(), nullptr, 10), -1L, long(ToolCount)));
    if (int chosen = std::clamp(tool, 0, ToolCount - 1); code == LeaveMiddle && SelectToolFromLibrary(chosen, ToolCount - 1, ToolPagePlain)) tool = chosen;
    if (code == LeaveLeft) tool--;
    if (code == LeaveRight) tool++;
    if (code == LeaveDelete) tool = -1;
    params.Passes[pass].Tool = int16_t(std::clamp(tool, -1, ToolCount - 1));
    return code == LeaveDelete ? int(LeavePageUp) : code;
}

// Only a click opens the list at once.
int TStampDialog::EditLetter(char& letter, std::span<const TLetterText> choices, const TFieldPlace& place)
{
    const auto found = std::ranges::find(choices, letter, &TLetterText::letter);
    TChoiceListRecord list{place.Column, place.Row, place.Width, found == choices.end() ? 1 : int(found - choices.begin()) + 1, {}};
    for (const auto& choice : choices) list.Entries.push_back(GetProgramText(choice.text));
    const int before = list.Selected, code = RunChoiceList(list, clicked);
    if (code != LeaveCancel && (list.Selected != before || code == LeavePicked)) letter = choices[list.Selected - 1].letter;
    return code;
}

int TStampDialog::HandleClick()
{
    if (okButton.Contains(MouseX, MouseY)) return LeaveAccept;
    if (cancelButton.Contains(MouseX, MouseY)) return LeaveCancel;
    if (DragPopupWindow(window)) return LeaveNone;
    for (int i = 0; i < int(fields.size()); i++) {
        const auto& field = fields[i];
        const bool hit = TScreenRegion{true, X(field.column), Y(field.row), X(field.column + field.width), Y(field.row + 1) - 1}.Contains(MouseX, MouseY);
        if (hit && Reachable(field)) current = i, clicked = true;
    }
    const int x = MouseX, y = MouseY;
    WaitMouseRelease();
    for (int i = 0; i < int(std::size(Buttons)); i++)
        if (ButtonRegion(i).Contains(x, y)) Buttons[i].run(params);
    int tool = std::max<int>(params.Passes[sketched].Tool, 0);
    const bool onSketch = TScreenRegion{true, X(NameColumn), Y(FirstPassRow - 1), X(Columns), Y(FirstPassRow + MostStampPasses)}.Contains(x, y);
    if (onSketch && SelectToolFromLibrary(tool, ToolCount - 1, ToolPagePlain)) params.Passes[sketched].Tool = int16_t(tool);
    return LeaveNone;
}

void TStampDialog::Step(int by)
{
    const auto skipped = [&](const TField& field) { return !Reachable(field) || (field.column == KindColumn && params.Passes[field.pass].Tool < 0); };
    int next = current + by;
    while (next >= 0 && next < int(fields.size()) && skipped(fields[next])) next += by > 0 ? 1 : -1;
    current = std::clamp(next, 0, int(fields.size()) - 1);
}

bool TStampDialog::Run()
{
    OpenPopupWindowSlot([this] { Draw(); }, window);
    for (;;) {
        const auto& field = fields[current];
        if (field.pass >= 0) sketched = field.pass;
        Draw();
        int code = field.edit(PlaceOf(field));
        clicked = false;
        if (CloseRequested) return false;
        if (std::exchange(UiInterrupt, 0)) continue;        // the screen was drawn anew
        if (code != LeavePicked && MouseState() == MouseLeft) code = HandleClick();
        WaitMouseRelease();
        LimitRingValue(params);
        switch (code) {
        case LeaveCancel: return false;
        case LeaveAccept: if (ConfirmStampParams(params)) return true; break;
        case LeaveNext: case LeaveDown: Step(1); break;
        case LeaveUp: Step(-1); break;
        case LeavePageDown: Step(field.column == ToolColumn ? 2 : 1); break;
        case LeavePageUp: Step(field.column == ToolColumn ? -2 : -1); break;
        }
    }
}

}  // namespace

std::string TextOfLetter(std::span<const TLetterText> choices, char letter)
{
    if (letter == ClearOutline && choices.data() == StampClearings) return GetProgramText(1544);      // a stored one; no menu offers it
    const auto found = std::ranges::find(choices, letter, &TLetterText::letter);
    return found == choices.end() ? std::string(1, letter) : GetProgramText(found->text);
}

bool StampParameterDialog(TStampParams& params)
{
    const int errorBefore = ErrorCode;
    TStampDialog dialog(params);
    if (!dialog.Run()) return false;
    ErrorCode = errorBefore;                  // Esc closed a menu of the window alone
    params = dialog.params;
    return true;
}
