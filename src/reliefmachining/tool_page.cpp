#include "reliefmachining/tool_page.h"

#include <algorithm>
#include <utility>

#include "relief/relief_info.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int CaptionCells = 25, FieldCells = 14, SketchCells = 15, SketchRows = 9;
constexpr int TextYes = 100, TextNo = 101, TextParameters = 1456;
constexpr TColor White = 0xFFFFFF, Faint = RgbColor(150, 150, 150);

void DrawMissingTool(const TScreenRegion& box)
{
    DrawSunkenBox(box.x1, box.y1, box.x2, box.y2);
    SetPenColor(ColorBlack);
    int y = (box.y1 + box.y2) / 2 - 14;
    for (const auto& line : {GetProgramText(5830), GetProgramText(5831)})
        DrawTextDialogFont((box.x1 + box.x2 - TextWidthDialogFont(line)) / 2, std::exchange(y, y + 16), line);
}

class TPageWindow {
public:
    explicit TPageWindow(const TMachiningPage& shown);
    bool Run();

private:
    const TMachiningPage& page;
    TPopupWindowRecord window;
    TScreenRegion okButton, cancelButton, helpButton;
    int column, row = 0;
    int headRows;                             // between the title and the fields

    int Columns() const { return int(page.columns.size()); }
    int Rows() const { return int(page.columns[0].fields.size()); }
    const TPageColumn& Column() const { return page.columns[column]; }
    const TPageField& FieldAt(int c, int r) const { return page.columns[c].fields[r]; }
    bool IsOpen(int c, int r) const { return FieldAt(c, r).edit && FieldAt(c, r).state() != FieldClosed; }
    int TopOf(int r) const { return window.Y1 + 16 * (2 + headRows + r); }
    TFieldPlace PlaceOf(int c, int r) const { return {window.X1 / 8 + CaptionCells + c * (FieldCells + 1), TopOf(r) / 16, FieldCells, true}; }
    TScreenRegion Sketch() const { return {true, window.X2 - 8 * SketchCells, window.Y1 + 32, window.X2 - 10, window.Y1 + 31 + 16 * SketchRows}; }
    TScreenRegion FurtherButton() const { return {bool(page.furtherSettings), Sketch().x1, window.Y2 - 33, Sketch().x2, window.Y2 - 10}; }

    void Draw();
    void DrawContents();
    void DrawHeads();
    void DrawCaption(int r, std::string_view caption, bool current);
    int EditCurrent();
    int HandleClick();
    void Step(int by);
    void MoveSideways(int by);
};

TPageWindow::TPageWindow(const TMachiningPage& shown)
    : page(shown), column(shown.firstColumn),
      headRows(shown.picture.Height > 0 ? RowsForHeight(shown.picture.Height + 4) : shown.columns[0].title.empty() ? 0 : 2)
{
    const int valueRows = int(Column().values().size());
    window.Rows = 3 + std::max(headRows + Rows() + (valueRows > 0) + valueRows, SketchRows + (page.furtherSettings ? 2 : 0));
    const int width = 8 * (CaptionCells + Columns() * (FieldCells + 1) + SketchCells);
    const auto centre = ScreenCentreCell();
    window.X1 = std::max(centre.x - width / 2, 0) / 8 * 8;
    window.Y1 = std::max(centre.y / 16 - window.Rows / 2, 0) * 16;
    window.X2 = window.X1 + width;
    window.Y2 = window.Y1 + 16 * window.Rows - 4;
    window.CellAligned = true;
}

void TPageWindow::Draw()
{
    DrawOkCancelFrame(window, GetProgramText(page.title), false, okButton, cancelButton);
    helpButton.Used = true;
    PlaceIconButton(helpButton, window.X2 - 70, window.Y1 + 4, "KHilfe");
    DrawContents();
}

void TPageWindow::DrawHeads()
{
    const auto& picture = page.picture;
    if (picture.Height > 0) DrawDialogPicture(picture.Name, (window.X1 + Sketch().x1 - picture.Width) / 2, window.Y1 + 34, picture.Width, picture.Height);
    for (int c = 0; c < Columns(); c++) {
        const auto& head = page.columns[c];
        if (head.title.empty()) continue;
        const int x = PlaceOf(c, 0).Column * 8, y = TopOf(0) - 24;
        if (c == column) FillRectRGB(x, y - 2, x + 8 * FieldCells - 1, y + 22, ColorScheme.Highlight);
        if (c == column) FillRectRGB(x, y + 22, x + 8 * FieldCells - 1, y + 23, AccentColor);
        DrawNamedBitmap(x + 2, y + 2, 16, 16, head.icon);
        SetPenColor(ColorBlack);
        DrawTextDialogFont(x + 21, y + 5, head.title);
    }
}

void TPageWindow::DrawCaption(int r, std::string_view caption, bool current)
{
    const int y = TopOf(r), left = window.X1 + 5;
    if (current) FillRectRGB(left, y + 3, PlaceOf(0, r).Column * 8 - 3, y + 17, ColorScheme.Highlight);
    if (current) FillRectRGB(left, y + 3, left + 2, y + 17, AccentColor);
    if (caption.ends_with(':')) caption.remove_suffix(1);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 12, y + TextInRow, caption);
}

void TPageWindow::DrawContents()
{
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
    DrawHeads();
    for (int r = 0; r < Rows(); r++) {
        if (const int caption = FieldAt(0, r).caption) DrawCaption(r, GetProgramText(caption), r == row);
        for (int c = 0; c < Columns(); c++) {
            const auto& field = FieldAt(c, r);
            const auto text = FitTextToWidth(field.text(), 8 * FieldCells - 6);
            DrawFieldText(PlaceOf(c, r), text, {IsOpen(c, r) ? White : ColorScheme.Window2, field.state() == FieldInUse ? 0 : Faint});
        }
    }
    int r = Rows();
    const auto values = Column().values();
    if (!values.empty()) DrawEngravedHLine(window.X1 + 8, TopOf(r) + 10, Sketch().x1 - 8);
    for (const auto& value : values) {
        DrawCaption(++r, value.Label, false);
        DrawFieldText(PlaceOf(column, r), value.Value, {ColorScheme.Window2, AccentColor});
    }
    const auto sketch = Sketch();
    if (const auto tool = Column().tool()) DrawToolSketch(sketch.x1, sketch.y1, sketch.x2, sketch.y2, *tool);
    else DrawMissingTool(sketch);
    if (page.furtherSettings) DrawButton(GetProgramText(TextParameters), "Parameter", FurtherButton(), 0, ColorBlack, ButtonRaised);
}

int TPageWindow::EditCurrent()
{
    const auto& field = FieldAt(column, row);
    TPopupWindowRecord beside;
    if (const auto& picture = field.picture; picture.Height > 0)
        ShowPictureWindow(window.X1, window.Y2 + 6, picture.Name, picture.Width, picture.Height,
                          GetProgramText(field.pictureCaption ? field.pictureCaption : field.caption), "", beside);
    const int code = field.edit(PlaceOf(column, row));
    if (UiInterrupt) beside.Background.reset();           // the screen below it was drawn anew
    return code;
}

int TPageWindow::HandleClick()
{
    const auto hit = [](const TScreenRegion& region) { return region.Used && region.Contains(MouseX, MouseY); };
    if (hit(okButton)) return LeaveAccept;
    if (hit(cancelButton)) return LeaveCancel;
    if (hit(helpButton)) {
        WaitMouseRelease();
        ShowHelpTopic(THelpAbout::Now());
    } else if (hit(FurtherButton())) {
        page.furtherSettings();
    } else if (hit(Sketch())) {
        if (FieldAt(column, 0).choose) FieldAt(column, 0).choose();
    } else if (DragPopupWindow(window)) {
        Draw();
    } else if (MouseY >= TopOf(0) + 2 && MouseY < TopOf(Rows()) + 2 && MouseX > window.X1 && MouseX < Sketch().x1) {
        const int left = PlaceOf(0, 0).Column * 8, r = (MouseY - 2 - TopOf(0)) / 16;
        const int c = MouseX < left ? column : std::min((MouseX - left) / 8 / (FieldCells + 1), Columns() - 1);
        column = c;
        row = IsOpen(c, r) ? r : 0;
    }
    return LeaveNone;
}

// To the next open field, through the columns.
void TPageWindow::Step(int by)
{
    for (int place = column * Rows() + row + by; place >= 0 && place < Columns() * Rows(); place += by)
        if (IsOpen(place / Rows(), place % Rows())) {
            column = place / Rows();
            row = place % Rows();
            return;
        }
}

void TPageWindow::MoveSideways(int by)
{
    if (const auto& count = FieldAt(column, row).count; count && Columns() == 1) return count(-by);
    column = std::clamp(column + by, 0, Columns() - 1);
    if (!IsOpen(column, row)) row = 0;
}

bool TPageWindow::Run()
{
    const int command = CurrentCommand;
    UiInterrupt = 0;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    for (;;) {
        int code = EditCurrent();
        CurrentCommand = command;
        if (CloseRequested) return false;
        if (std::exchange(UiInterrupt, 0)) continue;      // the screen was drawn anew, and the page with it
        if (MouseState() == MouseLeft && code == LeaveNext) code = HandleClick();
        switch (code) {
        case LeaveCancel: return false;
        case LeaveAccept: if (page.accepts()) return true; break;
        case LeaveNext: case LeaveDown: Step(1); break;
        case LeaveUp: Step(-1); break;
        case LeavePageDown: MoveSideways(1); break;
        case LeavePageUp: MoveSideways(-1); break;
        case LeaveMiddle: if (FieldAt(column, row).choose) FieldAt(column, row).choose(); break;
        }
        DrawContents();
    }
}

// For fields that aren't typed into: a click on it, the space bar and the keys that it takes act, all others may leave it.
int WaitInField(const TFieldPlace& place, std::string_view text, const std::function<int(int key)>& act)
{
    constexpr int click = ' ';
    DrawFieldText(place, text, FieldSelected);
    for (;;) {
        const auto input = ReadFieldInput();
        const TScreenRegion region{true, place.Column * 8, place.Row * 16 + 2, (place.Column + place.Width) * 8, place.Row * 16 + 17};
        const bool clicked = input.Mouse == MouseLeft && region.Contains(MouseX, MouseY);
        if (clicked) WaitMouseRelease();
        if (const int key = clicked ? click : input.Extended ? 0 : input.Key)
            if (const int code = act(key)) return code;
        if (const int code = LeavingCodeOf(input)) return code;
    }
}

std::function<void(int)> CountingWithin(const TPageValue& value, float min, float max)
{
    return [=](int by) { value.set(std::clamp(value.get() + float(by), min, max)); };
}

}  // namespace

TPageField TPageField::with(std::function<TFieldState()> itsState, TDialogPicture itsPicture, int itsCaption) const
{
    auto field = *this;
    field.state = std::move(itsState);
    field.picture = std::move(itsPicture);
    field.pictureCaption = itsCaption;
    return field;
}

bool RunMachiningPage(const TMachiningPage& page)
{
    const TModalScreen modal;
    OpenReliefInfoWindow();
    const bool accepted = TPageWindow(page).Run();
    CloseReliefInfoWindow();
    if (accepted) ErrorCode = 0;              // what a cancelled dialog behind one of its buttons has left
    WaitMouseRelease();
    return accepted;
}

// --- fields ---------------------------------------------------------------------------------------

TPageField NumberField(int caption, const TPageValue& value, float min, float max, int decimals)
{
    const auto edit = [=](const TFieldPlace& place) {
        float number = value.get();
        const int code = EditRealField(number, place.Column, place.Row, max, min, decimals, place.Width);
        value.set(decimals == 0 ? std::nearbyint(number) : number);
        return code;
    };
    const auto text = [=] { return TrimLeadingBlanks(RealToText(FieldCells, decimals, value.get())); };
    return {.caption = caption, .text = text, .edit = edit, .count = decimals == 0 ? CountingWithin(value, min, max) : nullptr};
}

TPageField ToolField(int caption, const TPageValue& index, bool mayBeEmpty)
{
    const auto text = [=] { return index.get() < 0 ? std::string("-") : IntToText(int(index.get())); };
    const auto edit = [=](const TFieldPlace& place) -> int {
        auto typed = text();
        const int code = EditTextField(place.Column, place.Row, place.Width, FieldNumberLeavesOnDelete, typed);
        const auto number = code == LeaveDelete || typed.empty() || typed == "-" ? TNumberRead<int>{-1} : TextToInt(typed);
        if (code == LeaveCancel) return code;
        if (number.error != 0 || number.value < (mayBeEmpty ? -1 : 0) || number.value >= ToolCount) {
            SignalBeep();
            WaitMouseRelease();
            return LeaveNone;
        }
        index.set(float(number.value));
        return code;
    };
    const auto choose = [=] {
        int chosen = std::max(int(index.get()), 0);
        if (SelectToolFromLibrary(chosen, ToolCount - 1, ToolPagePlain)) index.set(float(chosen));
    };
    return {.caption = caption, .text = text, .edit = edit, .choose = choose, .count = CountingWithin(index, 0, ToolCount - 1)};
}

TPageField ToolNameField(const TPageValue& index)
{
    return {.text = [=] { return ToolOfIndex(int(index.get())).value_or(TToolRecord{}).FrText.str(); }};
}

TPageField YesNoField(int caption, std::function<bool()> get, std::function<void(bool)> set, int question)
{
    const auto text = [=] { return GetProgramText(get() ? TextYes : TextNo, -5); };
    const auto act = [=](int key) -> int {
        const char letter = char(key & ~32);
        if (key != ' ' && letter != 'N' && !IsYes(letter)) return LeaveNone;
        set(key == ' ' ? !get() : IsYes(letter));
        return LeavePicked;
    };
    const auto ask = [=] { set(AskYesNoPopup(CursorX, CursorY, GetProgramText(question ? question : caption), get() ? 'J' : 'N') == 'J'); };
    return {.caption = caption, .text = text, .edit = [=](const TFieldPlace& place) { return WaitInField(place, text(), act); }, .choose = ask};
}

TPageField YesNoField(int caption, char& letter, int question)
{
    return YesNoField(caption, [&letter] { return letter == 'J'; }, [&letter](bool yes) { letter = yes ? 'J' : 'N'; }, question);
}

TPageField PickedField(int caption, std::function<std::string()> text, std::function<void(int x, int y)> pick)
{
    const auto edit = [=](const TFieldPlace& place) {
        return WaitInField(place, text(), [&](int key) -> int {
            if (key != ' ' && key != '\r') return LeaveNone;
            pick(place.Column * 8, place.Row * 16);
            WaitMouseRelease();
            return key == '\r' ? LeaveDown : LeavePicked;
        });
    };
    return {caption, text, edit};
}

int ChooseFromList(int title, const std::vector<std::string>& entries)
{
    auto menu = UndimmedMenu(title);
    for (const auto& entry : entries) menu.Entries.push_back({entry});
    return std::max(ShowPopupMenu(menu), 0);
}

std::optional<TToolRecord> ToolOfIndex(int index)
{
    if (index < 0 || index >= ToolCount) return std::nullopt;
    return ReadToolRecord(index);
}

TInfoPair PageValue(int caption, float value) { return {GetProgramText(caption), TrimLeadingBlanks(RealToText(8, 3, value))}; }
