#include "ui/widgets/tab_panel.h"

#include <algorithm>
#include <memory>

#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/world_view.h"

namespace {

struct TOpenPanel {
    TModalScreen modal{false};
    TPopupWindowRecord window;
    TTabPanelRecord panel;
};
std::unique_ptr<TOpenPanel> openPanel;

void LayOutPanel(TTabPanelRecord& panel, TPopupWindowRecord& window)
{
    constexpr int width = 576;
    window.X1 = std::max(((ScreenMaxX + 1) / 2 - width / 2) / 8 * 8, 0);
    window.X2 = window.X1 + width;
    panel.TabRowTop = std::max((ScreenMaxY + 1) / 2 / 16 * 16 - 224, 24);
    window.Y1 = panel.TabRowTop - 24;
    window.Y2 = panel.TabRowTop + 404;

    const int tabWidth = (width - 14) / 6, left = window.X1 + 9;
    for (int i = 0; i < 6; i++)
        panel.TabRegions[i] = {true, left + i * tabWidth, panel.TabRowTop + 7, left + (i + 1) * tabWidth, panel.TabRowTop + 39};
    panel.ContentX1 = left;
    panel.ContentX2 = panel.TabRegions[5].x2;
    panel.TabBottom = panel.TabRegions[0].y2;
    panel.ContentBottom = window.Y2 - 6;
    const auto last = std::find_if(std::rbegin(panel.TabCaptions), std::rend(panel.TabCaptions), [](const auto& caption) { return !caption.empty(); });
    panel.LastTab = std::max(int(std::rend(panel.TabCaptions) - last) - 1, 0);
}

void ShowTab(const TTabPanelRecord& panel, int tab, bool open)
{
    const auto& region = panel.TabRegions[tab];
    FillRectRGB(region.x1 + 1, region.y1 + 1, region.x2 - 1, region.y2 + (open ? 0 : -1),
        open ? ColorScheme.Window2 : ColorScheme.Highlight);
    DrawPanelTab(region, panel.TabCaptions[tab]);
    if (open) OpenPanelTab(region);
}

int TabUnderPointer(const TTabPanelRecord& panel)
{
    if (panel.CloseRegion.Contains(CursorX, CursorY)) return NoTab;
    for (int i = 0; i <= panel.LastTab; i++)
        if (panel.TabRegions[i].Contains(CursorX, CursorY)) return i;
    return -1;
}

}  // namespace

void DrawPanelTab(const TScreenRegion& region, std::string_view caption)
{
    if (caption.empty()) return;
    SetPenColor(ColorBlack);
    DrawTextDialogNarrow((region.x1 + region.x2 - TextWidthNarrow(caption)) / 2, (region.y1 + region.y2) / 2 - 4, caption);
}

// The chosen tab opens into the content below it, under a line that says which one it is.
void OpenPanelTab(const TScreenRegion& region)
{
    FillRectRGB(region.x1 + 1, region.y2 - 1, region.x2 - 1, region.y2 + 1, ColorScheme.Window2);
    FillRectRGB(region.x1 + 1, region.y1 + 1, region.x2 - 1, region.y1 + 3, AccentColor);
}

void PaintTabPanel()
{
    auto& [modal, window, panel] = *openPanel;
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, panel.Title, BoxGradient);
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, panel.CloseRegion);
    FillRectRGB(panel.ContentX1, panel.TabBottom, panel.ContentX2, panel.ContentBottom, ColorScheme.Window2);
    DrawLogoPicture(window.X1, window.Y1, window.X2 - 10, window.Y2 - 5);
    DrawInsetFrame(panel.ContentX1, panel.TabBottom, panel.ContentX2, panel.ContentBottom);
    for (int i = 0; i < 6; i++) {
        if (i <= panel.LastTab) DrawInsetFrame(panel.TabRegions[i].x1, panel.TabRegions[i].y1, panel.TabRegions[i].x2, panel.TabRegions[i].y2);
        if (i <= panel.LastTab) ShowTab(panel, i, i == panel.Chosen);
    }
}

void OpenTabPanel(TTabPanelRecord& panel)
{
    openPanel = std::make_unique<TOpenPanel>();
    openPanel->panel = panel;
    openPanel->panel.Chosen = 0;
    LayOutPanel(openPanel->panel, openPanel->window);
    OpenPopupWindowSlot(PaintTabPanel, openPanel->window);
    PaintTabPanel();
    panel = openPanel->panel;
}

int ChoosePanelTab(TTabPanelRecord& panel)
{
    HideSoftCursor();
    ShowTab(panel, panel.Chosen, true);
    for (;;) {
        TrackCursorQuiet();
        if (MouseState() == MouseRight || (ExtendedKeyFlag && LastKey == KeyF1)) return panel.Chosen = NoTab;
        if (MouseState() != MouseLeft) continue;
        const int tab = TabUnderPointer(panel);
        if (tab == NoTab) return panel.Chosen = NoTab;
        if (tab < 0) continue;
        HideSoftCursor();
        ShowTab(panel, panel.Chosen, false);
        DrawInsetFrame(panel.ContentX1, panel.TabBottom, panel.ContentX2, panel.ContentBottom);
        ShowTab(panel, tab, true);
        return openPanel->panel.Chosen = panel.Chosen = tab;
    }
}

void CloseTabPanel() { openPanel.reset(); }
