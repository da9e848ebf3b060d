#include "machining/path_list_windows.h"

#include <algorithm>

#include "services/program_texts.h"
#include "store/layer_files.h"
#include "tools/tool_dialog.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/choice_field.h"
#include "ui/world_view.h"

namespace {

constexpr int Width = 232, ToolHeight = 140, TitleHeight = 30, LineHeight = 18, LinesShown = 9;
constexpr int ColorCurrent = ColorRed, FirstDrillHeadStation = 1000;

// A station above 1000 stands for a head of nine drills: five below the start, four to the left of the last. Those that work are filled.
void DrawDrillHead(const TVectorRecord& start, int station)
{
    constexpr int drills = 9, inColumn = 5, pitch = 4, invertedDrill = 3;
    const auto at = WorldToScreen(start.x, start.y);
    for (int drill = 0; drill < drills; drill++) {
        const int x = at.x - pitch * std::max(drill - inColumn + 1, 0), y = at.y + pitch * std::min(drill + 1, inColumn);
        if (!WorkAreaRegion.Contains(x, y)) return;
        const int bits = drill <= invertedDrill ? station : station - FirstDrillHeadStation;
        const bool works = (bits >> drill & 1) != (drill == invertedDrill);
        SetFillStyle(1, works ? ColorCurrent : int(ColorWhite));
        DrawRect(x - 2, y - 2, x + 2, y + 2);
    }
}

}  // namespace

void DrawPath(const TPathList& list, size_t path, bool current)
{
    constexpr int startMarker = 13, cross = 1;
    const auto& tool = list.paths[path].tool;
    const int color = current ? ColorCurrent : int(tool.ToolColor);
    auto records = list.recordsOf(path);
    std::erase_if(records, [](const auto& r) { return r.kind >= KindToolShape; });      // they would bring the path's own colour
    HideSoftCursor();
    DrawVectors(records, color);
    SetDrawMode(CopyMode, color);
    for (const auto& r : records) {
        if (r.kind != KindContour && r.kind != KindPenUp) continue;
        DrawPointMarker(tool.WSt > FirstDrillHeadStation ? cross : startMarker, r.x, r.y);
        if (tool.WSt > FirstDrillHeadStation) DrawDrillHead(r, tool.WSt);
    }
}

TPathListWindows::TPathListWindows(const TPathList& paths, std::span<const size_t> shownOrder, size_t currentPlace)
    : list(paths), order(shownOrder), current(currentPlace),
      toolWindow(ScreenMaxX - Width, ScreenMaxX - 1, 0, ToolHeight),
      listWindow(ScreenMaxX - Width, ScreenMaxX - 1, ToolHeight + 1, ToolHeight + TitleHeight + LinesShown * LineHeight + 6)
{
    HideSoftCursor();
    OpenPopupWindowSlot([this] { DrawTool(); }, toolWindow);
    DrawTool();
    OpenPopupWindowSlot([this] { DrawList(); }, listWindow);
    DrawList();
}

void TPathListWindows::DrawTool() const
{
    const auto& w = toolWindow;
    DrawWindowBoxStd(w.X1, w.Y1, w.X2, w.Y2, "");
    DrawToolSketch(w.X1 + 6, w.Y1 + 6, w.X2 - 6, w.Y2 - 6, list.paths[order[current]].tool);
}

void TPathListWindows::DrawList() const
{
    const auto& w = listWindow;
    DrawWindowBoxStd(w.X1, w.Y1, w.X2, w.Y2, GetProgramText(2116));
    const int count = int(order.size()), first = std::clamp(int(current) - LinesShown / 2, 0, std::max(count - LinesShown, 0));
    for (int place = first; place < std::min(first + LinesShown, count); place++) DrawLine(place, w.Y1 + TitleHeight + (place - first) * LineHeight);
}

void TPathListWindows::DrawLine(size_t place, int y) const
{
    const auto& tool = list.paths[order[place]].tool;
    const int x = listWindow.X1, nameX = x + 94;
    if (place == current) FillRectRGB(x + 4, y, listWindow.X2 - 4, y + LineHeight - 1, ColorOfIndex(ColorWhite));
    FillRectRGB(x + 38, y + 3, x + 51, y + 14, ColorOfIndex(tool.ToolColor));
    DrawNamedBitmap(x + 56, y + 1, 16, 16, PathKindPicture(tool.PathKind));
    if (tool.DepthPassMark) DrawNamedBitmap(x + 74, y + 1, 16, 16, "SpanTiefen");
    SetPenColor(place == current ? ColorCurrent : int(ColorBlack));
    const auto number = std::to_string(order[place] + 1), name = TrimTrailingBlanks(tool.FrText.str());
    DrawTextDialogFont(x + 34 - TextWidthDialogFont(number), y + 4, number);
    DrawTextDialogFont(nameX, y + 4, FitTextToWidth(name.empty() ? 'T' + std::to_string(tool.WSt) : name, listWindow.X2 - 6 - nameX));
}
