#include "reliefobjects/object_browser.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "reliefobjects/object_list.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/spin_box.h"

namespace {

constexpr int HelpTopic = 1734, PageStep = 9, ButtonSize = 22, DoubleClickHundredths = 35;
constexpr int WindowHeight = 48 + ObjectListHeight + 28;
constexpr ptrdiff_t AllTheWay = 1'000'000'000;

constexpr struct { std::string_view icon, pressedIcon; ptrdiff_t step; } PagingButtons[] = {
    {"_PAErster", "D_Erster", -AllTheWay}, {"_PAVorher", "D_Vorher", -1}, {"_PANaechster", "D_Naechster", 1}, {"_PALetzter", "D_Letzter", AllTheWay},
};
constexpr struct { uint8_t key; ptrdiff_t step; } PagingKeys[] = {
    {KeyUp, -1}, {KeyDown, 1}, {KeyPageUp, -PageStep}, {KeyPageDown, PageStep}, {KeyHome, -AllTheWay}, {KeyEnd, AllTheWay},
};
constexpr struct { std::string_view icon; int hint; TBrowserAction action; } ActionButtons[] = {
    {"RelVEZEdit", 3298, BrowserEdits}, {"SortUmkehr", 2120, BrowserOrders}, {"Loeschen", 2014, BrowserDeletes},
    {"Kopieren_W", 2272, BrowserCopies}, {"Einfuegen", 2273, BrowserExchanges},
};

class TObjectBrowser {
public:
    TObjectBrowser(const TObjectLayer& objects, size_t& current) : layer(objects), index(current), order(OrderAsStored(objects)) {}
    TBrowserAction Run();

private:
    const TObjectLayer& layer;
    size_t& index;
    std::vector<size_t> order;
    std::optional<TBrowserAction> action;
    TPopupWindowRecord window{ScreenMaxX - ObjectListWidth, ScreenMaxX, ReadoutTop + 17, ReadoutTop + 17 + WindowHeight};
    TPopupWindowRecord hint;
    int hinted = -1;                          // the action button

    TScreenRegion Square(int x, int y) const { return {true, x, y, x + ButtonSize, y + ButtonSize}; }
    TScreenRegion CloseButton() const { return Square(window.X2 - 26, window.Y1 + 2); }
    TScreenRegion HelpButton() const { return Square(window.X2 - 49, window.Y1 + 2); }
    TScreenRegion NumberButton() const { return Square(window.X1 + 4, window.Y1 + 25); }
    TScreenRegion NumberBox() const { return {true, window.X1 + 28, window.Y1 + 25, window.X1 + 92, window.Y1 + 25 + ButtonSize}; }
    TScreenRegion PagingButton(int i) const { return Square(window.X2 - 95 + 23 * i, window.Y1 + 25); }
    TScreenRegion ActionButton(int i) const { return {true, window.X1 + 4 + 37 * i, window.Y2 - 26, window.X1 + 40 + 37 * i, window.Y2 - 4}; }
    TScreenRegion List() const { return {true, window.X1 + 4, window.Y1 + 49, window.X2 - 4, window.Y2 - 28}; }
    static bool Hit(const TScreenRegion& region) { return region.Contains(MouseX, MouseY); }

    void Draw() const;
    void DrawCurrent() const;
    void Page(ptrdiff_t step);
    void Key(const TFieldInput& input);
    void Click();
    void ClickButtons();
    void ClickInList();
    void AskNumber();
    void ShowHint();
    void ShowGridPicture() const;
};

void TObjectBrowser::Draw() const
{
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(TextObjectList), BoxList);
    const auto button = [](std::string_view icon, const TScreenRegion& region) { DrawIconButtonIndexed(icon, region, ColorLightGrey, false); };
    button("Abbruch", CloseButton());
    button("HilfeText", HelpButton());
    button("Nummer", NumberButton());
    for (int i = 0; i < int(std::size(PagingButtons)); i++) button(PagingButtons[i].icon, PagingButton(i));
    for (int i = 0; i < int(std::size(ActionButtons)); i++) button(ActionButtons[i].icon, ActionButton(i));
    DrawCurrent();
}

void TObjectBrowser::DrawCurrent() const
{
    const auto box = NumberBox();
    const auto text = IntToText(int64_t(index + 1)) + " / " + IntToText(int64_t(order.size()));
    DrawObjectListRows(List(), layer, order, index);
    DrawInputField(box.x1, box.y1, box.x2, box.y2);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(box.x2 - 4 - TextWidthDialogFont(text), box.y1 + 8, text);
}

void TObjectBrowser::Page(ptrdiff_t step)
{
    HideSoftCursor();
    RestorePopupBackground(window);           // the objects may run on behind it
    DrawReliefObject(layer, index, ColorOfObjects);
    index = std::clamp(ptrdiff_t(index) + step, ptrdiff_t(0), std::ssize(order) - 1);
    DrawReliefObject(layer, index, ColorOfPickedObject);
    SavePopupBackground(window);
    Draw();
}

void TObjectBrowser::Key(const TFieldInput& input)
{
    if (!input.Extended && input.Key == '\r') action = BrowserEdits;
    if (!input.Extended && input.Key == '\x1B') action = BrowserCancelled;
    if (input.Extended && input.Key == KeyF9) ShowHelpTopic(HelpTopic);
    for (const auto& paging : PagingKeys)
        if (input.Extended && input.Key == paging.key) Page(paging.step);
}

void TObjectBrowser::Click()
{
    if (Hit(List())) return ClickInList();
    if (Hit(CloseButton())) action = BrowserCancelled;
    else if (Hit(HelpButton())) ShowHelpTopic(HelpTopic);
    else if (MouseY < window.Y1 + 24 && DragPopupWindow(window)) Draw();
    else ClickButtons();
    WaitMouseRelease();
}

void TObjectBrowser::ClickButtons()
{
    const auto sink = [](std::string_view icon, const TScreenRegion& region) {
        HideSoftCursor();
        DrawIconButtonIndexed(icon, region, ColorLightGrey, true);
        WaitMouseRelease();
    };
    const TPixel at{MouseX, MouseY};
    if (Hit(NumberButton()) || Hit(NumberBox())) {
        sink("Nummer", NumberButton());
        AskNumber();
    }
    for (int i = 0; i < int(std::size(PagingButtons)); i++) {
        if (!PagingButton(i).Contains(at.x, at.y)) continue;
        Page(PagingButtons[i].step);
        sink(PagingButtons[i].pressedIcon, PagingButton(i));
    }
    for (int i = 0; i < int(std::size(ActionButtons)); i++) {
        if (!ActionButton(i).Contains(at.x, at.y)) continue;
        action = ActionButtons[i].action;
        sink(ActionButtons[i].icon, ActionButton(i));
    }
    HideSoftCursor();
    Draw();
}

// The row becomes the current one at once, so that a second click edits the object that was meant.
void TObjectBrowser::ClickInList()
{
    const int row = ObjectListRowAt(List(), MouseY);
    Page(row);
    WaitMouseRelease();
    WaitForInputTimeout(DoubleClickHundredths * 10);
    if (MouseState() == MouseLeft && Hit(List()) && ObjectListRowAt(List(), MouseY) == row) action = BrowserEdits;
    else if (MouseState() == MouseNone && row == 0) ShowGridPicture();
}

void TObjectBrowser::AskNumber()
{
    auto number = int32_t(index + 1);
    if (AskIntegerValue(GetProgramText(845), 12, number, 1, int32_t(order.size()), 1) != LeaveCancel) Page(number - 1 - ptrdiff_t(index));
}

void TObjectBrowser::ShowHint()
{
    int under = -1;
    for (int i = 0; i < int(std::size(ActionButtons)); i++)
        if (Hit(ActionButton(i))) under = i;
    if (under == std::exchange(hinted, under)) return;
    ClosePopupWindow(hint);
    if (under < 0) return;
    const auto text = GetProgramText(ActionButtons[under].hint);
    hint.X2 = std::min(ActionButton(under).x1 + 16 + TextWidthDialogFont(text), ScreenMaxX);
    hint.X1 = hint.X2 - 12 - TextWidthDialogFont(text);
    hint.Y1 = window.Y2 + 1;
    hint.Y2 = hint.Y1 + 20;
    OpenPopupWindow(hint);
    DrawInsetPanel(hint.X1, hint.Y1, hint.X2, hint.Y2);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(hint.X1 + 6, hint.Y1 + 6, text);
}

void TObjectBrowser::ShowGridPicture() const
{
    constexpr int width = 232, height = 192;
    ErrorCode = 0;
    const auto grid = LoadReliefGrid(ReliefObjectBackupName(layer.objects[index].number));
    if (grid.empty()) return;
    const int left = window.X1 > width ? window.X1 - width - 1 : window.X2 + 1;
    TPopupWindowRecord picture(left, left + width, window.Y1, window.Y1 + height);
    OpenPopupWindow(picture);
    DrawInputField(picture.X1, picture.Y1, picture.X2, picture.Y2);
    DrawGridPicture(grid, {true, picture.X1 + 2, picture.Y1 + 2, picture.X2 - 2, picture.Y2 - 2});
    WaitForInput();
    ClearKeyBuffer();
    WaitMouseRelease();
}

TBrowserAction TObjectBrowser::Run()
{
    const TModalScreen modal(false);
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Page(0);
    WaitMouseRelease();
    while (!action && !CloseRequested) {
        const auto input = ReadFieldInput();
        if (input.Mouse == MouseNone && input.Key == 0 && WheelDelta == 0) {
            ShowHint();
            continue;
        }
        ClosePopupWindow(hint);
        hinted = -1;
        if (input.Key != 0) Key(input);
        else if (input.Mouse == MouseRight) action = BrowserCancelled;
        else if (input.Mouse == MouseLeft) Click();
        else if (WheelDelta != 0) Page(std::exchange(WheelDelta, 0) > 0 ? -1 : 1);
    }
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    return action.value_or(BrowserCancelled);
}

}  // namespace

TBrowserAction RunObjectBrowser(const TObjectLayer& layer, size_t& index)
{
    if (layer.objects.empty()) return BrowserCancelled;
    index = std::min(index, layer.objects.size() - 1);
    return TObjectBrowser(layer, index).Run();
}
