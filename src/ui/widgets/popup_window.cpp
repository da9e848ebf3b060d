#include "ui/widgets/popup_window.h"

#include <array>
#include <cmath>

#include "platform/picture.h"
#include "services/logged_files.h"
#include "services/quiet_files.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

// --- windows --------------------------------------------------------------------------------------

namespace {

struct TRepaintSlot {
    TRepaintCallback repaint;                  // empty: free
    TPopupWindowRecord* window = nullptr;
};
std::array<TRepaintSlot, 16> repaintSlots;

constexpr int TitleHeight = 25, DragHeight = 22;

// Frames may reach one pixel beyond the box, at the left and at the top.
TRect KeptArea(const TPopupWindowRecord& window)
{
    const int left = std::max(window.X1 - 1, 0), top = std::max(window.Y1 - 1, 0);
    return {left, top, window.X2 + 1, std::max(window.Y2 + 1, top + window.Rows * 16)};
}

void MovePopupWindow(TPopupWindowRecord& window, int dx, int dy)
{
    const auto picture = SaveScreenRect(window.X1, window.Y1, window.X2, window.Y2);
    RestorePopupBackground(window);
    window.X1 += dx, window.X2 += dx, window.ClientX += dx;
    window.Y1 += dy, window.Y2 += dy, window.ClientY += dy;
    SavePopupBackground(window);
    DrawBitmapAt(window.X1, window.Y1, picture);
}

int OnGrid(const TPopupWindowRecord& window, int value, int cell) { return window.CellAligned ? value / cell * cell : value; }

}  // namespace

TPopupWindowRecord::~TPopupWindowRecord() { ClosePopupWindowSlot(*this); }

int RowsForHeight(int height) { return height / 16 + (height % 16 > 0 ? 1 : 0); }

void SavePopupBackground(TPopupWindowRecord& window)
{
    const auto kept = KeptArea(window);
    window.Background = std::make_unique<TCanvas>(SaveScreenRect(kept.left, kept.top, kept.right - 1, kept.bottom - 1));
}

void RestorePopupBackground(TPopupWindowRecord& window)
{
    if (!window.Background) return;
    const auto kept = KeptArea(window);
    DrawBitmapAt(kept.left, kept.top, *window.Background);
    window.Background.reset();
}

static void PrepareWindow(TPopupWindowRecord& window)
{
    window.RepaintSlot = NoRepaintSlot;
    window.X1 = std::max(window.X1, 0);
    window.Y1 = std::max(window.Y1, 0);
    window.X2 = std::min(window.X2, ScreenMaxX);
    window.Y2 = std::min(window.Y2, ScreenMaxY);
    window.ClientX = window.X1 + 8;
    window.ClientY = window.Y1 + 38;
}

void OpenPopupWindow(TPopupWindowRecord& window)
{
    PrepareWindow(window);
    HideSoftCursor();
    SavePopupBackground(window);
}

void OpenPopupWindowSlot(TRepaintCallback repaint, TPopupWindowRecord& window)
{
    PrepareWindow(window);
    HideSoftCursor();
    RegisterPopupWindow(std::move(repaint), window);
}

void RegisterPopupWindow(TRepaintCallback repaint, TPopupWindowRecord& window)
{
    RegisterRepaintSlot(std::move(repaint), window);
    SavePopupBackground(window);
}

void RegisterRepaintSlot(TRepaintCallback repaint, TPopupWindowRecord& window)
{
    window.RepaintSlot = NoRepaintSlot;
    for (size_t i = 0; repaint && i < repaintSlots.size(); i++) {
        if (repaintSlots[i].repaint) continue;
        repaintSlots[i] = {std::move(repaint), &window};
        window.RepaintSlot = int(i);
        return;
    }
    ErrorCode = ErrorAborted;
}

void FreeRepaintSlot(TPopupWindowRecord& window)
{
    if (window.RepaintSlot == NoRepaintSlot) return;
    repaintSlots[window.RepaintSlot] = {};
    window.RepaintSlot = NoRepaintSlot;
}

void RepaintPopupWindows()
{
    for (auto& slot : repaintSlots) {
        if (!slot.repaint) continue;
        if (slot.window->Background) SavePopupBackground(*slot.window);       // the old one shows what was there before
        slot.repaint();
    }
}

void ClosePopupWindow(TPopupWindowRecord& window)
{
    if (!window.Background) return;
    HideSoftCursor();
    RestorePopupBackground(window);
}

void ClosePopupWindowSlot(TPopupWindowRecord& window)
{
    ClosePopupWindow(window);
    FreeRepaintSlot(window);
}

bool DragPopupWindow(TPopupWindowRecord& window)
{
    const TScreenRegion title{true, window.X1, window.Y1, window.X2, window.Y1 + DragHeight};
    if (MouseState() != MouseLeft || !title.Contains(MouseX, MouseY)) return false;

    HideSoftCursor();
    const int right = OnGrid(window, ScreenMaxX, 8), bottom = OnGrid(window, ScreenMaxY, 16);
    const int height = window.CellAligned ? window.Rows * 16 : window.Y2 - window.Y1;
    const int startX = OnGrid(window, MouseX, 8) - window.X1, startY = OnGrid(window, MouseY, 16) - window.Y1;
    bool moved = false;
    while (MouseState() == MouseLeft) {
        TrackCursorQuiet();
        const int width = window.X2 - window.X1;
        const int x = std::clamp(OnGrid(window, MouseX, 8) - startX, 0, std::max(0, right - width));
        const int y = std::clamp(OnGrid(window, MouseY, 16) - startY, 0, std::max(0, bottom - height));
        if (x == window.X1 && y == window.Y1) continue;
        HideSoftCursor();
        MovePopupWindow(window, x - window.X1, y - window.Y1);
        moved = true;
    }
    return moved;
}

void OpenSidePanelWindow(TPopupWindowRecord& window, std::string_view title)
{
    window.X1 = SidePanelX;
    window.X2 = ScreenMaxX;
    window.Y1 = WorkTop + 16;
    window.Y2 = WorkTop + window.Rows * 16 + 15;
    window.CellAligned = true;
    OpenPopupWindow(window);
    DrawPopupFrame(window, title);
}

void DrawPopupFrame(const TPopupWindowRecord& window, std::string_view title)
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, title);
    DrawSunkenBox(window.X1 + 4, window.Y1 + (title.empty() ? 4 : 28), window.X2 - 4, window.Y2 - 4);
}

// --- frames and boxes -----------------------------------------------------------------------------

namespace {

constexpr TColor ListColor = RgbColor(250, 255, 250);

// Lines around a box: calm, but dark enough to be seen on every colour scheme.
TColor EdgeColor() { return MixRGB(ColorScheme.Button, RgbColor(40, 45, 55), 0.42); }
constexpr TColor CaptionColor = RgbColor(47, 79, 115), WarmCaptionColor = RgbColor(178, 62, 40);

void DrawOutlineRGB(int x1, int y1, int x2, int y2, TColor color)
{
    SetCopyMode();
    SetLineStyle(0, SolidLine, 1);
    SetPenRGB(color);
    DrawRectOutline(x1, y1, x2, y2);
}

void DrawLineRGB(int x1, int y1, int x2, int y2, TColor color)
{
    SetCopyMode();
    SetLineStyle(0, SolidLine, 1);
    SetPenRGB(color);
    DrawLine(x1, y1, x2, y2);
}

// Columns from x1 to x2, which may lie on either side of it.
template <class TColorAt>
void DrawColumns(int x1, int y1, int x2, int y2, TColorAt colorAt)
{
    const int step = x2 < x1 ? -1 : 1, width = std::abs(x2 - x1);
    for (int i = 0; i <= width; i++) FillRectRGB(x1 + i * step, y1, x1 + i * step, y2, colorAt(width > 0 ? double(i) / width : 0));
}

}  // namespace

void DrawSunkenFrame(int x1, int y1, int x2, int y2) { DrawOutlineRGB(x1, y1, x2, y2, EdgeColor()); }

void DrawRaisedFrame(int x1, int y1, int x2, int y2)
{
    DrawOutlineRGB(x1, y1, x2, y2, EdgeColor());
    DrawLineRGB(x1 + 1, y1 + 1, x2, y1 + 1, ColorScheme.Window2);
}

void DrawInsetFrame(int x1, int y1, int x2, int y2) { DrawOutlineRGB(x1, y1, x2, y2, EdgeColor()); }

void DrawInsetPanel(int x1, int y1, int x2, int y2)
{
    FillRectRGB(x1, y1, x2, y2, ColorScheme.Panel);
    DrawSunkenFrame(x1, y1, x2, y2);
}

void DrawSunkenBox(int x1, int y1, int x2, int y2, int margin)
{
    FillRectRGB(x1, y1, x2, y2, 0xFFFFFF);
    DrawSunkenFrame(x1, y1, x2, y2);
    if (margin != 0) DrawInsetFrame(x1 - margin, y1 - margin, x2 + margin, y2 + margin);
}

void DrawCellFieldBox(int column, int row, int width) { DrawSunkenBox(column * 8 - 2, row * 16 + 2, (column + width) * 8 + 2, row * 16 + 18); }

void DrawInputField(int x1, int y1, int x2, int y2) { DrawInputFieldRGB(x1, y1, x2, y2, ColorScheme.Highlight); }

void DrawInputFieldRGB(int x1, int y1, int x2, int y2, TColor color)
{
    FillRectRGB(x1, y1, x2, y2, color);
    DrawInsetFrame(x1, y1, x2, y2);
}

void DrawEngravedHLine(int x1, int y, int x2)
{
    DrawLineRGB(x1, y, x2, y, EdgeColor());
    DrawLineRGB(x1 + 1, y + 1, x2 + 1, y + 1, 0xFFFFFF);
}

void DrawEngravedVLine(int x, int y1, int y2)
{
    DrawLineRGB(x, y1, x, y2, EdgeColor());
    DrawLineRGB(x - 1, y1 + 1, x - 1, y2 + 1, 0xFFFFFF);
}

// The gradients stay within the colour scheme, so that a box belongs to the screen it lies on.
static void DrawFade(int x1, int y1, int x2, int y2, TColor from, TColor to)
{
    DrawColumns(x1, y1, x2, y2, [=](double t) { return MixRGB(from, to, t); });
}

void DrawWarmGradient(int x1, int y1, int x2, int y2) { DrawFade(x1, y1, x2, y2, WarmCaptionColor, MixRGB(WarmCaptionColor, 0xFFFFFF, 0.25)); }
void DrawGradientBar(int x1, int y1, int x2, int y2) { DrawFade(x1, y1, x2, y2, MixRGB(ColorScheme.Window2, ColorScheme.Window, 0.4), ColorScheme.Window2); }

void DrawShadedGradient(int x1, int y1, int x2, int y2, float span, float strength)
{
    const auto base = MixRGB(0xFFFFFF, ColorScheme.PanelBase, std::min(double(strength) * 0.7, 1.0));
    DrawFade(x1, y1, x2, y2, base, MixRGB(base, 0xFFFFFF, double(span)));
}

void DrawCaptionBar(int x1, int y1, int x2, int y2, int kind, std::string_view title)
{
    x1 += 4, y1 += 4, x2 -= 5;
    int textColor = ColorWhite;
    switch (kind) {
    case CaptionStandard: FillRectRGB(x1, y1, x2, y2, CaptionColor); break;
    case CaptionQuiet: FillRectRGB(x1, y1, x2, y2, ColorScheme.Highlight); textColor = ColorBlack; break;
    case CaptionWarm: DrawWarmGradient(x1, y1, x2, y2); break;
    case CaptionDisabled: FillRectRGB(x1, y1, x2, y2, ColorScheme.Highlight); textColor = ColorGrey; break;
    case CaptionGrey: FillRectRGB(x1, y1, x2, y2, EdgeColor()); break;
    }
    SetPenColor(textColor);
    DrawTextButtonFont(x1 + 4, (y1 + y2) / 2 - 4, title);
}

void DrawCaptionBarWarm(int x1, int y1, int x2, int y2, std::string_view title) { DrawCaptionBar(x1, y1, x2, y2, CaptionWarm, title); }

static void FillWindowBox(int x1, int y1, int x2, int y2, int kind)
{
    switch (kind) {
    case BoxWindow: return FillRectRGB(x1, y1, x2, y2, ColorScheme.Window);
    case BoxHighlight: return FillRectRGB(x1, y1, x2, y2, ColorScheme.Highlight);
    case BoxGradient: return DrawGradientBar(x1, y1, x2, y2);
    case BoxGradientFromRight: return DrawGradientBar(x2, y1, x1, y2);
    case BoxLightGrey: return FillRectRGB(x1, y1, x2, y2, 0xDCDCDC);
    case BoxGreyPanel: return FillRectRGB(x1, y1, x2, y2, ColorScheme.GreyPanel);
    case BoxWindow2: return FillRectRGB(x1, y1, x2, y2, ColorScheme.Window2);
    case BoxShaded: return DrawShadedGradient(x1, y1, x2, y2, 0.85f, 1);
    case BoxShadedFromRight: return DrawShadedGradient(x2, y1, x1, y2, 0.85f, 1);
    case BoxDeep: return DrawShadedGradient(x1, y1, x2, y2, 0.3f, 1.2f);
    case BoxDeepFromRight: return DrawShadedGradient(x2, y1, x1, y2, 0.3f, 1.2f);
    case BoxSoft: return DrawShadedGradient(x1, y1, x2, y2, 0.8f, 0.8f);
    case BoxSoftFromRight: return DrawShadedGradient(x2, y1, x1, y2, 0.8f, 0.8f);
    case BoxList: return FillRectRGB(x1, y1, x2, y2, ListColor);
    case BoxMarker: return FillRectRGB(x1, y1, x2, y2, ColorScheme.Marker);
    }
}

void DrawWindowBox(int x1, int y1, int x2, int y2, std::string_view title, int kind)
{
    FillWindowBox(x1, y1, x2, y2, kind);
    DrawRaisedFrame(x1, y1, x2, y2);
    if (title.empty()) return;
    const bool quiet = title.front() == '|';
    DrawCaptionBar(x1, y1, x2, y1 + TitleHeight, quiet ? CaptionQuiet : CaptionStandard, title.substr(quiet ? 1 : 0));
}

void DrawWindowBoxStd(int x1, int y1, int x2, int y2, std::string_view title) { DrawWindowBox(x1, y1, x2, y2, title, BoxHighlight); }
void DrawWindowBoxGradient(int x1, int y1, int x2, int y2, std::string_view title) { DrawWindowBox(x1, y1, x2, y2, title, BoxGradient); }

// --- views ----------------------------------------------------------------------------------------

TViewState SaveViewState()
{
    return {ScaleX, ScaleY, ViewMinX, ViewMinY, ViewMaxX, ViewMaxY, WorldPenX, WorldPenY,
            ScreenMaxX, ScreenMaxY, TopBarHeight, WorkAreaRegion, LastZoomExtents};
}

static void RestoreScreenSize(const TViewState& state)
{
    ScreenMaxX = state.ScreenMaxX;
    ScreenMaxY = state.ScreenMaxY;
    TopBarHeight = state.TopBarHeight;
    WorkAreaRegion = state.WorkAreaRegion;
}

void RestoreViewState(const TViewState& state)
{
    ScaleX = state.ScaleX, ScaleY = state.ScaleY;
    ViewMinX = state.ViewMinX, ViewMinY = state.ViewMinY, ViewMaxX = state.ViewMaxX, ViewMaxY = state.ViewMaxY;
    WorldPenX = state.WorldPenX, WorldPenY = state.WorldPenY;
    LastZoomExtents = state.LastZoomExtents;
    RestoreScreenSize(state);
}

// The box's inside becomes the whole screen for whoever draws.
static void ClearView(const TPopupWindowRecord& window)
{
    SetFillStyle(1, ColorLightGrey);
    DrawRect(0, 0, window.X2 - window.X1 - 12, window.Y2 - window.Y1 - 12);
}

static void UseInside(const TPopupWindowRecord& window)
{
    TopBarHeight = 0;
    ScreenMaxX = window.X2 - window.X1 - 12;
    ScreenMaxY = window.Y2 - window.Y1 - 12;
    WorkAreaRegion = {WorkAreaRegion.Used, 0, 0, ScreenMaxX, ScreenMaxY};
    SetViewport(window.X1 + 6, window.Y1 + 6, window.X2 - 6, window.Y2 - 6);
}

void OpenViewWindow(TViewWindowRecord& view, int x1, int y1, int x2, int y2, const TExtentsRecord& extents)
{
    auto& window = view.Window;
    window.X1 = x1, window.X2 = x2, window.Y1 = y1, window.Y2 = y2;
    view.Outside = SaveViewState();
    HideSoftCursor();
    SavePopupBackground(window);
    DrawWindowBoxStd(x1, y1, x2, y2, "");
    DrawInsetFrame(x1 + 4, y1 + 4, x2 - 4, y2 - 4);
    UseInside(window);
    ZoomToExtents(extents);
    ClearView(window);
}

void CloseViewWindow(TViewWindowRecord& view)
{
    RestoreViewState(view.Outside);
    ResetViewport();
    ClosePopupWindow(view.Window);
}

// --- cursor and pictures --------------------------------------------------------------------------

void SetArrowCursor()
{
    CursorKind = CursorArrow;
    DrawSoftCursor(CursorX, CursorY);
}

void SetMenuCursor() { CursorKind = PrevCursorKind = CursorArrow | CursorTemporary; }

TModalScreen::TModalScreen(bool dims) : dimmed(dims), cursorBefore(CursorKind)
{
    HideSoftCursor();
    SetMenuCursor();
    if (dimmed) DimScreen(80);
}

TModalScreen::~TModalScreen()
{
    HideSoftCursor();
    if (dimmed) UndimScreen();
    CursorKind = cursorBefore;
    WheelDelta = 0;
}

TPixel ScreenCentreCell() { return {ScreenMaxX / 2 / 8 * 8, ScreenMaxY / 2 / 16 * 16}; }

static void DrawPictureFile8(std::string_view file, int x, int y, int maxWidth, int maxHeight)
{
    const auto picture = LoadPicture(file);
    if (picture.bits != 8) return;
    const auto bitmap = CanvasOf(picture);
    TCanvas shown(std::min(bitmap.Width(), maxWidth), std::min(bitmap.Height(), maxHeight));
    shown.Copy(bitmap, {0, 0, shown.Width(), shown.Height()}, 0, 0);
    DrawBitmapAt(x, y, shown);
}

void DrawDialogPicture(std::string_view picture, int x, int y, int width, int height)
{
    const auto name = SplitFileName(picture);
    if (name.extension == ".hpx") DrawPictureFile8(picture, x, y, width, height);
    else DrawNamedBitmap(x, y, width, height, name.base);
}
