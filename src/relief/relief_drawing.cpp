#include "relief/relief_drawing.h"

#include <functional>
#include <optional>
#include <utility>

#include "relief/dialog/selection_vectors.h"
#include "relief/heights_and_boxes.h"
#include "relief/relief_settings.h"
#include "relief/views_3d.h"
#include "shell/services/current_command.h"
#include "shell/services/file_handles.h"
#include "shell/services/parameter_store.h"
#include "store/file_copy.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit bool View3DRedrawHook = false;

namespace {

using TShownHeight = std::function<int(int height, const TReliefHeader& header)>;
using TRowSource = std::function<std::span<const int16_t>(int row)>;     // from the lowest y; empty ends the drawing

constexpr int HeaderCells = sizeof(TReliefHeader) / sizeof(int16_t);
constexpr TExtentsRecord Everywhere{{KindBoxMin, -1e9f, -1e9f}, {KindBoxMax, 1e9f, 1e9f}};

// Along one axis of the work area, from its left or bottom edge: the pixels that show the relief, and the nearest cell of each.
struct TPixelCells {
    int first = 0;
    std::vector<int> cells;
};
struct TViewAxis { int pixels; double viewMin, scale, from, to; };

TPixelCells CellsOfPixels(const TViewAxis& view, double origin, double spacing, int cells)
{
    TPixelCells found;
    for (int i = 0; i < view.pixels; i++) {
        const double place = view.viewMin + i / view.scale, cell = std::nearbyint((place - origin) / spacing);
        if (!(cell >= 0 && cell < cells && place >= view.from && place <= view.to)) continue;
        if (found.cells.empty()) found.first = i;
        found.cells.push_back(int(cell));
    }
    return found;
}

// The colour of every raw height from the lowest to the highest, and behind them that of empty cells.
std::vector<TColor> ColoursOfHeights(const TReliefHeader& header, const TShownHeight& shown, bool grey)
{
    constexpr int emptyCell = 25, firstShade = 32;
    TColor ofShade[256];
    for (int i = 0; i < 256; i++) {
        const int level = std::clamp((i - ShadeOffset) * 255 / std::max(PaletteSize - firstShade, 1), 0, 255);
        ofShade[i] = grey ? RgbColor(level, level, level) : ColorOfIndex(std::max(i - 10, 0));
    }
    const auto shades = BuildShadeTable(header.RawMax, header.RawMin);
    std::vector<TColor> colours;
    for (int height = header.RawMin; height <= header.RawMax; height++)
        colours.push_back(ofShade[shades[size_t(shown(height, header) - header.RawMin)]]);
    colours.push_back(ColorOfIndex(emptyCell));
    return colours;
}

int AsItIs(int height, const TReliefHeader&) { return height; }

void DrawRows(const TReliefHeader& h, const TRowSource& cellsOfRow, const TExtentsRecord& box, const TShownHeight& shown = AsItIs, bool grey = false)
{
    const auto columns = CellsOfPixels({WorkRight - WorkLeft, ViewMinX, ScaleX, box.min.x, box.max.x}, h.OriginX, h.SpacingX, h.Columns);
    const auto rows = CellsOfPixels({WorkBottom - WorkTop, ViewMinY, ScaleY, box.min.y, box.max.y}, h.OriginY, h.SpacingY, h.Rows);
    if (columns.cells.empty() || rows.cells.empty()) return;
    const auto colours = ColoursOfHeights(h, shown, grey);
    const int lowest = h.RawMin, highest = h.RawMax;
    std::vector<TColor> line(columns.cells.size());
    HideSoftCursor();
    for (size_t y = 0; y < rows.cells.size(); y++) {
        if (y == 0 || rows.cells[y] != rows.cells[y - 1]) {
            const auto cells = cellsOfRow(rows.cells[y]);
            if (cells.empty()) return;
            for (size_t x = 0; x < line.size(); x++) {
                const int height = cells[size_t(columns.cells[x])];
                line[x] = height < lowest || height == EmptyCell ? colours.back() : colours[size_t(std::min(height, highest) - lowest)];
            }
        }
        DrawRGBImage(WorkLeft + columns.first, WorkBottom - 1 - rows.first - int(y), int(line.size()), line);
    }
}

// Only the rows that show are read: a large relief takes as long as a small one.
void DrawFile(std::string_view name, const TShownHeight& shown = AsItIs, bool grey = false)
{
    const auto header = ReadReliefHeader(name);
    TRecordFile file{std::string(name)};
    if (!ReliefFileHasData(name) || header.CellKind == CellsFloat || !ResetLogged(file, sizeof(int16_t), ModeRead)) return;
    if (FileSizeLogged(file) - HeaderCells < int64_t(header.Rows) * header.Columns) return;
    std::vector<int16_t> cells(header.Columns);
    const auto read = [&](int row) {
        const bool whole = SeekLogged(file, HeaderCells + (header.Rows - 1 - row) * header.Columns) &&
                           BlockReadLogged(file, cells.data(), header.Columns) == header.Columns;
        return whole ? std::span<const int16_t>(cells) : std::span<const int16_t>();
    };
    DrawRows(header, read, Everywhere, shown, grey);
}

TExtentsRecord ReliefBoxOrPlate() { return ReliefFileHasData(ReliefFileName) ? FlatExtents(CurrentReliefBox(false)) : PlateExtents; }

struct TViewBefore {
    TExtentsRecord zoomed;
    uint8_t graphicMode;
    bool mainScreen;
};
constinit std::optional<TViewBefore> BeforeSubMode;

}  // namespace

void InstallReliefViews()
{
    ViewContents.reliefBoxShadow = DrawReliefBoxShadow;
    ViewContents.currentRelief = DrawCurrentRelief;
    ViewContents.reliefGrey = DrawReliefGrey;
    ViewContents.reliefBackground = DrawReliefFileBackground;
    ViewContents.reliefBox = ReliefBoxOrPlate;
    View3DDialogProc = View3DDialog;
    View3DPanelProc = Run3DViewPanel;
}

void DrawCurrentRelief()
{
    DrawFile(ReliefFileName, AsItIs, GetParam<TNewReliefSettings>(NewReliefBlock).DisplayKind == ShownGrey);
    DrawIntermediateVectors();
}

void DrawReliefRaster() { DrawFile(ReliefFileName); }
void DrawReliefGrey() { DrawFile(ReliefFileName, AsItIs, true); }
void DrawReliefFileBackground(std::string_view file) { DrawFile(file); }

void DrawReliefBoxShadow()
{
    constexpr int width = 4, darkness = 70;
    const auto h = ReadCurrentReliefHeader();
    if (h.Rows < 2 || h.Columns < 2) return;
    const Point from = WorldToScreen(float(XOfColumn(h, -0.5)), float(YOfRow(h, h.Rows - 0.5)));
    const Point to = WorldToScreen(float(XOfColumn(h, h.Columns - 0.5)), float(YOfRow(h, -0.5)));
    HideSoftCursor();
    for (const Rect side : {Rect{to.x, from.y + width, to.x + width, to.y}, Rect{from.x + width, to.y, to.x + width, to.y + width}})
        DrawingTarget().Blend(Intersection(side, {WorkLeft, WorkTop, WorkRight, WorkBottom}), 0, darkness);
}

void DrawWorkGrid(const TReliefGrid& grid) { DrawWorkGrid(grid, Everywhere); }

void DrawWorkGrid(const TReliefGrid& grid, const TExtentsRecord& box)
{
    if (!grid.empty() && grid.header.RawMin <= grid.header.RawMax) DrawRows(grid.header, [&](int row) { return grid.row(row); }, box);
}

void DrawGridInPanel(const TReliefGrid& grid, const TScreenRegion& panel)
{
    const int width = std::min(grid.columns(), panel.x2 - panel.x1 + 1), height = std::min(grid.rows(), panel.y2 - panel.y1 + 1);
    const int lowest = grid.header.RawMin, highest = std::max(int(grid.header.RawMax), lowest);
    const auto shades = BuildShadeTable(highest, lowest);
    std::vector<uint8_t> pixels;
    for (int row = 0; row < height; row++)
        for (int column = 0; column < width; column++) pixels.push_back(shades[size_t(std::clamp<int>(grid.at(row, column), lowest, highest) - lowest)]);
    DrawGreyImage(panel.x1, panel.y1, width, pixels);
}

void DrawReliefAtLevel(float level, TReliefLevelMark mark)
{
    DrawFile(ReliefFileName, [=](int height, const TReliefHeader& header) {
        const int raw = NearestWithin(double(level) / header.ZFactor, header.RawMin, header.RawMax);
        if (mark == FlattenAbove) return height >= raw ? int(header.RawMax) : height;
        return height <= raw ? int(header.RawMin) : height;
    });
}

void DrawReliefLevelCut(float level) { DrawReliefAtLevel(ReliefZOffsetMode ? level - ReadCurrentReliefHeader().ZOffset : level, FlattenAbove); }

int ContrastTextIndex(int paletteIndex) { return paletteIndex <= PaletteSize / 2 + 16 ? PaletteSize : 32; }

void RedrawRelief() { RedrawView("", ReliefViewMode); }
void ZoomToRelief() { RedrawToExtents("", ReliefBoxOrPlate(), ReliefViewMode); }

void SetPlateToRelief()
{
    const auto box = ReliefBoxOrPlate();
    PlateExtents = {{PlateExtents.min.kind, box.min.x, box.min.y}, {PlateExtents.max.kind, box.max.x, box.max.y}};
    StoreExtentsInParams();
}

void EnterGraphicsSubMode()
{
    BeforeSubMode = {LastZoomExtents, GraphicMode, MainScreenActive};
    MainScreenActive = false;
}

void LeaveGraphicsSubMode(int redrawMode)
{
    if (const auto before = std::exchange(BeforeSubMode, std::nullopt)) {
        LastZoomExtents = before->zoomed;
        GraphicMode = before->graphicMode;
        MainScreenActive = before->mainScreen;
        StoredViewValid = 1;
    }
    if (redrawMode >= 0) RedrawInMode(2);
}
