#include "ui/widgets/parameter_dialog.h"

#include <algorithm>
#include <cctype>

#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/text_line.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/marked_text.h"
#include "ui/widgets/window_note.h"

int (*ToolChooserHook)(int, int) = nullptr;
void (*ToolSketchHook)(int, int, int, int, int) = nullptr;
int (*LayerChooserHook)(int) = nullptr;

namespace {

constexpr int ToolSketchCells = 13, ToolSketchRows = 9, MaxValueCells = 60, ButtonsInRow = 3;
constexpr TColor GreyedText = RgbColor(150, 150, 150);

bool IsYesNo(const TParamDialogItem& item) { return std::string_view("BCcD").find(item.Kind) != std::string_view::npos; }
int WholeValue(const TParamDialogItem& item) { return int(std::nearbyint(item.Value)); }

std::string ValueText(const TParamDialogItem& item)
{
    switch (item.Kind) {
    case 'T': return item.Text;
    case 'P': return item.Name(WholeValue(item));
    case 'A': {
        const auto number = size_t(WholeValue(item) - 1);
        return number < item.Choices.size() ? TrimTrailingBlanks(TrimLeadingBlanks(item.Choices[number])) : "";
    }
    case 'L': case 'W': return "# " + IntToText(WholeValue(item));
    case 'R': case 'S': case 'Z': case 'G': return TrimLeadingBlanks(RealToText(item.Width, item.Decimals, item.Value));
    case 'I': return IntToText(WholeValue(item));
    default: return GetProgramText(item.Value == 1 ? 100 : 101, -5);
    }
}

TColor CaptionColor(const TParamDialogItem& item)
{
    if (item.Kind == 'Z' && std::fabs(item.Value) >= 0.001f) return RgbColor(255, 0, 153);
    return item.Kind == 'G' ? GreyedText : 0;
}

// "Breite [mm]:" is a caption at the left and a unit at the right.
struct TCaption { std::string_view name, unit; };

TCaption SplitCaption(std::string_view caption)
{
    while (caption.ends_with(' ')) caption.remove_suffix(1);
    auto bracket = caption.find('[');
    if (bracket == std::string_view::npos) bracket = caption.find('(');
    if (bracket == std::string_view::npos) return {caption.substr(0, caption.find(':')), {}};
    if (caption.ends_with(':')) caption.remove_suffix(1);
    return {caption.substr(0, bracket), caption.substr(bracket)};
}

class TParamDialog {
public:
    TParamDialog(std::string_view caption, std::vector<TParamDialogItem>& lines, const TParamDialogOptions& opts);
    TParamDialogResult Run();

private:
    std::string title;
    std::vector<std::string> note;
    std::vector<TParamDialogItem>& items;
    const TParamDialogOptions& options;
    TParamDialogItem* toolItem = nullptr;
    std::vector<TParamDialogItem*> sideBySide;             // tools that are all sketched, else only that one is

    TPopupWindowRecord window;
    TScreenRegion okButton, cancelButton, pageButton;
    int captionCells = 15, valueCells = 8, pictureRows = 0;
    int current = 1, previous = 1;             // items count from 1

    const TDialogPicture& PictureOf(const TParamDialogItem& item) const { return item.Picture.Name.empty() ? options.Picture : item.Picture; }
    TParamDialogItem& Current() { return items[current - 1]; }
    int RowOf(int item) const { return window.Y1 / 16 + 1 + pictureRows + item; }
    int ValueColumn() const { return window.X1 / 8 + captionCells + 2; }
    int FieldColumn(const TParamDialogItem& item) const { return ValueColumn() + valueCells - item.Width; }
    int PictureBottom() const { return window.Y1 + 29 + 16 * pictureRows; }
    int SketchCount() const { return std::max(int(sideBySide.size()), toolItem ? 1 : 0); }
    TParamDialogItem* Sketched(int index) const { return sideBySide.empty() ? toolItem : sideBySide[index]; }
    TScreenRegion ToolSketch(int index) const;
    int ButtonRows() const { return (int(options.Buttons.size()) + ButtonsInRow - 1) / ButtonsInRow; }
    TScreenRegion ButtonRegion(int index) const;
    TScreenRegion PictureButtonRegion(TPixel corner) const;
    int NoteRows() const { return note.empty() ? 0 : int(note.size()) + 1; }

    void Measure();
    void Place();
    void Draw();
    void DrawPictures();
    void DrawItem(int number);
    TFieldPlace PlaceOf(const TParamDialogItem& item, int row) const { return {FieldColumn(item), row, item.Width, item.Kind != 'T'}; }
    TFieldColors ColorsOf(const TParamDialogItem& item) const;

    int Edit(int lastCode);
    int EditNumber(TParamDialogItem& item);
    int EditText(TParamDialogItem& item);
    int EditYesNo(TParamDialogItem& item);
    int EditChoice(TParamDialogItem& item, bool open, bool aside);
    int ColumnAside(int width) const;
    int EditPicked(TParamDialogItem& item);
    int HandleClick(int code);
    int HandleButtons(int code);
    void HandlePictureButtons();
    void ChooseTool();
    void SettleLines();
    void FollowChange(const std::vector<TParamDialogItem>& before);
    void PassComputedLines(int from);
    bool IsDone(int code) const;
};

TParamDialog::TParamDialog(std::string_view caption, std::vector<TParamDialogItem>& lines, const TParamDialogOptions& opts)
    : title(TrimTrailingBlanks(caption.substr(0, caption.find('\r')))), items(lines), options(opts)
{
    for (size_t end; (end = caption.find('\n')) != caption.npos;) {
        caption.remove_prefix(end + 1);
        note.emplace_back(caption.substr(0, caption.find('\r')));
    }
    const auto tool = std::ranges::find_if(items, [](const auto& item) { return item.ToolPage >= 0; });
    if (tool != items.end()) toolItem = &*tool;
    for (auto& item : items)
        if (!item.SketchCaption.empty()) sideBySide.push_back(&item);
    current = previous = std::clamp(options.FirstLine, 1, int(items.size()));
    if (options.Note) note.emplace_back();
    SettleLines();
    Measure();
    Place();
}

void TParamDialog::Measure()
{
    int captionWidth = TextWidthDialogFont(title) + 60 - 8 * 8, pictureWidth = 0, pictureHeight = 0;
    for (const auto& item : items) {
        valueCells = std::max(valueCells, std::min(item.Width, MaxValueCells));
        const auto [name, unit] = SplitCaption(item.Caption);
        captionWidth = std::max(captionWidth, TextWidthDialogFont(name) + (unit.empty() ? 0 : 16 + TextWidthDialogFont(unit)));
        const auto& picture = PictureOf(item);
        if (picture.Name.empty()) continue;
        pictureWidth = std::max(pictureWidth, picture.Width);
        pictureHeight = std::max(pictureHeight, picture.Height);
    }
    pictureWidth += options.SecondPicture.Width;
    for (const auto& line : note) captionWidth = std::max(captionWidth, TextWidthDialogFont(line) - 8 * valueCells);
    if (pictureWidth >= 2 && pictureHeight >= 2) pictureRows = RowsForHeight(pictureHeight + 4);
    else pictureWidth = 0;
    if (toolItem) pictureRows = std::max(pictureRows, ToolSketchRows + !sideBySide.empty());
    const int pictureCells = RowsForHeight(pictureWidth * 2) + SketchCount() * ToolSketchCells + int(sideBySide.size());
    captionCells = std::max({captionCells, (captionWidth + 15) / 8, pictureCells - valueCells - 2});
    for (const auto& button : options.Buttons)
        captionCells = std::max(captionCells, ButtonsInRow * (TextWidthDialogFont(button.Caption) + 48) / 8 - valueCells - 1);
}

void TParamDialog::Place()
{
    const int rows = int(items.size()) + 3 + pictureRows + 2 * ButtonRows() + NoteRows();
    const int width = (captionCells + valueCells + 3) * 8, height = rows * 16 - 8;
    const auto centre = ScreenCentreCell();
    const int place = options.Position == DialogFixed ? int(DialogCentre) : int(options.Position);
    const int lefts[] = {WorkLeft, centre.x - width / 2, ScreenMaxX - width};
    const int tops[] = {WorkTop, centre.y - rows / 2 * 16, ScreenMaxY - height};
    window.X1 = std::max(lefts[(place - 1) % 3], 0) / 8 * 8;
    window.Y1 = std::max(tops[(place - 1) / 3], 0) / 16 * 16;
    window.X2 = window.X1 + width;
    window.Y2 = window.Y1 + height;
    window.Rows = rows;
    window.CellAligned = true;
}

TScreenRegion TParamDialog::ButtonRegion(int index) const
{
    const int width = (window.X2 - window.X1 - 12) / ButtonsInRow;
    const int x = window.X1 + 8 + index % ButtonsInRow * width, y = (RowOf(int(items.size()) + 1) + index / ButtonsInRow * 2) * 16 + 7;
    return {true, x, y, x + width - 4, y + 26};
}

TScreenRegion TParamDialog::ToolSketch(int index) const
{
    const int right = window.X2 - 6 - 108 * (SketchCount() - 1 - index);
    return {true, right - 104, PictureBottom() - 143, right, PictureBottom() - 1};
}

TScreenRegion TParamDialog::PictureButtonRegion(TPixel corner) const
{
    constexpr int size = 10;
    const int x = window.X1 + 8 + corner.x, y = PictureBottom() - 2 - PictureOf(items.front()).Height + corner.y;
    return {true, x, y, x + size, y + size};
}

// --- drawing ---

void TParamDialog::Draw()
{
    DrawOkCancelFrame(window, title, false, okButton, cancelButton);
    if (options.Page != DialogHasNoPages) {
        pageButton.Used = true;
        PlaceIconButton(pageButton, window.X2 - 70, window.Y1 + 4, options.Page == DialogFirstPage ? "_BUPFEILAB" : "_BUPFEILAUF");
    }
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
    DrawPictures();
    for (int i = 1; i <= int(items.size()); i++) DrawItem(i);
    for (int i = 0; const auto& button : options.Buttons)
        DrawButton(button.Caption, button.Icon, ButtonRegion(i++), ColorLightGrey, ColorBlack, ButtonRaised);
    DrawWindowNote(window.X1 + 8, window.Y2 - 16 * NoteRows() + 4, note);
}

void TParamDialog::DrawPictures()
{
    if (pictureRows == 0) return;
    const int bottom = PictureBottom();
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, bottom - 1, 0xFFFFFF);
    const auto& picture = PictureOf(Current());
    if (picture.Width > 1 && picture.Height > 1) DrawDialogPicture(picture.Name, window.X1 + 8, bottom - 2 - picture.Height, picture.Width, picture.Height);
    if (const auto& second = options.SecondPicture; !second.Name.empty())
        DrawDialogPicture(second.Name, window.X1 + 16 + picture.Width, bottom - 2 - second.Height, second.Width, second.Height);
    for (int i = 0; i < SketchCount() && ToolSketchHook; i++) {
        const auto sketch = ToolSketch(i);
        ToolSketchHook(sketch.x1, sketch.y1, sketch.x2, sketch.y2, WholeValue(*Sketched(i)));
        SetPenColor(ColorBlack);
        DrawTextDialogFont(sketch.x1 + 6, sketch.y1 - 13, Sketched(i)->SketchCaption);
    }
    for (int i = 0; const auto corner : options.PictureButtons) {
        const auto box = PictureButtonRegion(corner);
        FillRectRGB(box.x1, box.y1, box.x2 - 1, box.y2 - 1, 0);
        FillRectRGB(box.x1 + 1, box.y1 + 1, box.x2 - 2, box.y2 - 2, i++ == WholeValue(items.front()) ? RgbColor(220, 50, 40) : 0xFFFFFF);
    }
    DrawEngravedHLine(window.X1 + 5, bottom, window.X2 - 6);
}

void TParamDialog::DrawItem(int number)
{
    const auto& item = items[number - 1];
    const int y = RowOf(number) * 16, left = window.X1 + 5, right = ValueColumn() * 8 - 4;
    const bool active = number == current;
    const auto ruleAt = [&](int line) { FillRectRGB(left, line, window.X2 - 5, line, ColorScheme.Highlight); };
    ruleAt(y + 2);
    if (number == int(items.size())) ruleAt(y + 18);
    FillRectRGB(left, y + 3, right, y + 17, active ? ColorScheme.Highlight : ColorScheme.Window2);
    if (active) FillRectRGB(left, y + 3, left + 2, y + 17, AccentColor);
    const auto [name, unit] = SplitCaption(item.Caption);
    SetPenTextRGB(item.Greyed ? GreyedText : CaptionColor(item));
    DrawTextDialogFont(window.X1 + 12, y + TextInRow, name);
    DrawTextDialogFont(right - 4 - TextWidthDialogFont(unit), y + TextInRow, unit);
    FillRectRGB(right + 1, y + 3, window.X2 - 5, y + 17, 0xFFFFFF);
    DrawFieldText(PlaceOf(item, RowOf(number)), ValueText(item), ColorsOf(item));
}

TFieldColors TParamDialog::ColorsOf(const TParamDialogItem& item) const
{
    constexpr TColor good = RgbColor(20, 120, 60), bad = RgbColor(190, 40, 30);
    const bool yes = item.Value == 1;
    if (item.Greyed) return {0xFFFFFF, GreyedText};
    switch (item.Computed ? 'R' : item.Kind) {
    case 'R': return {0xFFFFFF, AccentColor};
    case 'G': return {0xFFFFFF, GreyedText};
    case 'C': return {0xFFFFFF, yes ? good : bad};
    case 'c': return {0xFFFFFF, yes ? bad : good};
    case 'L': case 'W': return {ColorOfIndex(LayerColor(WholeValue(item))), ColorOfIndex(LayerTextColor(WholeValue(item)))};
    default: return FieldIdle;
    }
}

// --- editing one line ---

int TParamDialog::EditNumber(TParamDialogItem& item)
{
    const bool whole = item.Kind == 'I' || item.Kind == 'L' || item.Kind == 'W';
    const int code = EditRealField(item.Value, FieldColumn(item), RowOf(current), item.Max, item.Min, whole ? 0 : item.Decimals, item.Width);
    if (whole) item.Value = float(WholeValue(item));
    if (code != LeaveMiddle) return code;
    if (item.Kind == 'W' && toolItem) return LeaveF4;
    if (item.Kind != 'L' || !LayerChooserHook) return code;
    item.Value = float(LayerChooserHook(std::max(WholeValue(item), 0)));
    return LeaveNone;
}

int TParamDialog::EditText(TParamDialogItem& item)
{
    auto text = item.Text;
    const int code = EditMarkedText(FieldColumn(item), RowOf(current), item.Width, item.Width == 1 ? FieldUpperCase : FieldText, text);
    if (code != LeaveCancel) item.Text = TrimTrailingBlanks(text);
    return code < LeaveCleared ? code : LeaveNone;
}

int TParamDialog::EditYesNo(TParamDialogItem& item)
{
    const auto draw = [&] { DrawFieldText(PlaceOf(item, RowOf(current)), ValueText(item), FieldSelected); };
    draw();
    WaitMouseRelease();
    for (;;) {
        const auto input = ReadFieldInput();
        if (const int code = LeavingCodeOf(input)) return code;
        const int key = input.Extended ? 0 : input.Key & ~32;
        if (key == 'J' || key == 'O' || key == 'Y') item.Value = 1;
        else if (key == 'N') item.Value = 0;
        else continue;
        draw();
    }
}

int TParamDialog::ColumnAside(int width) const
{
    const int right = window.X2 / 8 + 2;
    return (right + width + 1) * 8 <= ScreenMaxX ? right : std::max(window.X1 / 8 - width - 1, 1);
}

int TParamDialog::EditChoice(TParamDialogItem& item, bool open, bool aside)
{
    TChoiceListRecord list{FieldColumn(item), RowOf(current), item.Width, WholeValue(item), item.Choices};
    if (aside) list.Column = ColumnAside(item.Width), list.Row--;
    const int code = RunChoiceList(list, open);
    if (code != LeaveCancel) item.Value = std::clamp(float(list.Selected), item.Min, item.Max);
    return code;
}

int TParamDialog::EditPicked(TParamDialogItem& item)
{
    constexpr int enter = 13;
    const auto place = PlaceOf(item, RowOf(current));
    DrawFieldText(place, ValueText(item), FieldSelected);
    const auto onValue = [&] { return MouseY / 16 == place.Row && MouseX >= ValueColumn() * 8 && MouseX < window.X2; };
    bool asks = item.Pick && current != previous && MouseState() == MouseLeft && onValue();       // the click that led here
    WaitMouseRelease();
    while (!asks) {
        const auto input = ReadFieldInput();
        if (const auto key = item.Keys.find(char(std::toupper(input.Key))); key != std::string::npos && !input.Extended) {
            item.Value = item.Min + float(key % size_t(item.Max - item.Min + 1));
            return LeavePicked;
        }
        const bool entered = !input.Extended && input.Key == enter;
        asks = item.Pick && ((input.Mouse == MouseLeft && onValue()) || (item.Keys.empty() ? entered : input.Mouse == MouseMiddle));
        if (const int code = LeavingCodeOf(input); code && !asks) return code;
    }
    item.Value = float(item.Pick(WholeValue(item)));
    DrawPictures();
    return item.PickGoesOn ? LeaveDown : LeavePicked;
}

int TParamDialog::Edit(int lastCode)
{
    auto& item = Current();
    if (item.Kind == 'G') {                    // passes on to its neighbour
        WaitMouseRelease();
        return lastCode == LeaveUp ? LeaveUp : LeaveDown;
    }
    if (IsYesNo(item)) return EditYesNo(item);
    if (item.Kind == 'T') return EditText(item);
    if (item.Kind == 'P') return EditPicked(item);
    // Arriving at a choice opens its list; it stays closed at the start and once an entry was picked. After a key it opens beside the dialog:
    // nobody asked for it, and it must not take the clicks for the lines below.
    const bool arrives = current != previous;
    if (item.Kind == 'A') return EditChoice(item, arrives || lastCode != LeaveNext, arrives && lastCode != LeaveNone);
    return EditNumber(item);
}

// --- the dialog's own loop ---

int TParamDialog::HandleClick(int code)        // after an editor was left with the left button still down
{
    const auto hit = [](const TScreenRegion& r) { return r.Used && MouseX > r.x1 && MouseX < r.x2 && MouseY > r.y1 && MouseY < r.y2; };
    if (MouseState() != MouseLeft) return code;
    if (hit(okButton)) return LeaveAccept;
    if (hit(cancelButton)) return LeaveCancel;
    if (hit(pageButton)) return LeaveF3;
    for (int i = 0; i < SketchCount(); i++)
        if (hit(ToolSketch(i))) return toolItem = Sketched(i), LeaveF4;
    if (options.Position != DialogFixed && DragPopupWindow(window)) {
        Draw();
        return LeaveNone;
    }
    const int top = RowOf(1) * 16;
    if (!hit({true, window.X1, top, window.X2, window.Y2 - 32 * ButtonRows() - 16 * NoteRows()})) return LeaveNone;
    const int row = std::clamp(1 + (MouseY - top) / 16, 1, int(items.size()));
    auto& item = items[row - 1];
    if (row == current && IsYesNo(item) && MouseX >= ValueColumn() * 8) item.Value = item.Value == 1 ? 0.0f : 1.0f;
    if (!item.Computed) current = row;
    return LeaveNone;
}

int TParamDialog::HandleButtons(int code)
{
    for (int i = 0; const auto& button : options.Buttons) {
        const bool clicked = ButtonRegion(i++).Contains(MouseX, MouseY) && MouseState() == MouseLeft;
        if (!clicked && (code == LeaveNone || code != button.Code)) continue;
        if (!button.Press) return button.Code;
        WaitMouseRelease();
        button.Press(current);
        Draw();
        return LeaveNone;
    }
    return code;
}

void TParamDialog::HandlePictureButtons()
{
    for (size_t i = 0; i < options.PictureButtons.size() && MouseState() == MouseLeft; i++) {
        if (!PictureButtonRegion(options.PictureButtons[i]).Contains(MouseX, MouseY)) continue;
        items.front().Value = float(i);
        if (options.ChangeOfFirst) options.ChangeOfFirst();
        Draw();
    }
}

void TParamDialog::ChooseTool()
{
    if (!toolItem || (!toolItem->Pick && !ToolChooserHook)) return;
    const int tool = WholeValue(*toolItem);
    toolItem->Value = float(toolItem->Pick ? toolItem->Pick(tool) : ToolChooserHook(tool, toolItem->ToolPage));
    SettleLines();                            // under the same number, too, the tool may be another now
    Draw();
}

void TParamDialog::SettleLines()
{
    if (options.Change) options.Change(items);
    if (options.Note) note.back() = options.Note(items);
}

void TParamDialog::FollowChange(const std::vector<TParamDialogItem>& before)
{
    if ((!options.Change && !options.Note) || std::ranges::equal(items, before, {}, &TParamDialogItem::Value, &TParamDialogItem::Value)) return;
    SettleLines();
    Draw();
}

void TParamDialog::PassComputedLines(int from)
{
    while (current >= 1 && current <= int(items.size()) && Current().Computed) current += current < from ? -1 : 1;
    if (current < 1) current = from;
}

bool TParamDialog::IsDone(int code) const
{
    const bool clickedOutside = MouseState() == MouseLeft && !TScreenRegion{true, window.X1, window.Y1, window.X2, window.Y2}.Contains(MouseX, MouseY);
    if (code == LeaveCancel || code == LeaveAccept || code == LeaveMiddle || code == LeaveF3) return true;
    if (current > int(items.size())) return true;
    return options.ClosesOnClickOutside && clickedOutside;
}

TParamDialogResult TParamDialog::Run()
{
    const int command = CurrentCommand, count = int(items.size());
    const auto before = items;
    const auto firstChanged = [&] {
        const auto same = [](const TParamDialogItem& a, const TParamDialogItem& b) { return a.Value == b.Value; };
        return !std::equal(items.begin(), items.begin() + std::min(options.EndsWhenFirstChanges, count), before.begin(), same);
    };
    const auto interrupt = UiInterrupt;
    UiInterrupt = CloseRequested;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();

    int code = LeaveNext;
    do {
        const int edited = current;
        const auto unedited = items;
        code = Edit(code);
        if (options.ChangeOfFirst && items.front().Value != unedited.front().Value) {
            options.ChangeOfFirst();
            Draw();
        }
        previous = edited;
        if (CloseRequested) return {LeaveCancel, current, false};
        if (UiInterrupt) {                     // the screen was drawn anew, and the dialog with it
            UiInterrupt = 0;
            code = LeaveNone;
            FollowChange(unedited);
            continue;
        }
        const bool answeredYes = items[edited - 1].Kind == 'D' && items[edited - 1].Value == 1;
        HandlePictureButtons();
        code = HandleButtons(HandleClick(code));
        if (code == LeaveCancel && options.InPlaceOfCancel) code = options.InPlaceOfCancel();
        CurrentCommand = command;
        FollowChange(unedited);
        if (answeredYes) break;
        switch (code) {
        case LeavePicked: code = LeaveNext; break;
        case LeaveNext: current++; break;
        case LeaveUp: case LeavePageUp: current = std::max(current - 1, 1); break;
        case LeaveDown: case LeavePageDown: current = std::min(current + 1, count); break;
        case LeaveF4: ChooseTool(); code = LeaveNone; break;
        }
        PassComputedLines(edited);
        if (firstChanged() && code != LeaveCancel) code = LeaveF3;
        DrawItem(edited);
        if (current <= count && current != edited) {
            if (Current().ToolPage >= 0) toolItem = &Current();      // of several tools, the one that was visited last is shown
            DrawItem(current);
            DrawPictures();
        }
    } while (!IsDone(code));
    UiInterrupt = interrupt;
    return {code, current, false};
}

}  // namespace

TParamDialogResult RunParamDialog(std::string_view title, std::vector<TParamDialogItem>& items, const TParamDialogOptions& options)
{
    if (items.empty()) {
        WaitMouseRelease();
        return {};
    }
    const auto before = items;
    const int errorBefore = ErrorCode;
    const auto result = [&] {
        const TModalScreen modal(options.Dimmed);
        return TParamDialog(title, items, options).Run();
    }();
    if (!options.ClosesOnClickOutside) WaitMouseRelease();
    if (!result) {
        items = before;
        return result;
    }
    ErrorCode = errorBefore;                  // Esc closed a list of the dialog alone
    const auto same = [](const TParamDialogItem& a, const TParamDialogItem& b) { return a.Value == b.Value && a.Text == b.Text; };
    return {result.Code, result.Item, !std::ranges::equal(items, before, same)};
}

TParamDialogResult RunPlainParamDialog(std::string_view title, std::vector<TParamDialogItem>& items) { return RunParamDialog(title, items); }

TParamDialogResult AskFourReals(std::string_view title, std::initializer_list<TRealLine> lines)
{
    std::vector<TParamDialogItem> items;
    for (const auto& line : lines) items.push_back({.Caption = line.Caption, .Value = line.Value});
    const auto result = RunParamDialog(title, items);
    size_t i = 0;
    for (const auto& line : lines) line.Value = items[i++].Value;
    return result;
}

void ShowPictureWindow(int x, int y, std::string_view picture, int width, int height, std::string_view top, std::string_view bottom, TPopupWindowRecord& window)
{
    const int above = top.empty() ? 0 : 16, below = bottom.empty() ? 0 : 16;
    window.X1 = x;
    window.X2 = x + width + 28;
    window.Y1 = y;
    window.Y2 = y + height + 28 + above + below;
    OpenPopupWindow(window);
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, "", BoxWindow2);
    FillRectRGB(window.X1 + 8, window.Y1 + 8, window.X2 - 8, window.Y2 - 8, 0xFFFFFF);
    DrawDialogPicture(picture, x + 14, y + 14 + above, width, height);
    SetPenColor(ColorBlack);
    const auto centred = [&](int line, std::string_view text) { DrawTextDialogFont((window.X1 + window.X2 - TextWidthDialogFont(text)) / 2, line, text); };
    centred(y + 14, top);
    centred(window.Y2 - 24, bottom);
}

// --- settings records as dialogs ------------------------------------------------------------------

TDialogText::TDialogText(int number) : shown(GetProgramText(number)) {}

TRowKind Row::Number(float min, float max, int decimals, int width) { return {{.Kind = 'S', .Min = min, .Max = max, .Width = width, .Decimals = decimals}}; }
TRowKind Row::Whole(int min, int max, int width) { return {{.Kind = 'I', .Min = float(min), .Max = float(max), .Width = width, .Decimals = 0}}; }
TRowKind Row::YesNo() { return {{.Kind = 'B', .Min = 0, .Max = 1, .Width = 5}}; }
TRowKind Row::Layer() { return {{.Kind = 'L', .Min = 0, .Max = float(HighestLayer)}}; }
TRowKind Row::Tool(int page) { return {{.Kind = 'W', .Min = 0, .Max = 199, .ToolPage = page}}; }
TRowKind Row::Picked(std::function<std::string(int)> name, std::function<int(int)> pick, int width)
{
    return {{.Kind = 'P', .Width = width, .Name = std::move(name), .Pick = std::move(pick)}};
}
TRowKind Row::Text(int width) { return {{.Kind = 'T', .Width = width}}; }

TRowKind Row::Choice(std::vector<TDialogText> choices, int width)
{
    TRowKind kind{{.Kind = 'A', .Min = 1, .Max = float(choices.size()), .Width = width}};
    for (const auto& choice : choices) kind.Item.Choices.push_back(choice.str());
    return kind;
}

std::string MachiningTitle(const TDialogText& title) { return TrimTrailingBlanks(title.str()) + "  " + GetProgramText(757); }

bool AskNumber(const TDialogText& title, const TDialogText& caption, float& value, TRowKind limits)
{
    struct TNumber { float Value; } number{value};
    if (!EditSettings(number, title, {{caption, &TNumber::Value, std::move(limits)}})) return false;
    value = number.Value;
    return true;
}
