#include "reliefmachining/machining_preview.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "relief/heights_and_boxes.h"
#include "relief/panel_labels.h"
#include "relief/parallel_rows.h"
#include "relief/relief_drawing.h"
#include "relief/shading.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/tool_page.h"
#include "services/current_command.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int TextTitle = 2810;

// --- the grids ---

int FirstCellOfWindow(int picked, int size, int cells) { return size > cells ? (cells - size) / 2 : std::clamp(picked - size / 2, 0, cells - size); }

TReliefHeader WindowHeader(TReliefHeader header, float x, float y, int columns, int rows)
{
    header.OriginX = float(XOfColumn(header, FirstCellOfWindow(GridColumnOfX(header, x), columns, header.Columns)));
    header.OriginY = float(YOfRow(header, FirstCellOfWindow(GridRowOfY(header, y), rows, header.Rows)));
    header.Columns = uint16_t(columns);
    header.Rows = uint16_t(rows);
    return header;
}

// The tool runs along a path between two rows, with its tip on the raised relief.
void CutRowByPath(std::span<int16_t> cut, const TReliefGrid& raised, const TToolShape& tool, double pathRow, double across)
{
    const auto& header = raised.header;
    const int below = int(pathRow), above = std::min(below + 1, raised.rows() - 1);
    const double reach = ToolKernelRadius(tool, header.HeightMax - header.HeightMin + tool.SnR);
    for (int away = 0; away < raised.columns(); away++) {
        const double distance = std::hypot(across, away * double(header.SpacingX));
        const auto height = distance <= reach ? ToolProfileHeight(tool, distance) : std::nullopt;
        if (!height) break;
        for (int column = 0; column < raised.columns(); column++) {
            const auto flank = CellOfRaw(std::lerp(double(raised.at(below, column)), double(raised.at(above, column)), pathRow - below) +
                                         *height / header.ZFactor);
            for (const int at : {column - away, column + away})
                if (at >= 0 && at < raised.columns()) cut[at] = std::min(cut[at], flank);
        }
    }
}

// Between paths that are too far apart the work keeps the height of the window's top.
TReliefGrid MachinedSurface(const TReliefGrid& raised, const TToolShape& tool, float distance)
{
    constexpr double closest = 0.25;          // rows
    const double spacing = raised.header.SpacingY, step = distance > 0 ? std::max(distance / spacing, closest) : 1;
    auto surface = AllocReliefGrid(raised.header, raised.header.RawMax);
    ForEachRow(surface.rows(), [&](int row) {
        for (double path = 0; path <= raised.rows() - 1; path += step)
            if (const double across = std::abs(path - row) * spacing; across <= tool.SnR) CutRowByPath(surface.row(row), raised, tool, path, across);
    });
    UpdateGridRange(surface);
    return surface;
}

// --- the panels ---

class TPreviewPanels {
public:
    TPreviewPanels() : window(ScreenMaxX - Width, ScreenMaxX, WorkTop, std::min(+WorkBottom, WorkTop + TitleHeight + 4 * (Width + CaptionHeight)))
    {
        OpenPopupWindowSlot([this] { draw(); }, window);
        draw();
    }

    int columns() const { return panel(0).x2 - panel(0).x1 + 1; }
    int rows() const { return panel(0).y2 - panel(0).y1 + 1; }
    bool covers(int x) const { return x >= window.X1; }

    void show(TPreviewGrids grids)
    {
        constexpr TVectorRecord light{KindLine, -5000, 5000, 10000};
        for (size_t i = 0; i < grids.size(); i++) {
            heights[i] = grids[i].header.HeightMax - grids[i].header.HeightMin;
            ShadeReliefGrid(grids[i], light);
            SetRawRange(grids[i].header, 0, BrightestShade);
            ReverseRows(grids[i]);
        }
        lit = std::move(grids);
        draw();
    }

private:
    static constexpr int Width = 200, TitleHeight = 28, CaptionHeight = 20, Margin = 6;
    TPopupWindowRecord window;
    TPreviewGrids lit;
    std::array<float, 4> heights{};

    TScreenRegion panel(int number) const
    {
        const int height = (window.Y2 - window.Y1 - TitleHeight) / 4, top = window.Y1 + TitleHeight + number * height;
        return {true, window.X1 + Margin, top + 2, window.X2 - Margin, top + height - CaptionHeight};
    }

    void draw() const
    {
        constexpr int textOfFirstPanel = 2812;
        HideSoftCursor();
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(TextTitle));
        for (size_t i = 0; i < lit.size(); i++) {
            const auto box = panel(int(i));
            DrawSunkenBox(box.x1 - 1, box.y1 - 1, box.x2 + 1, box.y2 + 1);
            SetPenColor(ColorBlack);
            DrawTextSmall(box.x1, box.y2 + 4, GetProgramText(textOfFirstPanel + int(i)));
            if (lit[i].empty()) continue;
            DrawTextRightAligned(box.x2, box.y2 + 4, RealToText(0, 3, heights[i]) + "mm");
            DrawGridInPanel(lit[i], box);
        }
    }
};

class TPickFrame {
public:
    ~TPickFrame() { hide(); }
    void forget() { shown.reset(); }          // the screen was drawn anew

    void hide()
    {
        if (shown) toggle();
        forget();
    }
    void moveTo(const TReliefHeader& window)
    {
        const auto box = ReliefHeaderExtents(window);
        if (shown && shown->min.x == box.min.x && shown->min.y == box.min.y) return;
        hide();
        shown = box;
        toggle();
    }

private:
    std::optional<TExtents3D> shown;

    void toggle() const
    {
        const TPixel low = WorldToScreen(shown->min.x, shown->min.y), high = WorldToScreen(shown->max.x, shown->max.y);
        const auto viewport = CurrentViewport();
        HideSoftCursor();
        IntersectClip(WorkLeft, WorkTop, WorkRight, WorkBottom);
        SetDrawMode(XorMode, XorColor);
        DrawRectOutline(low.x, high.y, high.x, low.y);
        SetCopyMode();
        SetViewport(viewport);
    }
};

void RunMachiningPreview(const TReliefGrid& relief, const TToolShape& tool, float distance)
{
    constexpr int promptPick = 2816;
    TPreviewPanels panels;
    TPickFrame frame;
    PrintStatusLine(-1, GetProgramText(promptPick));
    for (int mouse = MouseNone; mouse != MouseRight && !CloseRequested; mouse = MouseState()) {
        TrackCursorQuiet();
        if (std::exchange(UiInterrupt, 0)) frame.forget();
        if (panels.covers(CursorX) || CursorY < WorkTop) continue;
        const auto spot = ScreenToWorld(CursorX, CursorY);
        frame.moveTo(WindowHeader(relief.header, spot.x, spot.y, panels.columns(), panels.rows()));
        if (mouse != MouseLeft) continue;
        frame.hide();
        if (auto grids = MachiningPreview(PreviewWindow(relief, spot.x, spot.y, panels.columns(), panels.rows()), tool, distance))
            panels.show(std::move(*grids));
        ClearProgressBox();
        WaitMouseRelease();
    }
}

// --- the dialog ---

struct TPreviewSettings {
    int tool = 0;
    float percent = 0;

    // Scallops wider than twenty cells would leave too few of them in a panel.
    float distance(const TReliefHeader& header)
    {
        constexpr float least = 0.001f;
        const float width = ToolWidth(ReadToolRecord(tool)), most = 20 * header.SpacingY;
        if (width * percent / 100 > most) percent = most / width * 100;
        return width * percent / 100 > least ? width * percent / 100 : 0;
    }
};

bool MachiningPreviewDialog(TPreviewSettings& settings, const TReliefHeader& header)
{
    const TPageValue tool(settings, &TPreviewSettings::tool);
    auto percent = NumberField(2811, {settings, &TPreviewSettings::percent}, 0, 100, 3);
    percent.text = [&, text = percent.text] { return settings.distance(header), text(); };
    return RunMachiningPage({
        .title = TextTitle,
        .columns = {{
            .fields = {ToolField(682, tool, false), ToolNameField(tool), percent},
            .tool = [&] { return ToolOfIndex(settings.tool); },
            .values = [&] { return std::vector{PageValue(2809, settings.distance(header))}; },
        }},
    }) && ValidateTool(ReadToolRecord(settings.tool), NeedsTip | NeedsStation);
}

}  // namespace

TReliefGrid PreviewWindow(const TReliefGrid& workGrid, float x, float y, int columns, int rows)
{
    const auto& header = workGrid.header;
    const int left = FirstCellOfWindow(GridColumnOfX(header, x), columns, header.Columns);
    const int bottom = FirstCellOfWindow(GridRowOfY(header, y), rows, header.Rows);
    auto window = AllocReliefGrid(WindowHeader(header, x, y, columns, rows), header.RawMin);
    for (int row = 0; row < window.rows(); row++)
        for (int column = 0; column < window.columns(); column++)
            if (workGrid.contains(bottom + row, left + column))
                window.at(row, column) = std::max(window.at(row, column), workGrid.at(bottom + row, left + column));
    UpdateGridRange(window);
    return window;
}

std::optional<TPreviewGrids> MachiningPreview(const TReliefGrid& window, const TToolShape& tool, float distance)
{
    const auto raised = CompensatedRelief(window, tool);
    if (raised.empty()) return std::nullopt;
    const auto machined = MachinedSurface(raised, tool, distance);
    auto rest = machined;
    std::ranges::transform(machined.cells, window.cells, rest.cells.begin(), [](int left, int wanted) { return CellOfRaw(std::max(left - wanted, 0)); });
    UpdateGridRange(rest);
    return TPreviewGrids{window, raised, machined, rest};
}

void MachiningPreviewCommand()
{
    const auto relief = LoadReliefFromItsTop();
    if (relief.empty()) return;
    auto params = GetParam(ReliefMachiningBlock);
    auto& record = params.passes[PassRoughing];
    TPreviewSettings settings{std::clamp<int>(record.ToolIndex, 0, ToolCount - 1), float(std::clamp<int>(record.SpacingPercent, 0, 100))};
    if (!MachiningPreviewDialog(settings, relief.header)) return;
    const float distance = settings.distance(relief.header);
    record.ToolIndex = int16_t(settings.tool);
    if (const auto percent = int16_t(std::nearbyint(settings.percent)); percent > 0) record.SpacingPercent = percent;      // no job ends with 0
    PutParam(ReliefMachiningBlock, params);
    RedrawRelief();
    RunMachiningPreview(relief, ShapeOfTool(ReadToolRecord(settings.tool)), distance);
    RestoreButtonBar();
}
