#include "ui/widgets/popup_menu.h"

#include <algorithm>
#include <cctype>

#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/world_view.h"

std::vector<TShownMenuEntry> ShownMenuEntries;

namespace {

constexpr int TitleHeight = 24;
constexpr char NeverSplit = char(0x88);        // as first character: a colon in the text is just a colon

constexpr TColor TextColors[] = {
    0, RgbColor(0, 0, 0), RgbColor(0, 0, 204), RgbColor(160, 160, 170), RgbColor(200, 0, 0), RgbColor(200, 0, 200),
    RgbColor(0, 140, 190), RgbColor(50, 50, 50), RgbColor(100, 100, 180), RgbColor(155, 155, 155),
};
constexpr TColor HoveredGrey = RgbColor(222, 226, 232);        // a grey entry that still answers
constexpr struct { int state; TColor color; } Backgrounds[] = {
    {32, RgbColor(201, 228, 247)}, {48, RgbColor(130, 255, 150)}, {64, RgbColor(211, 244, 252)}, {80, RgbColor(255, 165, 165)},
    {96, RgbColor(255, 76, 121)}, {112, RgbColor(127, 199, 255)}, {128, RgbColor(245, 245, 245)}, {256, RgbColor(250, 255, 250)},
};

struct TEntryText { std::string_view left, right; };

TEntryText SplitEntry(std::string_view text)
{
    if (text.starts_with(NeverSplit)) return {text.substr(1), {}};
    const auto colon = text.find(':');
    return colon == std::string_view::npos ? TEntryText{text, {}} : TEntryText{text.substr(0, colon), text.substr(colon + 1)};
}

class TRunningMenu {
public:
    TRunningMenu(TPopupMenuRecord& record, int height, int font, int narrowest)
        : menu(record), lineHeight(height), narrow(font == 4), minimumWidth(narrowest) {}
    int Run(int closeMode);

private:
    TPopupMenuRecord& menu;
    int lineHeight;
    bool narrow;
    int minimumWidth;

    TPopupWindowRecord window;
    int cells = 0, pictureColumn = 0, iconOffset = 0;
    int hovered = 0;
    TScreenRegion closeButton;

    bool HasTitle() const { return !menu.Title.empty(); }
    int Count() const { return int(menu.Entries.size()); }
    int Width(std::string_view text) const { return narrow ? TextWidthNarrow(text) : TextWidthDialogFont(text); }
    void Write(int x, int y, std::string_view text) const { narrow ? DrawTextDialogNarrow(x, y, text) : DrawTextButtonFont(x, y, text); }

    TPixel MeasurePicture() const;
    void Place();
    void Publish() const;
    TScreenRegion EntryRegion(int entry) const;
    int HitTest() const;
    int LitEntry(int hit) const;
    bool IsAvailable(int entry) const { return (menu.Entries[entry - 1].State & MenuUnavailable) != MenuUnavailable; }
    int EntryOfKey() const;
    void Draw();
    void DrawPicture() const;
    void DrawEntry(int entry) const;
    void Hover(int entry);
    int Step(int closeMode);
};

bool HasPicture(const TPopupMenuRecord& menu) { return !menu.PictureName.empty() && menu.PictureWidth > 0 && menu.PictureHeight > 0; }

// Width and height of the column at the left; its width is 0 when there is nothing to show.
TPixel TRunningMenu::MeasurePicture() const
{
    TPixel size = HasPicture(menu) ? TPixel{menu.PictureWidth + 4, menu.PictureHeight + 4} : TPixel{};
    size.y += 8;
    for (const auto& line : menu.HintLines) {
        if (line.empty()) continue;
        size.y += 16;
        size.x = std::max(size.x, Width(line) + 12);
    }
    if (size.x > 0) size.x += 8;
    return size;
}

void TRunningMenu::Place()
{
    const auto picture = MeasurePicture();
    pictureColumn = picture.x;
    const bool icons = std::ranges::any_of(menu.Entries, [](const auto& entry) { return !entry.Icon.empty(); });
    iconOffset = icons ? menu.IconSize + 8 : 0;

    int textWidth = 0;
    for (const auto& entry : menu.Entries) textWidth = std::max(textWidth, Width(entry.Text));
    if (icons) textWidth += menu.IconSize + 6;
    cells = textWidth / 8 + (textWidth % 8 == 0 ? 1 : 2);
    int width = std::max(cells * 8 + pictureColumn + 16, TextWidthDialogFont(menu.Title) + 40 + pictureColumn);
    if (width < minimumWidth) width = (minimumWidth - pictureColumn) / 8 * 8 + pictureColumn;
    cells = (width - pictureColumn) / 8 - 2;

    menu.X = std::max(menu.X, 0);
    menu.Y = std::max(menu.Y, menu.X + 10 < SidePanelX ? 16 : 66);     // the readout above the side panel stays visible
    const int height = std::max(Count() * lineHeight + 8, picture.y) + (HasTitle() ? TitleHeight : 0);
    window.X1 = std::min(menu.X, ScreenMaxX - 1 - width);
    window.X2 = window.X1 + width;
    window.Y1 = std::max(std::min(menu.Y, ScreenMaxY - height), 0);
    window.Y2 = window.Y1 + height;
}

TScreenRegion TRunningMenu::EntryRegion(int entry) const
{
    const int top = window.Y1 + (HasTitle() ? TitleHeight : 0) + 4 + (entry - 1) * lineHeight;
    return {true, window.X2 - 5 - cells * 8 - 8, top, window.X2 - 5, top + lineHeight - 1};
}

void TRunningMenu::Publish() const
{
    ShownMenuEntries.clear();
    for (int i = 1; i <= Count(); i++) ShownMenuEntries.push_back({menu.Entries[i - 1].Text, EntryRegion(i)});
}

int TRunningMenu::HitTest() const              // 0 the close button, -1 nothing
{
    if (HasTitle() && closeButton.Contains(CursorX, CursorY)) return 0;
    for (int i = 1; i <= Count(); i++)
        if (EntryRegion(i).Contains(CursorX, CursorY)) return i;
    return -1;
}

int TRunningMenu::LitEntry(int hit) const      // 0: none
{
    const int entry = hit >= 0 ? hit : menu.Marked;
    return entry > 0 && entry <= Count() && IsAvailable(entry) ? entry : 0;
}

TColor BackgroundOf(int state)
{
    const auto found = std::ranges::find(Backgrounds, state & 0xFF0, [](const auto& b) { return b.state; });
    return found == std::end(Backgrounds) ? RgbColor(240, 240, 245) : found->color;
}

void TRunningMenu::DrawEntry(int entry) const
{
    const auto& [text, icon, state, hotKey] = menu.Entries[entry - 1];
    const auto region = EntryRegion(entry);
    const int centre = (region.y1 + region.y2 + 1) / 2;
    if (text == MenuSeparator) {
        FillRectRGB(region.x1, region.y1, region.x2, region.y2, BackgroundOf(state));
        FillRectRGB(region.x1 + 4, centre, region.x2 - 4, centre, RgbColor(192, 192, 200));
        return;
    }
    const int color = std::min(state & 15, 9);
    const bool grey = color == 3 || color == 9, current = entry == hovered && !grey;
    FillRectRGB(region.x1, region.y1, region.x2, region.y2, current ? AccentColor : entry == hovered ? HoveredGrey : BackgroundOf(state));
    if (icon.starts_with('1')) DrawNamedBitmap(region.x1 + 2, centre - 16, 32, 32, icon.substr(1));
    else if (!icon.empty()) {
        if (current) FillRectRGB(region.x1 + 4, centre - 9, region.x1 + 23, centre + 8, 0xFFFFFF);
        DrawNamedBitmap(region.x1 + 6, centre - 8, 16, 16, icon);
    }
    const auto hidden = menu.FrameKind == BoxGreyPanel ? ColorScheme.GreyPanel : ColorScheme.Highlight;
    SetPenTextRGB(current ? 0xFFFFFF : color == 0 ? hidden : TextColors[color]);
    const auto [left, right] = SplitEntry(text);
    Write(region.x1 + iconOffset + 6, centre - 4, left);
    UnderlineHotKey(region.x1 + iconOffset + 6, centre + 7, left, hotKey, narrow ? TextWidthNarrow : TextWidthDialogFont);
    if (!right.empty()) Write(region.x2 - 10 - Width(right), centre - 4, right);
}

void TRunningMenu::DrawPicture() const
{
    const int top = window.Y1 + (HasTitle() ? 32 : 8);
    DrawEngravedVLine(window.X1 + pictureColumn - 2, top - 4, window.Y2 - 4);
    if (HasPicture(menu)) DrawDialogPicture(menu.PictureName, window.X1 + 6, top - 2, menu.PictureWidth, menu.PictureHeight);
    SetPenColor(ColorBlack);
    for (size_t i = 0; i < menu.HintLines.size(); i++) Write(window.X1 + 12, top + menu.PictureHeight + 16 * int(i) + 2, menu.HintLines[i]);
}

void TRunningMenu::Draw()
{
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, menu.Title, menu.FrameKind);
    if (pictureColumn > 0) DrawPicture();
    if (HasTitle()) MakeCancelButton(window.X2 - 26, window.Y1 + 4, closeButton);
    for (int i = 1; i <= Count(); i++) DrawEntry(i);
}

void TRunningMenu::Hover(int entry)
{
    if (entry == hovered) return;
    HideSoftCursor();
    const int before = hovered;
    hovered = entry;
    for (const int changed : {before, entry})
        if (changed > 0) DrawEntry(changed);
}

int TRunningMenu::EntryOfKey() const           // 0: none
{
    if (LastKey == NoKey || LastKey == ' ' || ExtendedKeyFlag) return 0;
    const auto found = std::ranges::find(menu.Entries, char(LastKey), &TPopupMenuEntry::HotKey);
    const int entry = int(found - menu.Entries.begin()) + 1;
    return found != menu.Entries.end() && IsAvailable(entry) ? entry : 0;
}

int TRunningMenu::Step(int closeMode)          // what was chosen, or a value that goes on
{
    constexpr int goesOn = -100;
    TrackCursorQuiet();
    const bool interrupts = closeMode == MenuClosesOnInterrupt || closeMode == MenuEndsOnInterrupt;
    if (UiInterrupt && interrupts) return MenuInterrupted;
    constexpr uint8_t arrows[] = {KeyHome, KeyUp, KeyPageUp, KeyEnd, KeyDown, KeyPageDown};
    if (menu.CloseOnArrows && ExtendedKeyFlag && std::ranges::count(arrows, LastKey) > 0) return MenuLeftByArrow;

    if (const int entry = EntryOfKey(); entry > 0) {
        MouseButtons = MouseNone;              // J, O, Y and N came as clicks, too
        return entry;
    }
    const int hit = HitTest();
    if (const bool takesLit = !ExtendedKeyFlag && (LastKey == '\r' || LastKey == ' '); takesLit && menu.Marked > 0 && LitEntry(hit) > 0) {
        MouseButtons = MouseNone;              // Enter came as a click
        return LitEntry(hit);
    }
    if (MouseState() == MouseNone) {
        Hover(LitEntry(hit));
        return goesOn;
    }
    if (MouseState() == MouseRight) return MenuNone;
    if (hit > 0 && !IsAvailable(hit)) return goesOn;
    if (hit >= 0) return hit;
    if (closeMode == MenuReportsClickOutside) return MenuClickedOutside;
    if (closeMode == MenuClosesOnAnyClick) return MenuNone;
    if (menu.Draggable && DragPopupWindow(window)) {
        closeButton = {true, window.X2 - 26, window.Y1 + 4, window.X2 - 4, window.Y1 + 26};
        menu.X = window.X1;
        menu.Y = window.Y1;
        Publish();
    }
    return goesOn;
}

int TRunningMenu::Run(int closeMode)
{
    const auto below = std::exchange(ShownMenuEntries, {});
    Place();
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    Publish();
    UiInterrupt = CloseRequested;
    WaitMouseRelease();
    int chosen;
    do chosen = Step(closeMode);
    while (chosen < MenuClickedOutside);
    if (closeMode != MenuClosesOnAnyClick && closeMode != MenuReportsClickOutside) WaitMouseRelease();
    ShownMenuEntries = below;
    return chosen;
}

}  // namespace

void SetPopupStates(TPopupMenuRecord& menu, int state)
{
    for (auto& entry : menu.Entries) entry.State = state;
}

int ShowPopupMenu(TPopupMenuRecord& menu) { return ShowPopupMenuEx(menu, 21, MenuClosesOnChoice, 2, 0); }

int ShowPopupMenuEx(TPopupMenuRecord& menu, int lineHeight, int closeMode, int fontKind, int minimumWidth)
{
    while (menu.Entries.size() > 1 && menu.Entries.back().Text.empty()) menu.Entries.pop_back();
    for (auto& entry : menu.Entries) entry.Text = TrimTrailingBlanks(entry.Text);
    const TModalScreen modal(menu.DimBackground);
    menu.Chosen = TRunningMenu(menu, lineHeight, fontKind, minimumWidth).Run(closeMode);
    if (menu.Chosen > 0 && ErrorCode == ErrorAborted) ErrorCode = 0;           // of N, or of Esc in what an entry chosen before had opened
    return menu.Chosen;
}

void UnderlineHotKey(int x, int y, std::string_view text, char hotKey, int (*widthOf)(std::string_view))
{
    const auto letter = std::ranges::find_if(text, [&](char c) { return std::toupper(uint8_t(c)) == uint8_t(hotKey); });
    if (hotKey == ' ' || letter == text.end()) return;
    const auto index = size_t(letter - text.begin());
    const int left = x + widthOf(text.substr(0, index));
    DrawLine(left, y, left + widthOf(text.substr(index, 1)) - 1, y);
}
