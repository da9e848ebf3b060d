#include "relief/panel_labels.h"

#include <algorithm>

#include "edit/rubber_band.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

// --- measuring -----------------------------------------------------------------------------------

namespace {

void XorLine(const TVectorRecord& from, const TVectorRecord& to)
{
    HideSoftCursor();
    SetDrawMode(XorMode, XorColor);
    WorldMoveTo(from.x, from.y);
    WorldLineTo(to.x, to.y);
    SetCopyMode();
}

void MarkPoint(const TVectorRecord& point)
{
    constexpr int plus = 2;
    SetDrawMode(CopyMode, ColorRed);
    DrawPointMarker(plus, point.x, point.y);
}

TVectorRecord PointUnderCursor() { return {KindPoint, CursorWorldPos.x, CursorWorldPos.y, 0}; }

}  // namespace

float MeasureDistance()
{
    const auto picked = AskPointOnGrid("Position 1 :");
    if (picked.kind != KindPoint) return 0;
    const TVectorRecord from{KindPoint, picked.x, picked.y, 0};
    WaitMouseRelease();
    MarkPoint(from);
    auto to = PointUnderCursor();
    size_t width = 0;
    const TFreshInput fresh;
    XorLine(from, to);
    while (MouseState() == MouseNone && UiInterrupt == 0) {
        TrackCursor();
        const auto now = PointUnderCursor();
        if (now.x == to.x && now.y == to.y) continue;
        XorLine(from, to);
        XorLine(from, to = now);
        const auto text = MeasureLineText(from, to);
        width = std::max(width, text.size());              // covers a longer one from before
        DrawLabelAtCell(1, 2, PadRight(text, int(width)), ColorBlack, ColorWhite);
    }
    XorLine(from, to);
    const bool taken = MouseState() == MouseLeft;
    if (taken) MarkPoint(to);
    RestoreButtonBar();
    if (taken) PrintStatusLine(-1, MeasureLineText(from, to));
    return taken ? PointDistance(from, to) : 0;
}

// --- texts ---------------------------------------------------------------------------------------

void DrawLabelAtCell(int column, int row, std::string_view text, int textColor, int background)
{
    if (text.empty()) return;
    CellBoxRGB(column, row, int(text.size()), background == ColorLightGrey ? ColorScheme.Highlight : ColorOfIndex(background));
    SetPenColor(textColor);
    DrawTextDialogFont(column * 8, row * 16 + 5, text);
}

void DrawTextSmall(int x, int y, std::string_view text) { DrawTextSized(x, y, text, 6, 13); }
void DrawTextRightAligned(int x, int y, std::string_view text) { DrawTextSmall(x - TextWidthSized(text, 6, 13), y, text); }

void DrawInfoPanel(int x1, int y1, int x2, std::string_view title, int y2)
{
    FillRectRGB(x1, y1, x2, y2, ColorScheme.Panel);
    DrawRaisedFrame(x1, y1, x2, y2);
    DrawCaptionBar(x1, y1, x2, y1 + 25, CaptionGrey, title);
}

std::string BooleanText(int value) { return value == 0 || value == 1 ? TrimLeadingBlanks(GetProgramText(value == 1 ? 100 : 101)) : ""; }
