#include "ui/widgets/live_form.h"

#include <algorithm>
#include <utility>

#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"

// --- fields --------------------------------------------------------------------------------------

TLiveField TLiveField::Dimmed(bool dimmed) &&
{
    if (dimmed) Colors = {FieldIdle.Background, RgbColor(140, 140, 140)};
    return std::move(*this);
}

TLiveField TLiveField::WithIcon(std::string_view icon) &&
{
    Icon = icon;
    return std::move(*this);
}

TLiveField TLiveField::InNewGroup() &&
{
    StartsGroup = true;
    return std::move(*this);
}

TLiveField Live::Shown(const TDialogText& caption, std::string text)
{
    return {.Caption = caption.str(), .Text = std::move(text), .Colors = {ColorScheme.Window2, 0}};
}

TLiveField Live::Number(const TDialogText& caption, float value, float min, float max, std::function<void(float)> take)
{
    constexpr int decimals = 3;
    const auto type = [=](const TFieldPlace& place, bool& changed) {
        const float shown = std::clamp(value, min, std::max(min, max));
        float typed = shown;
        const int code = EditRealField(typed, place.Column, place.Row, max, min, decimals, place.Width);
        changed = typed != shown;
        if (changed) take(typed);
        return code;
    };
    return {caption.str(), TrimLeadingBlanks(RealToText(8, decimals, value)), type};
}

TLiveField Live::Whole(const TDialogText& caption, int value, int min, int max, std::function<void(int)> take)
{
    const auto type = [=](const TFieldPlace& place, bool& changed) {
        int typed = value;
        const int code = EditIntField(typed, max, min, place.Width, place.Column, place.Row);
        changed = typed != value;
        if (changed) take(typed);
        return code;
    };
    return {caption.str(), IntToText(value), type};
}

TLiveField Live::Layer(const TDialogText& caption, int layer, std::function<void(int)> take)
{
    auto field = Whole(caption, layer, 0, HighestLayer, take);
    if (LayerChooserHook) field.Pick = [=](const TFieldPlace&) { take(LayerChooserHook(layer)); };
    field.Colors = {ColorOfIndex(LayerColor(layer)), ColorOfIndex(LayerTextColor(layer))};
    return field;
}

TLiveField Live::Choice(const TDialogText& caption, const std::vector<TDialogText>& choices, int chosen, std::function<void(int)> take)
{
    std::vector<std::string> entries;
    for (const auto& choice : choices) entries.push_back(choice.str());
    const auto pick = [=](const TFieldPlace& place) {
        TChoiceListRecord list{place.Column, place.Row, place.Width, chosen + 1, entries};
        if (RunChoiceList(list, true) != LeaveCancel && list.Selected != chosen + 1) take(list.Selected - 1);
    };
    return {.Caption = caption.str(), .Text = size_t(chosen) < entries.size() ? entries[chosen] : "", .Pick = pick};
}

static TScreenRegion ButtonOfField(const TFieldPlace& place, int number, int count)
{
    const int width = place.Width * 8 / count, x = place.Column * 8 + number * width, y = place.Row * 16;
    return {true, x, y + 2, x + width - 2, y + 21};
}

// A click presses the button under it, the space bar the next one.
TLiveField Live::Buttons(const TDialogText& caption, std::vector<std::string> icons, int chosen, std::function<void(int)> take)
{
    const auto pick = [=, count = int(icons.size())](const TFieldPlace& place) {
        for (int i = 0; i < count && LastKey != ' '; i++)
            if (ButtonOfField(place, i, count).Contains(MouseX, MouseY)) return take(i);
        take((chosen + 1) % count);
    };
    return {.Caption = caption.str(), .Pick = pick, .Icons = std::move(icons), .Pressed = chosen};
}

TLiveField Live::Switch(const TDialogText& caption, bool on, std::function<void(bool)> take)
{
    constexpr int yes = 100, no = 101;
    return Picked(caption, GetProgramText(on ? yes : no), [=] { take(!on); });
}

TLiveField Live::Picked(const TDialogText& caption, std::string text, std::function<void()> pick)
{
    return {.Caption = caption.str(), .Text = std::move(text), .Pick = [=](const TFieldPlace&) { pick(); }};
}

// --- the window ----------------------------------------------------------------------------------

namespace {

constexpr int ArrowSize = 18;

bool TakesInput(const TLiveField& field) { return field.Type || field.Pick; }

void DrawValue(const TLiveField& field, const TFieldPlace& place, TFieldColors colors)
{
    const int count = int(field.Icons.size());
    if (count == 0) DrawFieldText(place, field.Text, colors);
    for (int i = 0; i < count; i++) {
        const bool pressed = i == field.Pressed;
        DrawIconButton(field.Icons[i], ButtonOfField(place, i, count), pressed ? ColorScheme.Highlight : ColorScheme.Window2, pressed);
    }
}

// Positions count the fields, and behind them the cells of the table row by row.
class TLiveWindow {
public:
    explicit TLiveWindow(const TLiveForm& described) : form(described), table(described.Table), fields(described.Fields()), current(described.First) {}
    bool Run();

private:
    const TLiveForm& form;
    const TLiveTable& table;
    std::vector<TLiveField> fields;
    int current, topRow = 0;
    bool picksAtOnce = false;                 // the current field was clicked
    TPopupWindowRecord window;
    TScreenRegion okButton, cancelButton, ownButton;
    TScrollArrows arrows;

    int FieldCount() const { return int(fields.size()); }
    int Columns() const { return std::max(int(table.Columns.size()), 1); }
    int PositionCount() const { return FieldCount() + table.RowCount() * Columns(); }
    int TableRowOf(int position) const { return position < FieldCount() ? -1 : (position - FieldCount()) / Columns(); }
    int PositionOf(int row, int column) const { return FieldCount() + row * Columns() + column; }
    int EndOfVisible() const { return std::min(PositionOf(topRow + table.VisibleRows, 0), PositionCount()); }
    int LineOfField(int number) const;        // on the grid of characters
    int HeadLine() const { return LineOfField(FieldCount() - 1) + 2; }
    TLiveField FieldAt(int position) const;
    TFieldPlace PlaceOf(int position) const;

    void Open();
    void Draw();
    void DrawCaption(int number) const;
    void DrawTable();
    void AfterChange();
    int Edit();
    int WaitOnPickedField(const TLiveField& field, const TFieldPlace& place) const;
    int HandleClick();
    void GoTo(int position, int direction);
    void MoveRows(int rows);
    int Move(int code);
};

int TLiveWindow::LineOfField(int number) const
{
    const auto groups = std::count_if(fields.begin(), fields.begin() + number + 1, [](const auto& field) { return field.StartsGroup; });
    return window.Y1 / 16 + 2 + number + int(groups);
}

TLiveField TLiveWindow::FieldAt(int position) const
{
    if (position < FieldCount()) return fields[position];
    return table.Row(TableRowOf(position))[(position - FieldCount()) % Columns()];
}

TFieldPlace TLiveWindow::PlaceOf(int position) const
{
    if (position < FieldCount()) return {window.X2 / 8 - 1 - form.ValueCells, LineOfField(position), form.ValueCells, true};
    const auto column = size_t((position - FieldCount()) % Columns());
    int left = window.X1 / 8 + 1;
    for (size_t i = 0; i < column; i++) left += table.Columns[i].Width;
    return {left, HeadLine() + 1 + TableRowOf(position) - topRow, table.Columns[column].Width, true};
}

void TLiveWindow::Open()
{
    const int lastLine = table.VisibleRows > 0 ? HeadLine() + table.VisibleRows : LineOfField(FieldCount() - 1);
    window.Rows = lastLine + 2;
    window.X1 = (form.AtRightEdge ? ScreenMaxX - LiveFormWidth : WorkLeft + 8) / 8 * 8;
    window.Y1 = (WorkTop / 16 + 1) * 16;
    window.X2 = window.X1 + LiveFormWidth;
    window.Y2 = window.Y1 + window.Rows * 16 - 8;
    window.CellAligned = true;
    OpenPopupWindowSlot([this] { Draw(); }, window);
}

void TLiveWindow::DrawCaption(int number) const
{
    const auto place = PlaceOf(number);
    const int y = place.Row * 16, left = window.X1 + 5;
    if (number == current) {
        FillRectRGB(left, y + 3, place.Column * 8 - 1, y + 17, ColorScheme.Highlight);
        FillRectRGB(left, y + 3, left + 2, y + 17, AccentColor);
    }
    std::string_view caption = fields[number].Caption;
    if (caption.ends_with(':')) caption.remove_suffix(1);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(left + 7, y + TextInRow, caption);
    if (const auto& icon = fields[number].Icon; !icon.empty()) DrawNamedBitmap(place.Column * 8 - 22, y + 2, 16, 16, icon);
}

void TLiveWindow::DrawTable()
{
    const int y = HeadLine() * 16;
    FillRectRGB(window.X1 + 5, y + 2, window.X2 - 5, y + 17, ColorScheme.Highlight);
    SetPenColor(ColorBlack);
    for (int column = 0; column < Columns(); column++) {
        const auto place = PlaceOf(PositionOf(0, column));
        const auto& caption = table.Columns[column].Caption.str();
        DrawTextDialogFont((place.Column + place.Width) * 8 - 3 - TextWidthDialogFont(caption), y + TextInRow, caption);
    }
    for (int position = PositionOf(topRow, 0); position < EndOfVisible(); position++) {
        const auto field = FieldAt(position);
        DrawFieldText(PlaceOf(position), field.Text, field.Colors);
    }
    arrows = table.RowCount() > table.VisibleRows ? DrawScrollArrows(window.X2 - 6, y + 19, window.Y2 - 6, ArrowSize) : TScrollArrows{};
}

void TLiveWindow::Draw()
{
    HideSoftCursor();
    DrawOkCancelFrame(window, form.Title, false, okButton, cancelButton);
    ownButton.Used = bool(form.Button);
    PlaceIconButton(ownButton, window.X2 - 70, window.Y1 + 4, form.ButtonIcon);
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
    for (int number = 0; number < FieldCount(); number++) {
        DrawCaption(number);
        DrawValue(fields[number], PlaceOf(number), fields[number].Colors);
    }
    if (table.VisibleRows > 0) DrawTable();
}

void TLiveWindow::AfterChange()
{
    fields = form.Fields();
    topRow = std::clamp(topRow, 0, std::max(table.RowCount() - table.VisibleRows, 0));
    if (!form.Redraw) return;
    const TWindowTakenAway away(window);
    form.Redraw();
}

int TLiveWindow::WaitOnPickedField(const TLiveField& field, const TFieldPlace& place) const
{
    DrawValue(field, place, FieldSelected);
    WaitMouseRelease();
    for (;;) {
        const auto input = ReadFieldInput();
        if (!input.Extended && input.Key == ' ') return LeavePicked;
        if (const int code = LeavingCodeOf(input)) return code;
    }
}

int TLiveWindow::Edit()
{
    const auto field = FieldAt(current);
    const auto place = PlaceOf(current);
    const bool clicked = std::exchange(picksAtOnce, false);
    bool changed = false;
    int code = field.Type ? field.Type(place, changed) : clicked ? LeavePicked : WaitOnPickedField(field, place);
    if (field.Pick && (code == LeavePicked || code == LeaveMiddle)) {
        WaitMouseRelease();
        field.Pick(place);
        WaitMouseRelease();
        changed = true;
        code = LeaveNone;
    }
    if (changed) AfterChange();
    return code;
}

int TLiveWindow::HandleClick()
{
    const auto hit = [](const TScreenRegion& region) { return region.Used && region.Contains(MouseX, MouseY); };
    if (hit(okButton)) return LeaveAccept;
    if (hit(cancelButton)) return LeaveCancel;
    if (hit(ownButton)) {
        form.Button();
        AfterChange();
    }
    if (hit(arrows.Top)) MoveRows(-table.RowCount());
    if (hit(arrows.PageUp)) MoveRows(-table.VisibleRows);
    if (hit(arrows.PageDown)) MoveRows(table.VisibleRows);
    if (hit(arrows.Bottom)) MoveRows(table.RowCount());
    if (DragPopupWindow(window)) return LeaveNone;
    for (int position = 0; position < EndOfVisible(); position++) {
        if (position == FieldCount()) position = PositionOf(topRow, 0);
        const auto place = PlaceOf(position);
        const int left = position < FieldCount() ? window.X1 : place.Column * 8;
        if (!hit({true, left, place.Row * 16 + 3, (place.Column + place.Width) * 8 - 1, place.Row * 16 + 18}) || !TakesInput(FieldAt(position))) continue;
        current = position;
        picksAtOnce = true;
    }
    return LeaveNone;
}

// To the first field from there on that takes input; nowhere when there is none.
void TLiveWindow::GoTo(int position, int direction)
{
    while (position >= 0 && position < PositionCount() && !TakesInput(FieldAt(position))) position += direction;
    if (position < 0 || position >= PositionCount()) return;
    current = position;
    if (const int row = TableRowOf(current); row >= 0) topRow = std::clamp(topRow, row - table.VisibleRows + 1, row);
}

void TLiveWindow::MoveRows(int rows)
{
    const int row = TableRowOf(current), column = row < 0 ? 0 : current - PositionOf(row, 0);
    topRow = std::clamp(topRow + (std::abs(rows) > 1 ? rows : 0), 0, std::max(table.RowCount() - table.VisibleRows, 0));
    GoTo(PositionOf(std::clamp(std::max(row, 0) + rows, 0, table.RowCount() - 1), column), 1);
}

int TLiveWindow::Move(int code)
{
    const int before = current, row = TableRowOf(current);
    const int direction = code == LeaveUp || code == LeavePageUp || code == LeaveMiddle ? -1 : 1;
    switch (code) {
    case LeaveNext: case LeaveMiddle: GoTo(current + direction, direction); break;
    case LeaveUp: case LeaveDown: case LeavePageUp: case LeavePageDown:
        if (row < 0) GoTo(current + direction, direction);
        else if (row == 0 && direction < 0) GoTo(FieldCount() - 1, direction);
        else MoveRows(code == LeaveUp || code == LeaveDown ? direction : direction * table.VisibleRows);
        break;
    default: return code;
    }
    return code == LeaveNext && current == before ? LeaveAccept : LeaveNone;      // Enter on the last field
}

bool TLiveWindow::Run()
{
    const TFreshInput fresh;
    Open();
    for (;;) {
        Draw();
        if (const int row = TableRowOf(current); row >= 0) table.Entered(row);
        int code = Edit();
        if (std::exchange(UiInterrupt, 0) && !CloseRequested) continue;           // the screen was drawn anew
        code = MouseState() == MouseLeft ? HandleClick() : Move(code);
        if (code == LeaveCancel || CloseRequested) return false;
        if (code == LeaveAccept && form.MayAccept()) return true;
    }
}

}  // namespace

TWindowTakenAway::TWindowTakenAway(TPopupWindowRecord& open) : window(open)
{
    HideSoftCursor();
    RestorePopupBackground(window);
}

TWindowTakenAway::~TWindowTakenAway()
{
    SavePopupBackground(window);
    RepaintPopupWindows();
}

bool RunLiveForm(const TLiveForm& form)
{
    const TModalScreen modal(!form.Redraw);   // outlives the window, which puts a dimmed background back
    const bool accepted = TLiveWindow(form).Run();
    WaitMouseRelease();
    return accepted;
}

TExtentsRecord ViewBesideLiveForm(TExtentsRecord box)
{
    const int covered = std::max(WorkRight - (ScreenMaxX - LiveFormWidth), 0), free = std::max(WorkRight - WorkLeft - covered, 1);
    box.max.x += (box.max.x - box.min.x) * float(covered) / float(free);
    return box;
}
