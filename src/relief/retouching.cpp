#include "relief/retouching.h"

#include <utility>

#include "relief/dialog/point_markers.h"
#include "relief/filters.h"
#include "relief/gap_filling.h"
#include "relief/levels.h"
#include "relief/relief_drawing.h"
#include "relief/size_commands.h"
#include "relief/work_files.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int TextRightButtonEnds = 4444;

TGridCell CellAt(const TReliefHeader& h, float x, float y) { return {GridColumnOfX(h, x), GridRowOfY(h, y)}; }
int GroundedCell(const TReliefGrid& grid, int row, int column) { return std::max(grid.at(row, column), int16_t(grid.header.RawMin)); }

std::optional<TGridCell> PickCell(int prompt)
{
    PrintStatusLine(-1, GetProgramText(prompt));
    const auto point = ProbeReliefHeight();
    RestoreButtonBar();
    WaitMouseRelease();
    if (!point) return {};
    return CellAt(ReadCurrentReliefHeader(), point->x, point->y);
}

// --- the brush ---

void DrawAround(const TReliefGrid& grid, TGridCell at)
{
    constexpr int reach = BrushRadius + 2;    // the light on the neighbours changes too
    const auto& h = grid.header;
    DrawWorkGrid(grid, {{KindBoxMin, float(XOfColumn(h, at.column - reach)), float(YOfRow(h, at.row - reach))},
                        {KindBoxMax, float(XOfColumn(h, at.column + reach)), float(YOfRow(h, at.row + reach))}});
}

// A quick stroke leaves no gaps.
void Stroke(TReliefGrid& grid, TGridCell from, TGridCell to, TBrush brush)
{
    const int dabs = std::max(std::max(std::abs(to.column - from.column), std::abs(to.row - from.row)) / 2, 1);
    for (int i = 1; i <= dabs; i++) {
        const TGridCell at{from.column + (to.column - from.column) * i / dabs, from.row + (to.row - from.row) * i / dabs};
        DabBrush(grid, at, brush);
        DrawAround(grid, at);
    }
}

// A brush that is held still dabs at an even pace, however fast the computer is.
bool PaintUntilEnded(TReliefGrid& grid, TBrush brush)
{
    constexpr int hundredthsOfDab = 8;
    const auto h = grid.header;
    const auto toggleFrame = [&](const std::optional<TGridCell>& at) {
        const auto pixels = [](float length) { return NearestWithin(BrushRadius * length, 2, 1000); };
        if (at) DrawReliefPickFrame(h, {at->column, h.Rows - 1 - at->row}, pixels(h.SpacingX * ScaleX), pixels(h.SpacingY * ScaleY));
    };
    std::optional<TGridCell> framed;
    bool held = false, painted = false;
    uint32_t lastDab = 0;
    const TFreshInput fresh;
    for (TrackCursorQuiet(); MouseState() != MouseRight && UiInterrupt == 0; TrackCursorQuiet()) {
        const auto point = ScreenToWorld(MouseX, MouseY);
        const auto at = WorkAreaRegion.Contains(MouseX, MouseY) ? std::optional(CellAt(h, point.x, point.y)) : std::nullopt;
        const bool wasHeld = std::exchange(held, at && MouseState() == MouseLeft);
        const bool dabs = held && (HundredthsElapsed(lastDab, hundredthsOfDab) || !wasHeld || at != framed);
        if (!dabs && at == framed) continue;
        HideSoftCursor();
        toggleFrame(framed);
        if (dabs) Stroke(grid, wasHeld ? *framed : *at, *at, brush);
        toggleFrame(framed = at);
        painted |= dabs;
    }
    return painted;
}

void PaintWith(TBrush brush)
{
    auto grid = LoadReliefGridAsWork(ReliefFileName);
    if (grid.empty()) return;
    RefineGreySteps(grid);
    PrintStatusLine(-1, GetProgramText(1321 + brush) + "    " + GetProgramText(TextRightButtonEnds));
    const bool painted = PaintUntilEnded(grid, brush);
    ErrorCode = 0;                            // Esc ends the brush like the right button: it takes no stroke back
    if (painted) ReplaceRelief(grid);
    WaitMouseRelease();
    RedrawRelief();
}

std::vector<TOperation> Brushes()
{
    return {{1322, "4PktMitte", [] { PaintWith(BrushSmooths); }},
            {1323, "RelADD", [] { PaintWith(BrushRaises); }},
            {1324, "RelSUB", [] { PaintWith(BrushLowers); }}};
}

// --- other tools ---

void FillWithPickedHeight()
{
    const auto source = PickCell(2336);
    const auto cells = source ? PickReliefCells() : std::nullopt;
    if (!cells) return;
    ChangeRelief([&](TReliefGrid& grid) {
        const auto height = int16_t(GroundedCell(grid, source->row, source->column));
        for (int row = cells->firstRow; row <= cells->lastRow; row++)
            for (int column = cells->firstColumn; column <= cells->lastColumn; column++) grid.at(row, column) = height;
    });
}

void KeepRegion(TReliefGrid& grid, TGridCell seed)
{
    const int16_t ground = grid.header.RawMin;
    grid = RegionAround(grid, seed);
    TCellRectangle box{seed.column, seed.row, seed.column, seed.row};
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++) {
            if (IsEmptyCell(grid.at(row, column))) grid.at(row, column) = ground;
            else box = {std::min(box.firstColumn, column - 1), std::min(box.firstRow, row - 1), std::max(box.lastColumn, column + 1), row + 1};
        }
    grid = CropGrid(grid, box);
}

void FillGaps() { ApplyReliefFilter(FilterGaps); }

void UndoLastChange() { StepInReliefHistory(false); }

// Below the relief and in line with it, so that a hill stands under its place.
void DrawRowProfile(const TPopupWindowRecord& window, const TReliefGrid& grid, int row)
{
    const auto& h = grid.header;
    const int top = window.Y1 + 34, bottom = window.Y2 - 8, range = std::max(h.RawMax - h.RawMin, 1);
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2,
                     GetProgramText(1341) + "   Y = " + RealToText(0, 3, YOfRow(h, row)) +
                     "   Z = " + RealToText(0, 3, HeightOfRaw(h, h.RawMin)) + " .. " + RealToText(0, 3, HeightOfRaw(h, h.RawMax)));
    for (int x = window.X1 + 3; x < window.X2 - 2; x++) {
        const double place = (ScreenToWorld(x, 0).x - h.OriginX) / h.SpacingX;
        if (!(place >= -0.5 && place < h.Columns - 0.5)) continue;
        const int16_t cell = grid.at(row, NearestWithin(place, 0, h.Columns - 1));
        if (!IsEmptyCell(cell)) FillRectRGB(x, bottom - 2 - (cell - h.RawMin) * (bottom - top) / range, x, bottom, AccentColor);
    }
}

}  // namespace

void InterpolateLine(TReliefGrid& grid, TGridCell from, TGridCell to)
{
    const int steps = std::max(std::abs(to.column - from.column), std::abs(to.row - from.row));
    const int first = GroundedCell(grid, from.row, from.column), last = GroundedCell(grid, to.row, to.column);
    for (int i = 1; i < steps; i++) {
        const auto between = [&](int a, int b) { return int(std::lround(std::lerp(double(a), double(b), double(i) / steps))); };
        grid.at(between(from.row, to.row), between(from.column, to.column)) = int16_t(between(first, last));
    }
}

void RampRectangle(TReliefGrid& grid, TCellRectangle c)
{
    if (c.lastColumn - c.firstColumn >= c.lastRow - c.firstRow)
        for (int column = c.firstColumn; column <= c.lastColumn; column++) InterpolateLine(grid, {column, c.firstRow}, {column, c.lastRow});
    else
        for (int row = c.firstRow; row <= c.lastRow; row++) InterpolateLine(grid, {c.firstColumn, row}, {c.lastColumn, row});
}

void DabBrush(TReliefGrid& grid, TGridCell at, TBrush brush)
{
    constexpr double leastStep = 0.01;        // millimetres, so that a flat relief can be shaped
    const double step = std::max((grid.header.RawMax - grid.header.RawMin) / 100.0, leastStep / grid.header.ZFactor);
    const auto meanAround = [&](int row, int column) {
        const auto of = [&](int r, int c) { return grid.contains(r, c) && !IsEmptyCell(grid.at(r, c)) ? grid.at(r, c) : grid.at(row, column); };
        return (of(row - 1, column) + of(row + 1, column) + of(row, column - 1) + of(row, column + 1)) / 4.0;
    };
    for (int row = at.row - BrushRadius; row <= at.row + BrushRadius; row++)
        for (int column = at.column - BrushRadius; column <= at.column + BrushRadius; column++) {
            const double out = std::hypot(row - at.row, column - at.column) / BrushRadius;
            if (out > 1 || !grid.contains(row, column) || IsEmptyCell(grid.at(row, column))) continue;
            auto& cell = grid.at(row, column);
            cell = CellOfRaw(brush == BrushSmooths ? meanAround(row, column) : cell + (brush == BrushRaises ? step : -step) * (1 - out * out));
        }
}

TReliefGrid RegionAround(const TReliefGrid& grid, TGridCell seed)
{
    const int level = GroundedCell(grid, seed.row, seed.column);
    auto region = AllocReliefGrid(grid.header);
    std::vector<TGridCell> waiting;
    const auto take = [&](int row, int column) {
        if (!region.contains(row, column) || grid.at(row, column) < level || !IsEmptyCell(region.at(row, column))) return;
        region.at(row, column) = grid.at(row, column);
        waiting.push_back({column, row});
    };
    take(seed.row, seed.column);
    while (!waiting.empty()) {
        const auto [column, row] = waiting.back();
        waiting.pop_back();
        take(row - 1, column);
        take(row + 1, column);
        take(row, column - 1);
        take(row, column + 1);
    }
    return region;
}

void ReliefTwoPointEdit()
{
    if (!RequireReliefCells()) return;
    while (const auto from = PickCell(11)) {
        const auto h = ReadCurrentReliefHeader();
        const auto mark = WorldToScreen(float(XOfColumn(h, from->column)), float(YOfRow(h, from->row)));
        DrawCrossMarker(mark.x, mark.y, 12);
        const auto to = PickCell(12);
        const auto interpolate = [&](TReliefGrid& grid) {
            RefineGreySteps(grid);
            InterpolateLine(grid, *from, *to);
        };
        if (!to || !ChangeRelief(interpolate)) return RedrawRelief();
    }
}

void ReliefBrushCommand()
{
    if (RequireReliefCells()) RunOperationMenu(UndimmedMenu(1338), Brushes());
}

void ReliefRampCommand()
{
    if (!RequireReliefCells()) return;
    while (const auto cells = PickReliefCells()) {
        const auto ramp = [&](TReliefGrid& grid) {
            RefineGreySteps(grid);
            RampRectangle(grid, *cells);
        };
        if (!ChangeRelief(ramp)) return;
    }
}

void ReliefRegionFromPoint()
{
    enum TRegionOperation : int32_t { Extract, Outline };
    const auto seed = RequireReliefCells() ? PickCell(2336) : std::nullopt;
    if (!seed) return;
    const auto action = [&](TRegionOperation operation, int text, std::string_view icon) {
        const auto run = [=] {
            PutParam(RetouchOperationBlock, operation);
            if (operation == Outline) KeepLevelCurves(TraceReliefLevel(RegionAround(LoadReliefGridAsWork(ReliefFileName), *seed), LowestRaw));
            else ChangeRelief([&](TReliefGrid& grid) { KeepRegion(grid, *seed); });
        };
        return TOperation{text, std::string(icon), run, GetParam(RetouchOperationBlock) == operation ? EntryChosen : 1};
    };
    RunOperationMenu(UndimmedMenu(1340), {action(Extract, 4415, "Auszug"), action(Outline, 4434, "RelKont")});
}

void ReliefRowProfileProbe()
{
    constexpr int panelHeight = 150;
    auto grid = RequireReliefCells() ? LoadReliefGridAsWork(ReliefFileName) : TReliefGrid();
    if (grid.empty()) return;
    UpdateGridRange(grid);
    HideSoftCursor();
    TPopupWindowRecord window(WorkLeft, WorkRight - 1, WorkBottom - panelHeight, WorkBottom - 1);
    OpenPopupWindow(window);
    const auto toggleLine = [&](int row) {
        const int y = WorldToScreenY(float(YOfRow(grid.header, row)));
        SetDrawMode(XorMode, XorColor);
        if (row >= 0 && y > WorkTop && y < window.Y1) DrawLine(WorkLeft, y, WorkRight - 1, y);
        SetCopyMode();
    };
    WaitMouseRelease();
    const TFreshInput fresh;
    int shown = -1;
    for (; MouseState() == MouseNone && UiInterrupt == 0; TrackCursorQuiet()) {
        const int row = GridRowOfY(grid.header, ScreenToWorld(MouseX, MouseY).y);
        if (row == shown) continue;
        HideSoftCursor();
        toggleLine(std::exchange(shown, row));
        toggleLine(row);
        DrawRowProfile(window, grid, row);
    }
    HideSoftCursor();
    if (UiInterrupt == 0) toggleLine(shown);
}

void ReliefRetouchMenu()
{
    if (!RequireReliefCells()) return;
    auto actions = Brushes();
    actions.insert(actions.begin(), {1321, "RelLinInterp", ReliefTwoPointEdit});
    actions.insert(actions.end(), {
        {1325, "RelRechtIntp", ReliefRampCommand},
        {1326, "_RELIEFFLUTEN", FillWithPickedHeight},
        {1327, "FilterLuecken", FillGaps},
        {1328, "RelEinzelSch", ReliefRowProfileProbe},
        {1329, "UNDO", UndoLastChange},
    });
    while (RunOperationMenu(UndimmedMenu(1336), actions) > 0 && ErrorCode == 0) WaitMouseRelease();
}

void ReliefRetouchToolsMenu()
{
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(1336), {
        {1337, "RelLinInterp", ReliefTwoPointEdit},
        {1338, "4PktMitte", ReliefBrushCommand},
        {1339, "RelRechtIntp", ReliefRampCommand},
        {1340, "AuszugKont", ReliefRegionFromPoint},
        {1341, "RelEinzelSch", ReliefRowProfileProbe},
        {1342, "FilterLuecken", FillGaps},
        {1343, "UNDO", UndoLastChange},
    });
}
