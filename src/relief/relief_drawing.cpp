#include "relief/relief_drawing.h"

#include <functional>
#include <optional>
#include <utility>

#include "relief/dialog/selection_vectors.h"
#include "relief/heights_and_boxes.h"
#include "relief/lighting.h"
#include "relief/parallel_rows.h"
#include "relief/relief_settings.h"
#include "relief/shading.h"
#include "relief/views_3d.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "store/extents.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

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

TViewAxis AxisAcross(const TExtentsRecord& box) { return {WorkRight - WorkLeft, ViewMinX, ScaleX, box.min.x, box.max.x}; }
TViewAxis AxisUp(const TExtentsRecord& box) { return {WorkBottom - WorkTop, ViewMinY, ScaleY, box.min.y, box.max.y}; }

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
std::vector<TColor> ColorsOfHeights(const TReliefHeader& header, const TShownHeight& shown, bool grey)
{
    constexpr int firstShade = 32;
    TColor ofShade[256];
    for (int i = 0; i < 256; i++) {
        const int level = std::clamp((i - ShadeOffset) * 255 / std::max(PaletteSize - firstShade, 1), 0, 255);
        ofShade[i] = grey ? RgbColor(level, level, level) : ColorOfIndex(std::max(i - 10, 0));
    }
    const auto shades = BuildShadeTable(header.RawMax, header.RawMin);
    std::vector<TColor> colors;
    for (int height = header.RawMin; height <= header.RawMax; height++)
        colors.push_back(ofShade[shades[shown(height, header) - header.RawMin]]);
    colors.push_back(ColorOfIndex(ColorOfEmptyCells));
    return colors;
}

int AsItIs(int height, const TReliefHeader&) { return height; }

void DrawRows(const TReliefHeader& h, const TRowSource& cellsOfRow, const TExtentsRecord& box, const TShownHeight& shown = AsItIs, bool grey = false)
{
    const auto columns = CellsOfPixels(AxisAcross(box), h.OriginX, h.SpacingX, h.Columns);
    const auto rows = CellsOfPixels(AxisUp(box), h.OriginY, h.SpacingY, h.Rows);
    if (columns.cells.empty() || rows.cells.empty()) return;
    const auto colors = ColorsOfHeights(h, shown, grey);
    const int lowest = h.RawMin, highest = h.RawMax;
    std::vector<TColor> line(columns.cells.size());
    HideSoftCursor();
    for (size_t y = 0; y < rows.cells.size(); y++) {
        if (y == 0 || rows.cells[y] != rows.cells[y - 1]) {
            const auto cells = cellsOfRow(rows.cells[y]);
            if (cells.empty()) return;
            for (size_t x = 0; x < line.size(); x++) {
                const int height = cells[columns.cells[x]];
                line[x] = height < lowest || height == EmptyCell ? colors.back() : colors[std::min(height, highest) - lowest];
            }
        }
        DrawRGBImage(WorkLeft + columns.first, WorkBottom - 1 - rows.first - int(y), int(line.size()), line);
    }
}

// --- in the light ---

// Along one axis: about one cell for each pixel, and two more at either end for the slopes there.
struct TSampledCells { int first = 0, step = 1, count = 0; };

TSampledCells SamplesFor(const TPixelCells& pixels, double cellsOfPixel, int cells)
{
    const int step = NearestWithin(std::floor(cellsOfPixel), 1, cells);
    const int first = std::max(pixels.cells.front() / step - 2, 0), last = std::min(pixels.cells.back() / step + 2, (cells - 1) / step);
    return {first * step, step, last - first + 1};
}

TReliefGrid SampledGrid(TReliefHeader h, const TRowSource& cellsOfRow, TSampledCells columns, TSampledCells rows)
{
    h.OriginX = float(XOfColumn(h, columns.first));
    h.OriginY = float(YOfRow(h, rows.first));
    h.SpacingX *= float(columns.step);
    h.SpacingY *= float(rows.step);
    h.Columns = uint16_t(columns.count);
    h.Rows = uint16_t(rows.count);
    auto grid = AllocReliefGrid(h);
    for (int row = 0; row < grid.rows(); row++) {
        const auto cells = cellsOfRow(rows.first + row * rows.step);
        if (cells.empty()) return {};
        for (int column = 0; column < columns.count; column++) grid.at(row, column) = cells[columns.first + column * columns.step];
    }
    return grid;
}

// A pixel between two cells, and how many 256ths of the way to the second it lies.
struct TBetween { int first, second, part; };

std::vector<TBetween> PixelsBetween(const TPixelCells& pixels, const TViewAxis& view, double origin, double spacing, int cells)
{
    std::vector<TBetween> found;
    for (int i = pixels.first; found.size() < pixels.cells.size(); i++) {
        const double cell = std::clamp((view.viewMin + i / view.scale - origin) / spacing, 0.0, cells - 1.0);
        found.push_back({int(cell), std::min(int(cell) + 1, cells - 1), int((cell - int(cell)) * 256)});
    }
    return found;
}

void DrawRowsLit(const TReliefHeader& h, const TRowSource& cellsOfRow, const TExtentsRecord& box)
{
    const auto across = AxisAcross(box), up = AxisUp(box);
    const auto columns = CellsOfPixels(across, h.OriginX, h.SpacingX, h.Columns), rows = CellsOfPixels(up, h.OriginY, h.SpacingY, h.Rows);
    if (columns.cells.empty() || rows.cells.empty()) return;
    const auto grid = SampledGrid(h, cellsOfRow, SamplesFor(columns, 1 / (across.scale * h.SpacingX), h.Columns),
                                  SamplesFor(rows, 1 / (up.scale * h.SpacingY), h.Rows));
    if (grid.empty()) return;

    const TCanvas cells = LitCells(grid);
    const auto xs = PixelsBetween(columns, across, grid.header.OriginX, grid.header.SpacingX, grid.columns());
    const auto ys = PixelsBetween(rows, up, grid.header.OriginY, grid.header.SpacingY, grid.rows());
    TCanvas picture(int(xs.size()), int(ys.size()));
    ForEachRow(picture.Height(), [&](int row) {
        const auto y = ys[row];
        const uint32_t *below = cells.Row(y.first), *above = cells.Row(y.second);
        uint32_t* pixel = picture.Row(picture.Height() - 1 - row);
        for (const auto& x : xs)
            *pixel++ = MixPixels(MixPixels(below[x.first], below[x.second], x.part), MixPixels(above[x.first], above[x.second], x.part), y.part);
    });
    HideSoftCursor();
    DrawBitmapAt(WorkLeft + columns.first, WorkBottom - rows.first - picture.Height(), picture);
}

// --- files ---

// Only the rows that show are read: a large relief takes as long as a small one.
void WithRowsOfFile(std::string_view name, const std::function<void(const TReliefHeader&, const TRowSource&)>& draw)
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
    draw(header, read);
}

void DrawFile(std::string_view name, const TShownHeight& shown = AsItIs, bool grey = false)
{
    WithRowsOfFile(name, [&](const TReliefHeader& header, const TRowSource& rows) { DrawRows(header, rows, Everywhere, shown, grey); });
}

int DisplayKind() { return GetParam(NewReliefBlock).DisplayKind; }

// A rendered relief holds its light already.
bool ShowsLit(const TReliefHeader& header) { return DisplayKind() == ShownInColors && !HoldsShades(header); }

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

void DrawReliefAsSet()
{
    if (ShowsLit(ReadCurrentReliefHeader())) DrawReliefLit(ReliefFileName);
    else DrawFile(ReliefFileName, AsItIs, DisplayKind() == ShownGrey);
}

void DrawCurrentRelief()
{
    DrawReliefAsSet();
    DrawIntermediateVectors();
    UpdateMainCaption();                      // in the relief editor it tells this one's name and size
}

void DrawReliefRaster() { DrawFile(ReliefFileName); }
void DrawReliefGrey() { DrawFile(ReliefFileName, AsItIs, true); }

void DrawReliefFileBackground(std::string_view file)
{
    if (file == ReliefFileName && ShowsLit(ReadCurrentReliefHeader())) DrawReliefLit(file);
    else DrawFile(file);
}

void DrawReliefLit(std::string_view file)
{
    WithRowsOfFile(file, [](const TReliefHeader& header, const TRowSource& rows) { DrawRowsLit(header, rows, Everywhere); });
}

void DrawReliefLegend()
{
    HideSoftCursor();
    if (DisplayKind() == ShownInColors) DrawShadeLegend([](float part) -> TColor { return SwapRedBlue(PixelOfHeight(part)); });
    else if (DisplayKind() == ShownGrey) DrawShadeLegend([](float part) { return MixRGB(RgbColor(0, 0, 0), RgbColor(255, 255, 255), part); });
    else DrawShadeLegend();
}

void DrawReliefBoxShadow()
{
    constexpr int width = 4, darkness = 70;
    const auto h = ReadCurrentReliefHeader();
    if (h.Rows < 2 || h.Columns < 2) return;
    const TPixel from = WorldToScreen(float(XOfColumn(h, -0.5)), float(YOfRow(h, h.Rows - 0.5)));
    const TPixel to = WorldToScreen(float(XOfColumn(h, h.Columns - 0.5)), float(YOfRow(h, -0.5)));
    HideSoftCursor();
    for (const TRect side : {TRect{to.x, from.y + width, to.x + width, to.y}, TRect{from.x + width, to.y, to.x + width, to.y + width}})
        DrawingTarget().Blend(Intersection(side, {WorkLeft, WorkTop, WorkRight, WorkBottom}), 0, darkness);
}

void DrawWorkGrid(const TReliefGrid& grid) { DrawWorkGrid(grid, Everywhere); }
void DrawWorkGrid(const TReliefGrid& grid, const TExtentsRecord& box) { DrawWorkGrid(grid, box, ShowsLit(grid.header)); }

void DrawWorkGrid(const TReliefGrid& grid, const TExtentsRecord& box, bool lit)
{
    if (grid.empty() || grid.header.RawMin > grid.header.RawMax) return;
    const auto rows = [&](int row) { return grid.row(row); };
    if (lit) DrawRowsLit(grid.header, rows, box);
    else DrawRows(grid.header, rows, box);
}

void DrawWorkGridGrey(const TReliefGrid& grid)
{
    if (!grid.empty()) DrawRows(grid.header, [&](int row) { return grid.row(row); }, Everywhere, AsItIs, true);
}

void DrawGridInPanel(const TReliefGrid& grid, const TScreenRegion& panel)
{
    const int width = std::min(grid.columns(), panel.x2 - panel.x1 + 1), height = std::min(grid.rows(), panel.y2 - panel.y1 + 1);
    const int lowest = grid.header.RawMin, highest = std::max(int(grid.header.RawMax), lowest);
    const auto shades = BuildShadeTable(highest, lowest);
    std::vector<uint8_t> pixels;
    for (int row = 0; row < height; row++)
        for (int column = 0; column < width; column++) pixels.push_back(shades[std::clamp<int>(grid.at(row, column), lowest, highest) - lowest]);
    DrawGreyImage(panel.x1, panel.y1, width, pixels);
}

float LevelOfRaw(const TReliefHeader& h, int raw) { return h.ZFactor * float(raw) + (ProjectionOn() ? h.ZOffset : 0); }
int RawOfLevel(const TReliefHeader& h, float level) { return NearestWithin((double(level) - LevelOfRaw(h, 0)) / h.ZFactor, h.RawMin, h.RawMax); }

void DrawReliefAtLevel(float level, TReliefLevelMark mark)
{
    DrawFile(ReliefFileName, [=, raw = RawOfLevel(ReadCurrentReliefHeader(), level)](int height, const TReliefHeader& header) {
        if (mark == FlattenAbove) return height >= raw ? int(header.RawMax) : height;
        return height <= raw ? int(header.RawMin) : height;
    });
}

void RedrawRelief() { RedrawView("", ModeRelief); }
void ZoomToRelief() { RedrawToExtents("", ReliefBoxOrPlate(), ModeRelief); }

void SetPlateToRelief() { SetPlate(ReliefBoxOrPlate()); }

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
        StoredViewValid = ViewOfDrawing;
    }
    if (redrawMode >= 0) RedrawInMode(ModeDrawing);
}
