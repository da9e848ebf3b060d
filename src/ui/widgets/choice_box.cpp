#include "ui/widgets/choice_box.h"

#include <algorithm>
#include <utility>

#include "platform/files.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/world_view.h"

std::string LastQuestion;

namespace {

constexpr int TitleHeight = 22, LineHeight = 16;

std::vector<std::string> LinesOf(std::string_view message)
{
    constexpr size_t longest = 100;
    std::vector<std::string> lines;
    while (lines.size() < 20) {
        message.remove_prefix(std::min(message.find_first_not_of("\r\n "), message.size()));
        if (message.empty()) break;
        size_t end = std::min(message.find_first_of("\r\n"), message.size());
        if (end > longest) end = std::min(message.rfind(' ', longest), longest);
        lines.emplace_back(message.substr(0, end));
        message.remove_prefix(end);
    }
    return lines;
}

int Cells(int pixels) { return (pixels + 7) / 8; }

struct TChoiceBox {
    std::string title;
    std::vector<std::string> lines;
    std::vector<TChoiceButton> buttons;
    int marked = 0;
    TPopupWindowRecord window;
    std::vector<TScreenRegion> regions;        // the close button comes first

    int ButtonWidth() const
    {
        int width = 0;
        for (const auto& button : buttons) width = std::max(width, TextWidthDialogFont(button.Caption) + (button.Icon.empty() ? 0 : 24));
        return Cells(width + 24) * 8;
    }
    void Place();
    void Draw();
    int Run(int resultOfF1, int resultOfF2);
};

void TChoiceBox::Place()
{
    int width = TextWidthDialogFont(title) + 40;
    for (const auto& line : lines) width = std::max(width, TextWidthDialogFont(line) + 32);
    width = std::max(Cells(width) * 8, std::max(int(buttons.size()), 3) * ButtonWidth() + 32);
    const int height = int(lines.size() + 2) * LineHeight + TitleHeight + 40;
    window.X1 = (WorkLeft + WorkRight) / 2 - width / 2;
    window.X2 = window.X1 + width;
    window.Y1 = (WorkTop + WorkBottom) / 2 - height / 2;
    window.Y2 = window.Y1 + height - 1;
}

void TChoiceBox::Draw()
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, title);
    SetPenColor(ColorBlack);
    for (size_t i = 0; i < lines.size(); i++) DrawTextDialogFont(window.X1 + 16, window.Y1 + TitleHeight + 24 + LineHeight * int(i), lines[i]);

    regions.assign(1, {});
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, regions[0]);
    const int width = ButtonWidth();
    const int room = window.X2 - window.X1 - 16 - width, gaps = std::max(int(buttons.size()) - 1, 1);
    for (int i = 0; i < int(buttons.size()); i++) {
        const auto& button = buttons[i];
        const int left = window.X1 + 8 + room * i / gaps;
        regions.push_back({!button.Caption.empty(), left, window.Y2 - 34, left + width, window.Y2 - 8});
        if (i + 1 == marked) FillRectRGB(left - 2, window.Y2 - 36, left + width + 2, window.Y2 - 6, AccentColor);
        if (regions.back().Used) DrawButton(button.Caption, button.Icon, regions.back(), ColorLightGrey, ColorBlack, ButtonRaised);
    }
}

int TChoiceBox::Run(int resultOfF1, int resultOfF2)
{
    const int startX = MouseX, startY = MouseY;
    for (;;) {
        TrackCursorQuiet();
        if (ExtendedKeyFlag && LastKey == KeyF1 && resultOfF1 != NoResult) return resultOfF1;
        if (MouseState() == MouseMiddle) return resultOfF2;    // F2 arrives as a middle click
        if (MouseState() == MouseRight) return 0;
        if (MouseState() != MouseLeft) continue;

        // Enter, J, O and Y come as clicks, too, and the box may have opened under the pointer.
        const bool isEnter = LastKey == '\r', pointed = LastKey == NoKey || (isEnter && (MouseX != startX || MouseY != startY));
        const auto hit = std::ranges::find_if(regions, [](const auto& r) { return r.Used && r.Contains(CursorX, CursorY); });
        if (pointed && hit != regions.end()) return int(hit - regions.begin());
        if (marked > 0 && isEnter) return marked;
    }
}

}  // namespace

int ShowChoiceBox(std::string_view title, std::string_view message, std::vector<TChoiceButton> buttons, int resultOfF1, int resultOfF2, int marked)
{
    const TModalScreen modal;
    TChoiceBox box{std::string(title.substr(0, 29)), LinesOf(message), std::move(buttons), marked, {}, {}};
    if (box.lines.empty()) return 0;
    for (auto& button : box.buttons) button.Caption.resize(std::min<size_t>(button.Caption.size(), 16));
    LastQuestion = message;
    box.Place();
    OpenPopupWindowSlot([&box] { box.Draw(); }, box.window);
    box.Draw();
    const auto below = std::exchange(ShownMenuEntries, {});
    for (size_t i = 0; i < box.buttons.size(); i++) ShownMenuEntries.push_back({box.buttons[i].Caption, box.regions[i + 1]});
    if (std::string_view("!?").find(box.lines.back().back()) != std::string_view::npos) AlertSound();
    WaitMouseRelease();
    const int button = box.Run(resultOfF1, resultOfF2);
    ShownMenuEntries = below;
    return button;
}

void ShowInfoPairs(const std::vector<TInfoPair>& pairs)
{
    const auto shown = [](const TInfoPair& pair) { return !pair.Label.empty() || !pair.Value.empty(); };
    const int lines = 4 + int(std::ranges::count_if(pairs, shown));
    HideSoftCursor();
    DrawWindowBoxStd(WorkLeft, WorkTop, WorkLeft + 320, WorkTop + lines * LineHeight - 11, GetProgramText(2674));
    int y = WorkTop / 16 * 16 + 48;
    for (const auto& pair : pairs) {
        if (!shown(pair)) continue;
        SetPenColor(ColorBlack);
        DrawTextDialogFont(WorkLeft + 8, y, pair.Label);
        SetPenRGB(AccentColor);
        SetPenTextRGB(AccentColor);
        DrawTextDialogFont(WorkLeft + 216, y, pair.Value);
        y += LineHeight;
    }
}

void SetPopupPicture(std::string_view file, int width, int height, TPopupMenuRecord& menu)
{
    if (!FileExistsPlain(file) && !HasNamedBitmap(FileBaseName(file))) return;
    menu.PictureName = file;
    menu.PictureWidth = width;
    menu.PictureHeight = height;
}
