#include "ui/file_browser.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "platform/character_set.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/forms/file_note.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/thumbnails.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int Columns = 4, Rows = 3, CellsShown = Columns * Rows;
constexpr int CellWidth = 176, CellHeight = 120, CaptionHeight = 16, StepX = 184, StepY = 144;

std::vector<std::string> NamesIn(const std::string& folder, std::string_view patterns)
{
    const std::string wanted = UpperCaseGerman(patterns) + ';';        // "*.SLD;*.LG1;"
    std::vector<std::string> names;
    for (auto& entry : FindEntries(folder + "*.*", AnyAttribute & ~AttributeFolder)) {
        const std::string extension = UpperCaseGerman(SplitFileName(entry.name).extension);
        const bool matches = !extension.empty() && wanted.find('*' + extension + ';') != wanted.npos;
        if (matches || wanted == "*.*;") names.push_back(std::move(entry.name));
    }
    std::ranges::sort(names, {}, [](const std::string& name) { return std::pair(UpperCaseGerman(name), name); });
    return names;
}

std::string Shortened(std::string text, int width)
{
    while (!text.empty() && TextWidthDialogFont(text) > width) text.pop_back();
    return text;
}

class TLibraryWindow {
public:
    TLibraryWindow(std::string inFolder, std::string_view withPatterns)
        : folder(std::move(inFolder)), patterns(withPatterns), names(NamesIn(folder, patterns)) {}
    std::string Run();                                 // the chosen name, or nothing

private:
    enum TResult { Open, Chosen, Cancelled };
    int Count() const { return int(names.size()); }
    TScreenRegion Cell(int number) const;

    void Draw();
    void DrawCell(int number);
    void DrawFooter();
    bool DrawNextThumbnail();

    void Step();
    void TakeKey(const TFieldInput& input);
    void LeftButton();
    void ShowMenu();
    void MoveTo(int newFirst);
    void MoveOn(int files, int leftOver);
    void Select(int index);
    void Choose() { if (selected >= 0) result = Chosen; }

    std::string folder, patterns;
    std::vector<std::string> names;
    std::map<int, TCanvas> thumbnails;                  // of the page
    int first = 0, selected = -1;
    uint32_t selectedAt = 0;
    TResult result = Open;
    TPopupWindowRecord window;
    TScreenRegion accept, cancel;
    TScrollArrows arrows;
};

TScreenRegion TLibraryWindow::Cell(int number) const
{
    const int x = window.X1 + 10 + number % Columns * StepX, y = window.Y1 + 32 + number / Columns * StepY;
    return {first + number < Count(), x, y, x + CellWidth, y + CellHeight};
}

// --- drawing -------------------------------------------------------------------------------------

void TLibraryWindow::Draw()
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(2044, -20) + " [" + ShownPath(folder) + "] " + patterns);
    arrows = DrawScrollArrows(window.X2 - 8, window.Y1 + 32, window.Y1 + 448, 17);
    accept = {true, window.X2 - 224, window.Y1 + 464, window.X2 - 132, window.Y1 + 492};
    cancel = {true, window.X2 - 124, window.Y1 + 464, window.X2 - 32, window.Y1 + 492};
    for (int cell = 0; cell < CellsShown; cell++) DrawCell(cell);
    DrawFooter();
}

void TLibraryWindow::DrawCell(int number)
{
    constexpr TColor edge = RgbColor(170, 176, 182);
    const TScreenRegion cell = Cell(number);
    const bool marked = first + number == selected;
    FillRectRGB(cell.x1 - 2, cell.y1 - 2, cell.x2 + 2, cell.y2 + CaptionHeight, marked ? AccentColor : ColorScheme.Highlight);
    if (!cell.Used) return;
    if (!marked) FillRectRGB(cell.x1 - 1, cell.y1 - 1, cell.x2, cell.y2, edge);
    const auto thumbnail = thumbnails.find(first + number);
    if (thumbnail != thumbnails.end()) DrawBitmapAt(cell.x1, cell.y1, thumbnail->second);
    else FillRectRGB(cell.x1, cell.y1, cell.x2 - 1, cell.y2 - 1, RgbColor(255, 255, 255));
    SetPenColor(marked ? ColorWhite : ColorBlack);
    DrawTextDialogFont(cell.x1 + 2, cell.y2 + 3, Shortened(ShownPath(names[first + number]), CellWidth - 4));
}

void TLibraryWindow::DrawFooter()                      // what the user wrote about the file, and the buttons
{
    FillRectRGB(window.X1 + 8, accept.y1, accept.x1 - 8, accept.y2, ColorScheme.Highlight);
    if (selected >= 0) {
        const std::string note = ReadFileNote(folder + names[selected]);
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + 10, accept.y1 + 8, Shortened(note.substr(0, note.find('\n')), accept.x1 - window.X1 - 30));
    }
    DrawButton(GetProgramText(192, -8), "OK", accept, ColorLightGrey, selected >= 0 ? ColorBlack : ColorGrey, ButtonRaised);
    DrawButton(GetProgramText(668, -12), "Abbruch", cancel, ColorLightGrey, ColorBlack, ButtonRaised);
}

// One at a time, so that the user can go on while a slow file is still to come.
bool TLibraryWindow::DrawNextThumbnail()
{
    for (int cell = 0; cell < CellsShown && first + cell < Count(); cell++) {
        if (thumbnails.contains(first + cell)) continue;
        TCanvas& thumbnail = thumbnails[first + cell] = TCanvas(CellWidth, CellHeight);
        DrawThumbnail(thumbnail, folder + names[first + cell], true);
        HideSoftCursor();
        DrawCell(cell);
        return true;
    }
    return false;
}

// --- what the user does --------------------------------------------------------------------------

void TLibraryWindow::MoveTo(int newFirst)
{
    newFirst = std::max(newFirst, 0);
    if (newFirst == first) return;
    first = newFirst;
    selected = -1;
    std::erase_if(thumbnails, [this](const auto& entry) { return entry.first < first || entry.first >= first + CellsShown; });
    HideSoftCursor();
    Draw();
}

// A row or a page on, but not past the last files.
void TLibraryWindow::MoveOn(int files, int leftOver) { MoveTo(std::max(first, std::min(first + files, Count() - leftOver))); }

void TLibraryWindow::Select(int index)
{
    const int before = std::exchange(selected, index);
    HideSoftCursor();
    if (before >= first) DrawCell(before - first);
    DrawCell(selected - first);
    DrawFooter();
}

void TLibraryWindow::LeftButton()
{
    const auto on = [](const TScreenRegion& region) { return region.Used && region.Contains(MouseX, MouseY); };
    if (on(arrows.Top)) MoveTo(first - Columns);
    else if (on(arrows.PageUp)) MoveTo(first - CellsShown);
    else if (on(arrows.PageDown)) MoveOn(CellsShown, 2 * Columns);
    else if (on(arrows.Bottom)) MoveOn(Columns, Columns);
    else if (on(accept)) Choose();
    else if (on(cancel)) result = Cancelled;
    for (int cell = 0; cell < CellsShown; cell++) {
        constexpr int doubleClick = 40;                // hundredths of a second
        TScreenRegion region = Cell(cell);
        region.y2 += CaptionHeight;
        if (!on(region)) continue;
        if (first + cell == selected && !HundredthsElapsed(selectedAt, doubleClick)) Choose();
        HundredthsElapsed(selectedAt, 0);
        Select(first + cell);
    }
    WaitMouseRelease();
}

void TLibraryWindow::ShowMenu()
{
    auto menu = MenuAtCursor(GetProgramText(2044, -20));
    menu.Entries = {{GetProgramText(192, -8), "OK", selected >= 0 ? 1 : MenuUnavailable}, {GetProgramText(668, -12), "Abbruch"}};
    if (ShowPopupMenu(menu) == 1) Choose();
    else result = Cancelled;
}

// The arrow keys walk over the files, and the pages turn with them.
void TLibraryWindow::TakeKey(const TFieldInput& input)
{
    if (!input.Extended && input.Key == '\r') Choose();
    if (!input.Extended && input.Key == KeyEscape) result = Cancelled;
    const std::pair<int, int> steps[] = {{KeyLeft, -1}, {KeyRight, 1}, {KeyUp, -Columns}, {KeyDown, Columns},
                                         {KeyPageUp, -CellsShown}, {KeyPageDown, CellsShown}, {KeyHome, -Count()}, {KeyEnd, Count()}};
    const auto* step = std::ranges::find(steps, input.Key, [](const auto& s) { return s.first; });
    if (!input.Extended || step == std::end(steps)) return;
    const bool begins = selected < 0 && input.Key != KeyEnd;          // the first press only marks a file
    const int index = begins ? first : std::clamp(selected + step->second, 0, Count() - 1), row = index / Columns;
    if (index < first) MoveTo(row * Columns);
    if (index >= first + CellsShown) MoveTo((row - Rows + 1) * Columns);
    Select(index);
}

void TLibraryWindow::Step()
{
    const bool drew = DrawNextThumbnail();
    if (drew && !KeyWaiting() && PollMouse() == MouseNone && WheelDelta == 0) return;
    const auto input = ReadFieldInput();
    UiInterrupt = CloseRequested;                      // a repaint has drawn this window, too
    if (CloseRequested) result = Cancelled;
    if (const int turned = std::exchange(WheelDelta, 0); turned > 0) MoveTo(first - CellsShown);
    else if (turned < 0) MoveOn(CellsShown, 2 * Columns);
    if (input.Mouse == MouseLeft) LeftButton();
    if (input.Mouse == MouseRight) ShowMenu();
    if (input.Key != 0) TakeKey(input);
}

std::string TLibraryWindow::Run()
{
    constexpr int width = 771, height = 500;
    if (names.empty()) return {};
    if (ScreenMaxX < width + 1 || ScreenMaxY < height + 1 + TopBarHeight) {
        InfoBox(TextLines({3722, 3723}));
        return {};
    }
    const TModalScreen modal(false);
    window.X1 = (ScreenMaxX - width) / 2, window.X2 = window.X1 + width;
    window.Y1 = (TopBarHeight + 1 + ScreenMaxY - height) / 2, window.Y2 = window.Y1 + height;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    while (result == Open) Step();
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    return result == Chosen ? names[selected] : std::string();
}

}  // namespace

std::string BrowseLibrary(std::string_view folder, std::string_view patterns)
{
    const std::string name = TLibraryWindow(std::string(folder), patterns).Run();
    return name.empty() ? name : std::string(folder) + name;
}
