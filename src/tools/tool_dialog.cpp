#include "tools/tool_dialog.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "tools/tool_library.h"
#include "tools/tool_sketch.h"
#include "tools/tool_type_chooser.h"
#include "tools/value_entry.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/wheel_as_keys.h"

namespace {

// --- the fields of a tool -------------------------------------------------------------------------

enum TValueKind { ValueName, ValueReal, ValueWhole, ValueStation, ValueSwitch };

struct TToolField {
    int row;                                   // of the dialog
    int caption;
    std::string_view icon;
    size_t offset;                             // in the record; of a switch the number of its infeed
    float min = 0, max = 999.999f;
    int name = 0;                              // in the menu that copies fields; 0: it isn't copied alone
    int diameterCaption = 0;                   // of radii, which the dialog can show doubled
    TValueKind kind = ValueReal;
};
using R = TToolRecord;

constexpr TToolField ToolFields[] = {
    {10, 542, "WerkzNam", offsetof(R, FrText), 0, 0, 542, 0, ValueName},
    {11, 543, "WERKZSNR", offsetof(R, SnR), 0.1f, 99.999f, 2901, 4172},
    {12, 544, "WerkzFrS", offsetof(R, FrS), 0, 99.999f, 2902, 4173},
    {13, 545, "WerkzFWi", offsetof(R, FWi), 0, 89.999f, 2904},
    {14, 546, "WerkzFrK", offsetof(R, FrK), 0, 99.999f, 2903, 4174},
    {16, 547, "WerkzFEt", offsetof(R, FEt), 0, 999.999f, 2906},
    {17, 548, "WerkzOff", offsetof(R, Off), 0, 999.999f, 2905},
    {18, 549, "WerkzVXY", offsetof(R, VXY), 0, 99.999f, 2907},
    {19, 550, "WerkzEVZ", offsetof(R, EVZ), 0, 99.999f, 2908},
    {20, 551, "WerkzSpd", offsetof(R, Spd), 0, 99999, 2909, 0, ValueWhole},
    {21, 552, "WerkzStZ", offsetof(R, StZ), 0, 99999, 2910, 0, ValueWhole},
    {22, 553, "WerkzWSt", offsetof(R, WSt), 0, 9999, 1608, 0, ValueStation},
};
constexpr int DepthField = 5;

constexpr size_t InfeedOffset(int infeed) { return offsetof(R, Zu) + sizeof(float) * size_t(infeed); }
constexpr TToolField InfeedFields[] = {
    {24, 800, "WerkzSMX", InfeedOffset(0), 0.01f}, {24, 0, "", 0, 0, 1, 0, 0, ValueSwitch},
    {25, 801, "WerkzSMX", InfeedOffset(1)}, {25, 0, "", 1, 0, 1, 0, 0, ValueSwitch},
    {26, 802, "WerkzSMX", InfeedOffset(2)}, {26, 0, "", 2, 0, 1, 0, 0, ValueSwitch},
    {27, 803, "WerkzSMX", InfeedOffset(3)}, {27, 0, "", 3, 0, 1, 0, 0, ValueSwitch},
    {28, 804, "WerkzSMX", InfeedOffset(4)}, {28, 0, "", 4, 0, 1, 0, 0, ValueSwitch},
};
constexpr TToolField DrillingFields[] = {
    {24, 1286, "WerkzSMX", offsetof(R, STi), 0, 999.999f, 3630},
    {25, 1287, "WerkzSbh", offsetof(R, BrZ), 0, 999.999f, 3631},
    {26, 1288, "WerkzSof", offsetof(R, Sof), 0, 99, 3632},
};
constexpr TToolField DepthPassFields[] = {
    {24, 1286, "WerkzSMX", offsetof(R, STi), 0, 999.999f, 3630},
    {25, 3529, "SpanEintWi", offsetof(R, SpanEintWi), 0, 90, 2854},
};

struct TPage { int rows; std::span<const TToolField> extra; };
TPage PageOf(int page)
{
    switch (page) {
    case ToolPageInfeeds: return {30, InfeedFields};
    case ToolPageDrilling: return {28, DrillingFields};
    case ToolPageDepthPasses: return {27, DepthPassFields};
    default: return {24, {}};
    }
}

char* BytesOf(TToolRecord& tool, size_t offset) { return reinterpret_cast<char*>(&tool) + offset; }

float ValueOf(TToolRecord tool, const TToolField& field)
{
    if (field.kind == ValueStation) return tool.WSt;
    if (field.kind == ValueSwitch) return float(tool.ZuFlags >> field.offset & 1);
    float value;
    std::memcpy(&value, BytesOf(tool, field.offset), sizeof value);
    return value;
}

void SetValue(TToolRecord& tool, const TToolField& field, float value)
{
    if (field.kind == ValueStation) tool.WSt = uint16_t(value);
    else if (field.kind == ValueSwitch) tool.ZuFlags = uint8_t((tool.ZuFlags & ~(1 << field.offset)) | int(value) << field.offset);
    else std::memcpy(BytesOf(tool, field.offset), &value, sizeof value);
    if (field.diameterCaption) tool.FrS = std::min(+tool.FrS, +tool.SnR);      // no tip is wider than its shank
}

void CopyToolField(const TToolField* field, const TToolRecord& from, TToolRecord& to)      // no field: all but the colour
{
    if (!field) {
        const auto color = to.ToolColor;
        to = from;
        to.ToolColor = color;
    } else if (field->kind == ValueName) to.FrText = from.FrText;
    else SetValue(to, *field, ValueOf(from, *field));
}

// --- the list of tools ----------------------------------------------------------------------------

std::string TipText(float radius) { return RealToText(5, radius < 9.995f ? 2 : 1, std::min(radius, 99.9f)); }

struct TColumn {
    std::string_view icon;
    int right;                                 // its edge, in characters
    std::string (*text)(const TToolRecord& tool);
};
constexpr TColumn Columns[] = {
    {"WerkzFrS", 28, [](const R& t) { return TipText(t.FrS); }},
    {"WerkzFWi", 34, [](const R& t) { return RealToText(6, 2, t.FWi); }},
    {"WerkzFrK", 39, [](const R& t) { return RealToText(5, 2, t.FrK); }},
    {"WerkzFEt", 45, [](const R& t) { return RealToText(6, 2, t.FEt); }},
    {"WerkzOff", 51, [](const R& t) { return RealToText(6, 2, t.Off); }},
    {"WerkzVXY", 57, [](const R& t) { return RealToText(6, 2, t.VXY); }},
    {"WerkzEVZ", 63, [](const R& t) { return RealToText(6, 2, t.EVZ); }},
    {"WerkzSpd", 68, [](const R& t) { return RealToText(5, 0, t.Spd / 1000); }},
    {"WerkzStZ", 73, [](const R& t) { return RealToText(5, 0, t.StZ); }},
    {"WerkzWSt", 78, [](const R& t) { return IntToText(t.WSt); }},
};
constexpr int ListRow = 3, ListLines = 5, NumberRow = 9;
constexpr int ValueColumn = 40, ValueWidth = 8, NameColumn = 28, SwitchColumn = 51, SwitchWidth = 4, PanelX = 400;

// --- the dialog -----------------------------------------------------------------------------------

class TToolDialog {
public:
    TToolDialog(std::string_view caption, std::span<TToolRecord> table, int lastTool, int pageKind, bool ofLibrary);
    bool Run(int& index);                      // true: OK

private:
    std::string title;
    std::span<TToolRecord> tools;
    int last, page;
    bool isLibrary;
    std::vector<TToolField> fields;
    bool diameters = GetParam(ToolDisplayModeBlock) == 1;

    int current = 0, field = 0, top = 0;
    bool warned = false;
    TToolRecord clipboard;
    const TToolField* copied = nullptr;        // nullptr: the whole tool
    bool anythingCopied = false;

    TPopupWindowRecord window;
    TScreenRegion help, open, saveAs, ok, cancel, up, upFive, down, downFive, type, display;

    TToolRecord& Tool() { return tools[current]; }
    int X(int pixels) const { return window.X1 + pixels; }
    int Y(int row) const { return window.Y1 + 16 * row; }
    float FactorOf(const TToolField& f) const { return diameters && f.diameterCaption ? 2.0f : 1.0f; }
    TFieldPlace PlaceOf(const TToolField& f) const;

    void Draw();
    void DrawTitle();
    void DrawButtons();
    void DrawList();
    void DrawListLine(int tool);
    void DrawFields();
    void DrawField(const TToolField& f, bool active);
    std::string TextOf(const TToolField& f);
    void DrawPath();

    int Edit();
    int EditSwitch(const TToolField& f);
    int EditName(const TToolField& f);
    void RoundInfeeds();

    bool Select(int tool, int newField);
    void StepFive(int direction);
    int Act(int code);

    int HandleMouse(int code);
    int HandleClick();
    int LineAtPointer() const;
    int FieldAtPointer() const;
    void ShowHelp();
    void ChooseType();
    void ToggleDisplay();
    void Load();
    void Save();

    void CopyMenu(const TToolField* f);
    std::string CopyTitle(const TToolField* f) const;
    void CopyToOthers(const TToolField* f, const std::function<bool(int)>& wanted);
};

TToolDialog::TToolDialog(std::string_view caption, std::span<TToolRecord> table, int lastTool, int pageKind, bool ofLibrary)
    : title(caption), tools(table), last(std::clamp(lastTool, 0, int(table.size()) - 1)), page(pageKind & 127), isLibrary(ofLibrary),
      fields(std::begin(ToolFields), std::end(ToolFields)), field(pageKind & ToolPageStartsAtDepth ? DepthField : 0)
{
    const auto [rows, extra] = PageOf(page);
    Append(fields, extra);
    const auto centre = ScreenCentreCell();
    window.X1 = std::max(centre.x - 320, 0) / 8 * 8;
    window.X2 = window.X1 + 639;
    window.Y1 = std::max(centre.y - rows * 8, 0) / 16 * 16;
    window.Y2 = window.Y1 + rows * 16 - 1;
    window.Rows = rows;
    window.CellAligned = true;
    help.Used = open.Used = saveAs.Used = isLibrary;
    ok.Used = cancel.Used = up.Used = upFive.Used = down.Used = downFive.Used = type.Used = display.Used = true;
}

// --- drawing ---

void TToolDialog::Draw()
{
    HideSoftCursor();
    DrawTitle();
    FillRectRGB(X(4), Y(0) + 28, window.X2 - 4, window.Y2 - 4, ColorScheme.Window2);
    DrawList();
    DrawButtons();
    DrawFields();
    DrawPath();
    if (page == ToolPageDrilling) DrawLogoPicture(X(PanelX), Y(23), window.X2 - 4, window.Y2 - 4);
}

// A slim cylinder that plunges deeper than it is wide may break.
void TToolDialog::DrawTitle()
{
    const auto& tool = Tool();
    const bool slim = tool.FWi < 0.01f && 2 * (tool.FrS + tool.FrK) < tool.FEt;
    const auto plain = title + "  (" + std::to_string(last) + ")   [" + GetProgramText(diameters ? 4170 : 4171) + "]";
    DrawFiveButtonFrame(window.X1, window.Y1, window.X2, window.Y2, plain, BoxGradientFromRight, help, open, saveAs, ok, cancel);
    if (slim) {
        const auto warning = GetProgramText(TextWarning) + " " + GetProgramText(2887) + GetProgramText(2888);
        DrawCaptionBarWarm(window.X1, window.Y1, (isLibrary ? help : ok).x1 + 4, window.Y1 + 24, warning);
        if (!warned) AlertSound();
    }
    warned = slim;
}

void TToolDialog::DrawButtons()
{
    int x = X(PanelX);
    const int y = Y(8) + 8;
    const auto icon = [&](TScreenRegion& region, std::string_view name) {
        PlaceIconButton(region, x, y, name);
        x += 23;
    };
    const auto captioned = [&](TScreenRegion& region, std::string_view caption, std::string_view name, int width) {
        region = {true, x, y, x + width, y + 22};
        DrawButton(caption, name, region, ColorLightGrey, ColorBlack, ButtonRaised);
        x += width + 1;
    };
    icon(upFive, "DPfeilAuf");
    icon(up, "PfeilAuf");
    icon(down, "PfeilAb");
    icon(downFive, "DPfeilAb");
    x += 6;
    captioned(type, GetProgramText(5256), "_WZTYPAUSW", 54);
    captioned(display, GetProgramText(diameters ? 4170 : 4171), "", window.X2 - 8 - x);
}

void TToolDialog::DrawList()
{
    FillRectRGB(X(8), Y(ListRow) - 18, window.X2 - 8, Y(ListRow) + 2, ColorScheme.Highlight);
    DrawNamedBitmap(X(14), Y(ListRow) - 16, 16, 16, "Werkzeug");
    DrawNamedBitmap(X(48), Y(ListRow) - 16, 16, 16, "WerkzFar");
    DrawNamedBitmap(X(80), Y(ListRow) - 16, 16, 16, "WerkzNam");
    for (const auto& column : Columns) DrawNamedBitmap(X(column.right * 8 - 18), Y(ListRow) - 16, 16, 16, column.icon);
    FillRectRGB(X(8), Y(ListRow) + 3, window.X2 - 8, Y(ListRow + ListLines) + 2, 0xFFFFFF);
    for (int tool = top; tool <= std::min(top + ListLines - 1, last); tool++) DrawListLine(tool);
}

void TToolDialog::DrawListLine(int number)
{
    const auto& tool = tools[number];
    const int y = Y(ListRow + number - top) + 3;
    const bool chosen = number == current;
    if (chosen) FillRectRGB(X(8), y, window.X2 - 8, y + 15, AccentColor);
    FillRectRGB(X(42), y + 2, X(70), y + 13, ColorOfIndex(tool.ToolColor));
    SetPenTextRGB(chosen ? 0xFFFFFF : 0);
    const auto right = [&](int edge, std::string_view text) { DrawTextDialogFont(X(edge) - TextWidthDialogFont(text), y + TextAbove, text); };
    right(34, std::to_string(number));
    DrawTextDialogFont(X(80), y + TextAbove, FitTextToWidth(TrimTrailingBlanks(tool.FrText), 112));
    for (const auto& column : Columns) right(column.right * 8, TrimLeadingBlanks(column.text(tool)));
}

TFieldPlace TToolDialog::PlaceOf(const TToolField& f) const
{
    const int column = f.kind == ValueName ? NameColumn : f.kind == ValueSwitch ? SwitchColumn : ValueColumn;
    const int width = f.kind == ValueName ? ValueColumn + ValueWidth - NameColumn : f.kind == ValueSwitch ? SwitchWidth : ValueWidth;
    return {window.X1 / 8 + column, window.Y1 / 16 + f.row, width, f.kind != ValueName};
}

std::string TToolDialog::TextOf(const TToolField& f)
{
    const float value = ValueOf(Tool(), f) * FactorOf(f);
    switch (f.kind) {
    case ValueName: return FitTextToWidth(TrimTrailingBlanks(Tool().FrText), PlaceOf(f).Width * 8 - 6);
    case ValueReal: return TrimLeadingBlanks(RealToText(8, 3, value));
    case ValueSwitch: return GetProgramText(value == 1 ? 799 : 798);
    default: return IntToText(int(std::lround(value)));
    }
}

void TToolDialog::DrawFields()
{
    const int y = Y(NumberRow);
    DrawNamedBitmap(X(12), y + 3, 16, 16, "WerkzFar");
    SetPenTextRGB(0);
    DrawTextDialogFont(X(34), y + TextInRow, GetProgramText(541));
    const auto number = std::to_string(current);
    DrawTextDialogFont(X(ValueColumn * 8 - 8) - TextWidthDialogFont(number), y + TextInRow, number);
    FillRectRGB(X(ValueColumn * 8), y + 4, X((ValueColumn + ValueWidth) * 8) - 1, y + 16, ColorOfIndex(Tool().ToolColor));
    for (size_t i = 0; i < fields.size(); i++) DrawField(fields[i], int(i) == field);
}

void TToolDialog::DrawField(const TToolField& f, bool active)
{
    const auto place = PlaceOf(f);
    const int y = Y(f.row), left = X(8), right = place.Column * 8 - 1;
    if (f.kind != ValueSwitch) {
        FillRectRGB(left, y + 3, right, y + 17, active ? ColorScheme.Highlight : ColorScheme.Window2);
        if (active) FillRectRGB(left, y + 3, left + 2, y + 17, AccentColor);
        DrawNamedBitmap(X(12), y + 2, 16, 16, f.icon);
        SetPenTextRGB(0);
        DrawTextDialogFont(X(34), y + TextInRow, GetProgramText(diameters && f.diameterCaption ? f.diameterCaption : f.caption));
    }
    DrawFieldText(place, TextOf(f));
}

// The sketch, and below it what is known about the path that the tool comes from.
void TToolDialog::DrawPath()
{
    const auto& tool = Tool();
    const bool showsLength = page == ToolPageInfeeds || tool.Weg > 0;
    const bool showsPath = tool.PathKind != 0 || tool.DepthPassMark != 0;
    const int bottom = Y(showsLength || showsPath ? 21 : 23) - 2;
    DrawToolSketch(X(PanelX), Y(10), window.X2 - 8, bottom, tool, page == ToolPageDepthPasses ? int(SketchStandard) : page);
    if (tool.DepthPassMark) DrawNamedBitmap(X(PanelX), Y(21) + 2, 16, 16, DepthPassPicture(tool.DepthPassMark));
    if (tool.PathKind) DrawNamedBitmap(X(PanelX + 24), Y(21) + 2, 16, 16, PathKindPicture(tool.PathKind));
    if (!showsLength) return;
    const auto length = GetProgramText(5257) + ' ' + RealToText(0, 0, tool.Weg) + " mm";
    SetPenTextRGB(0);
    DrawTextDialogFont(window.X2 - 8 - TextWidthDialogFont(length), Y(21) + TextInRow, length);
}

// --- editing ---

int TToolDialog::Edit()
{
    const TWheelAsPageKeys wheel;
    const auto f = fields[field];
    if (f.kind == ValueName) return EditName(f);
    if (f.kind == ValueSwitch) return EditSwitch(f);
    const auto place = PlaceOf(f);
    const float factor = FactorOf(f);
    float value = ValueOf(Tool(), f) * factor, min = f.min * factor, max = f.max * factor;
    if (f.offset == offsetof(R, FrS)) max = Tool().SnR * factor;
    if (f.offset > InfeedOffset(0) && f.offset <= InfeedOffset(4)) min = Tool().Zu[(f.offset - InfeedOffset(0)) / sizeof(float) - 1];
    bool wasTyped = false;
    const int code = EditRealField(value, place.Column, place.Row, max, min, f.kind == ValueReal ? 3 : 0, place.Width, &wasTyped);
    SetValue(Tool(), f, value / factor);
    const bool hasSwitch = field + 1 < int(fields.size()) && fields[field + 1].kind == ValueSwitch;
    if (hasSwitch && wasTyped) SetValue(Tool(), fields[field + 1], 1);      // Enter passes the switch by
    RoundInfeeds();
    return code;
}

int TToolDialog::EditName(const TToolField& f)
{
    const auto place = PlaceOf(f);
    auto text = TrimTrailingBlanks(Tool().FrText);
    const int code = EditTextField(place.Column, place.Row, place.Width, FieldText, text);
    if (code != LeaveCancel) Tool().FrText = TrimTrailingBlanks(text);
    return code < LeaveCleared ? code : LeaveNone;
}

int TToolDialog::EditSwitch(const TToolField& f)
{
    const auto draw = [&] { DrawFieldText(PlaceOf(f), TextOf(f), FieldSelected); };
    draw();
    WaitMouseRelease();
    for (;;) {
        const auto input = ReadFieldInput();
        if (const int code = LeavingCodeOf(input)) return code;
        const int key = input.Extended ? 0 : input.Key & ~32;
        if (key != 'C' && key != 'S') continue;
        SetValue(Tool(), f, key == 'C');
        draw();                               // only then: a loop that draws on every turn never sleeps
    }
}

void TToolDialog::RoundInfeeds()
{
    for (const auto& f : InfeedFields)
        if (f.kind == ValueReal) SetValue(Tool(), f, std::nearbyint(ValueOf(Tool(), f) * 1000) / 1000);
}

// --- moving ---

bool TToolDialog::Select(int tool, int newField)
{
    if (tool < 0 || tool > last) {
        SignalBeep();
        return false;
    }
    current = tool;
    field = newField;
    top = std::clamp(top, std::max(current - ListLines + 1, 0), current);
    return true;
}

void TToolDialog::StepFive(int direction)
{
    const int target = direction < 0 ? (current - 1) / 5 * 5 : (current / 5 + 1) * 5;
    if (current == 0 ? direction < 0 : target > last) SignalBeep();
    Select(std::clamp(target, 0, last), field);
}

int TToolDialog::Act(int code)
{
    const int lastField = int(fields.size()) - 1;
    switch (code) {
    case LeaveNext:
        if (field < lastField) field++;
        else if (CheckTool(Tool()) > NeedsTip) AlertSound();
        else Select(current + 1, 0);
        break;
    case LeaveDown:
        if (field < lastField) field++;
        else Select(current + 1, 0);
        break;
    case LeaveUp:
        if (field > 0) field--;
        else Select(current - 1, lastField);
        break;
    case LeavePageDown: Select(current + 1, field); break;
    case LeavePageUp: Select(current - 1, field); break;
    case LeaveMiddle: CopyMenu(fields[field].name ? &fields[field] : nullptr); break;
    }
    return code;
}

// --- the mouse ---

int TToolDialog::LineAtPointer() const
{
    const int line = (MouseY - Y(ListRow) - 3) / 16;
    const bool inList = MouseX >= X(8) && MouseX <= window.X2 - 8 && MouseY >= Y(ListRow) + 3 && line < ListLines;
    return inList && top + line <= last ? top + line : -1;
}

int TToolDialog::FieldAtPointer() const
{
    if (MouseX < X(8) || MouseX > window.X2 - 8) return -1;
    const int row = (MouseY - window.Y1 - 3) / 16;
    const bool onSwitch = MouseX >= X(SwitchColumn * 8 - 8);
    for (size_t i = 0; i < fields.size(); i++)
        if (fields[i].row == row && (fields[i].kind == ValueSwitch) == onSwitch) return int(i);
    return -1;
}

int TToolDialog::HandleMouse(int code)         // after a field was left with a button still down
{
    const int buttons = MouseState();
    if (buttons == MouseLeft) return HandleClick();
    if (buttons != MouseMiddle && buttons != MouseRight) return code;
    const int line = LineAtPointer(), at = FieldAtPointer();
    if (line >= 0) {
        current = line;
        CopyMenu(nullptr);
    } else if (at >= 0 && fields[at].name) {
        field = at;
        CopyMenu(&fields[at]);
    } else return code;
    return LeaveNone;
}

int TToolDialog::HandleClick()
{
    const auto hit = [](const TScreenRegion& r) { return r.Used && r.Contains(MouseX, MouseY); };
    if (hit(ok)) return LeaveAccept;
    if (hit(cancel)) return LeaveCancel;
    if (hit(up)) Select(current - 1, field);
    else if (hit(down)) Select(current + 1, field);
    else if (hit(upFive)) StepFive(-1);
    else if (hit(downFive)) StepFive(1);
    else if (hit(type)) ChooseType();
    else if (hit(display)) ToggleDisplay();
    else if (hit(help)) ShowHelp();
    else if (hit(open)) Load();
    else if (hit(saveAs)) Save();
    else if (const int line = LineAtPointer(); line >= 0) current = line;
    else if (const int at = FieldAtPointer(); at >= 0) {
        if (at == field && fields[at].kind == ValueSwitch) SetValue(Tool(), fields[at], 1 - ValueOf(Tool(), fields[at]));
        field = at;
    } else DragPopupWindow(window);
    return LeaveNone;
}

void TToolDialog::ShowHelp()
{
    const THelpAbout about(CommandToolLibrary);
    WaitMouseRelease();
    CallHelpKey();
}

void TToolDialog::ChooseType()
{
    const auto chosen = ChooseToolType(X(80), Y(1));
    if (chosen) CopyToolField(nullptr, *chosen, Tool());
}

void TToolDialog::ToggleDisplay()
{
    diameters = !diameters;
    PutParam(ToolDisplayModeBlock, int32_t(diameters));
}

void TToolDialog::Load()
{
    if (LoadToolLibrary()) GetParam(ToolTableBlock, tools.data(), tools.size_bytes());
    ReportCamError();
}

void TToolDialog::Save()
{
    const auto table = std::make_unique<TToolTable>();
    std::ranges::copy(tools, table->begin());
    ChangeTools(*table);
    SaveToolLibrary();
    ReportCamError();
}

// --- copying ---

std::string TToolDialog::CopyTitle(const TToolField* f) const
{
    if (!f) return GetProgramText(3635) + " #" + std::to_string(current);
    return GetProgramText(3633) + " " + GetProgramText(f->name) + " " + GetProgramText(3634) + " #" + std::to_string(current);
}

void TToolDialog::CopyToOthers(const TToolField* f, const std::function<bool(int)>& wanted)
{
    for (int i = 0; i <= last; i++)
        if (i != current && wanted(i)) CopyToolField(f, Tool(), tools[i]);
}

void TToolDialog::CopyMenu(const TToolField* f)
{
    constexpr int available = 1, greyed = 3;
    WaitMouseRelease();
    Draw();
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY, .Title = CopyTitle(f), .Entries = {
        {GetProgramText(3636), "Kopieren_W"},
        {GetProgramText(3637), "Einfuegen", anythingCopied ? available : greyed},
        {GetProgramText(3638), "Werkzeug"},
        {GetProgramText(3639) + " #", "WerkzWSt"},
    }};
    switch (ShowPopupMenu(menu)) {
    case 1: clipboard = Tool(), copied = f, anythingCopied = true; break;
    case 2: if (anythingCopied) CopyToolField(copied, clipboard, Tool()); break;
    case 3: CopyToOthers(f, [](int) { return true; }); break;
    case 4:
        if (const auto numbers = EnterToolNumberList(CopyTitle(f), "(" + GetProgramText(816) + ": 1,3,7-11 15)", 35, 5))
            CopyToOthers(f, [&](int i) { return i < ToolCount && (*numbers)[i]; });
        else InfoBox(GetProgramText(3640) + "!");
        break;
    }
}

// --- the loop ---

bool TToolDialog::Run(int& index)
{
    current = std::clamp(index, 0, last);
    top = std::min(current, std::max(last - ListLines + 1, 0));
    const TFreshInput fresh;
    const TModalScreen modal;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    int code = LeaveNone;
    while (code != LeaveAccept && code != LeaveCancel) {
        Draw();
        code = Edit();
        if (UiInterrupt) {                     // the screen was drawn anew, and the dialog with it; or the window closes
            UiInterrupt = CloseRequested;
            code = CloseRequested ? LeaveCancel : LeaveNone;
            continue;
        }
        code = MouseState() == MouseNone ? Act(code) : HandleMouse(code);
    }
    ClosePopupWindowSlot(window);
    if (code == LeaveAccept) index = current;
    return code == LeaveAccept;
}

bool RunToolDialog(std::string_view title, std::span<TToolRecord> tools, int last, int& index, int page, bool isLibrary)
{
    const int errorBefore = ErrorCode;
    const bool accepted = TToolDialog(title, tools, last, page, isLibrary).Run(index);
    WaitMouseRelease();
    if (accepted) ErrorCode = errorBefore;     // Esc closed a menu of the table alone
    return accepted;
}

}  // namespace

bool ChooseTool(std::string_view title, std::span<TToolRecord> tools, int& index, int page)
{
    std::vector<TToolRecord> edited(tools.begin(), tools.end());
    if (!RunToolDialog(title, edited, int(tools.size()) - 1, index, page, false)) return false;
    std::ranges::copy(edited, tools.begin());
    return true;
}

static bool EditToolLibrary(int title, int& index, int last, int page)
{
    const auto tools = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    const bool accepted = RunToolDialog(GetProgramText(title), *tools, last, index, page, true);
    if (accepted) ChangeTools(*tools);
    return accepted;
}

bool SelectToolFromLibrary(int& index, int last, int page) { return EditToolLibrary(540, index, last, page); }

bool OpenToolLibrary(int index, int page) { return EditToolLibrary(6123, index, ToolCount - 1, page); }

void ToolOfCurrentLayer()
{
    if (FileHasPathRecords(CurrentLayerFile())) EditPathFileTools(CurrentLayerFile());
    else OpenToolLibrary(CurrentLayer, ToolPageDrilling);
}

int PickToolOfDialog(int tool, int page)
{
    SelectToolFromLibrary(tool, ToolCount - 1, page);
    return tool;
}

std::string_view PathKindPicture(int pathKind)
{
    constexpr struct { int first, last; std::string_view picture; } pictures[] = {
        {10, 10, "Stempel"}, {15, 15, "SpiegelFl"}, {20, 20, "Projektionen"}, {21, 22, "PSchraege"}, {23, 23, "Projektionen"},
        {24, 24, "PPolyRad"}, {25, 25, "PSattel"}, {26, 26, "PEllipse"}, {28, 28, "PLiegKegel"}, {29, 30, "PPolylinie"},
        {31, 31, "PStuetzpkt"}, {32, 32, "PPolyring"}, {33, 33, "PStuetzpkt"}, {40, 40, "Relief"}, {50, 50, "FrKorr2D"},
        {60, 60, "SCHRAUSS"}, {70, 70, "Bohrung"}, {80, 80, "IMPORT"},
    };
    const auto* found = std::ranges::find_if(pictures, [=](const auto& p) { return pathKind >= p.first && pathKind <= p.last; });
    return found == std::end(pictures) ? "leer" : found->picture;
}

std::string_view DepthPassPicture(int mark) { return mark == 1 ? "SpanTiefen" : "leer"; }
