#include "relief/size_commands.h"

#include "edit/guide_lines.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/filters.h"
#include "relief/gap_filling.h"
#include "relief/heights_and_boxes.h"
#include "relief/level_chooser.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "relief/scaling_and_cropping.h"
#include "relief/tool_compensation.h"
#include "relief/work_files.h"
#include "services/current_command.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constexpr int TextSize = 4404, TextScale = 4405, TextUpperLimit = 2333, TextLowerLimit = 2334;
constexpr float LongestSide = 9999, HighestRelief = 999;

// For a relief that is somewhere else or of another size afterwards.
bool ChangeReliefAndZoom(const std::function<void(TReliefGrid&)>& change)
{
    const auto before = ReadCurrentReliefHeader();
    if (!ChangeRelief(change)) return false;
    if (!SameCells(before, ReadCurrentReliefHeader())) ZoomToRelief();
    return true;
}

// --- objects go along with their relief ---

using TWay = std::vector<TPointTransform>;

TPointTransform WayOfScaling(const TReliefHeader& h, float x, float y) { return {ScalePoints, x, y, h.OriginX, h.OriginY}; }

TWay WayOfMirror(const TReliefHeader& h, TReliefMirror mode)
{
    if (mode == MirrorReliefX) return {{MirrorPointsX, float(h.OriginX + XOfColumn(h, h.Columns - 1))}};
    if (mode == MirrorReliefY) return {{MirrorPointsY, 0, float(h.OriginY + YOfRow(h, h.Rows - 1))}};
    return {};
}

TPointTransform WayOfTurn(const TReliefHeader& h, bool left)       // the lower left corner stays
{
    const float half = (left ? h.SpacingY * float(h.Rows - 1) : h.SpacingX * float(h.Columns - 1)) / 2;
    return {TurnPoints, float(left ? Pi / 2 : -Pi / 2), 0, h.OriginX + half, h.OriginY + half};
}

// In the editor what shapes the relief takes the same way, so that "Recalculate" gives it at the new place. Elsewhere undo
// knows of the relief alone.
bool ChangePlace(const std::function<void(TReliefGrid&)>& change, const TWay& way, bool keepsHeights = true, const std::optional<TExtentsRecord>& plate = {})
{
    const auto before = ReadCurrentReliefHeader();
    const bool withObjects = ActiveModule == ModuleReliefEditor, madeByObjects = withObjects && FitsRelief(ReliefOfObjects);
    const auto objects = withObjects ? TakeObjectsAlong(way) : TObjectsOnTheirWay();
    const bool allFollow = objects.leftBehind.empty();
    if (madeByObjects && keepsHeights && !allFollow && !AskGoOn(TextOfObjectsLeftBehind(objects.leftBehind))) return false;
    if (!ChangeRelief(change, plate, objects.files)) return false;
    if (madeByObjects && keepsHeights && allFollow) NoteReliefOf(ReliefOfObjects);
    if (SameCells(before, ReadCurrentReliefHeader())) RedrawRelief();
    else ZoomToRelief();
    return true;
}

bool GoesOnWithOldHeights()                   // of objects, which don't know of the relief's new size
{
    const bool there = ActiveModule == ModuleReliefEditor && HasReliefObjects(ReliefObjectLayer);
    return !there || AskGoOn({6712, 6713});
}

// Adds millimetres to every cell. The steps of height become coarser where the result wouldn't fit into the cells.
void AddHeights(TReliefGrid& grid, const std::function<double(int row, int column)>& added)
{
    const double step = grid.header.ZFactor;
    const auto forSetCells = [&](auto visit) {
        for (int row = 0; row < grid.rows(); row++)
            for (int column = 0; column < grid.columns(); column++)
                if (auto& cell = grid.at(row, column); !IsEmptyCell(cell)) visit(cell, cell * step + added(row, column));
    };
    double farthest = 0;
    forSetCells([&](int16_t, double z) { farthest = std::max(farthest, std::abs(z)); });
    if (farthest / step > -LowestRaw) grid.header.ZFactor = ZStepForDepth(float(farthest));
    forSetCells([&](int16_t& cell, double z) { cell = CellOfRaw(z / grid.header.ZFactor); });
    UpdateGridRange(grid);
}

// --- size ---

void ScaleAsAsked(TReliefScaling kind)
{
    if (!GoesOnWithOldHeights()) return;
    const auto size = AskReliefSize(kind, CurrentReliefBox(false));
    if (!size) return;
    const auto before = ReadCurrentReliefHeader();
    auto after = before;
    ScaleReliefHeader(after, kind, *size);
    ChangePlace([&](TReliefGrid& grid) { ScaleReliefHeader(grid.header, kind, *size); },
                {WayOfScaling(before, after.SpacingX / before.SpacingX, after.SpacingY / before.SpacingY)}, false);
}

void ChangeResolution(TReliefGrid& grid, float factor)
{
    RefineGreySteps(grid);
    ResampleRelief(grid, factor);
}

void ReduceResolution()
{
    float factor = 2;
    if (AskNumber(4412, 426, factor, Row::Number(1, 20, 1))) ChangeRelief([=](TReliefGrid& grid) { ChangeResolution(grid, 1 / factor); });
}

// --- place ---

void MoveReliefBy(float x, float y, const std::optional<TExtentsRecord>& newPlate = {})
{
    const auto move = [=](TReliefGrid& grid) {
        grid.header.OriginX += x;
        grid.header.OriginY += y;
    };
    ChangePlace(move, {{MovePoints, x, y}}, true, newPlate);
}

void FitPlateToRelief()
{
    if (ChangeRelief([](TReliefGrid&) {}, FlatExtents(CurrentReliefBox(false)))) ZoomToRelief();
}

void CentreOnPlate()
{
    const auto [min, max] = CurrentReliefBox(false);
    MoveReliefBy((PlateExtents.min.x + PlateExtents.max.x - min.x - max.x) / 2, (PlateExtents.min.y + PlateExtents.max.y - min.y - max.y) / 2);
}

void CentreOnOrigin()                         // the plate; the relief keeps its place on it
{
    const auto [min, max] = PlateExtents;
    const float x = -(min.x + max.x) / 2, y = -(min.y + max.y) / 2;
    MoveReliefBy(x, y, TExtentsRecord{{min.kind, min.x + x, min.y + y}, {max.kind, max.x + x, max.y + y}});
}

void PlaceByCorner()
{
    const auto corner = AskPointOnGrid(GetProgramText(2336));
    RestoreButtonBar();
    const auto h = ReadCurrentReliefHeader();
    if (corner.kind == KindPoint) MoveReliefBy(corner.x - h.OriginX, corner.y - h.OriginY);
}

// --- limits ---

void LimitHeights(TReliefLevelMark side)
{
    if (!RequireReliefCells()) return;
    const auto level = ChooseRawLevel(side == FlattenAbove ? 1 : 0, side);
    if (!level) return RedrawRelief();
    const float height = HeightOfRaw(ReadCurrentReliefHeader(), *level);
    ChangeRelief([=](TReliefGrid& grid) {
        RefineGreySteps(grid);
        const int16_t raw = RawOfHeight(grid.header, height);
        for (auto& cell : grid.cells)
            if (!IsEmptyCell(cell)) cell = side == FlattenAbove ? std::min(cell, raw) : std::max(cell, raw);
    });
}

TOperation UpperLimit() { return {TextUpperLimit, "GrenzeOben", [] { LimitHeights(FlattenAbove); }}; }
TOperation LowerLimit() { return {TextLowerLimit, "GrenzeUnten", [] { LimitHeights(FlattenBelow); }}; }

void ExtractRectangle()
{
    if (const auto cells = PickReliefCells()) ChangeReliefAndZoom([&](TReliefGrid& grid) { grid = CropGrid(grid, *cells); });
}

void AddMargin()
{
    using T = TReliefMargin;
    const auto h = ReadCurrentReliefHeader();
    const float zero = ProjectionOn() ? h.ZFactor * h.RawMax : 0, lowest = h.ZFactor * h.RawMin - zero, highest = h.ZFactor * h.RawMax - zero;
    T margin{.width = 5, .level = lowest};
    if (!EditSettings(margin, 4416, {
        {1742, &T::width, Row::Number(0.001f, 1000)},
        {1743, &T::level, Row::Number(lowest - 0.001f, highest + 0.001f)},
        {4417, &T::repeatsEdge},
    })) return;
    ChangeReliefAndZoom([&](TReliefGrid& grid) {
        RefineGreySteps(grid);
        grid = ExtendGridMargin(grid, margin);
    });
}

// --- all at once ---

TReliefTransform WithFactorsTimes(TReliefTransform t, float factor)
{
    return {t.ScaleX * factor, t.ScaleY * factor, t.ScaleZ * factor, t.Resolution * factor, t.TiltX, t.TiltY, t.Mirror, t.Turn};
}

void Transform(TReliefGrid& grid, const TReliefTransform& t)
{
    ScaleReliefHeader(grid.header, ScaleByPercent, {t.ScaleX * 100, t.ScaleY * 100, t.ScaleZ * 100});
    if (t.Resolution < 1) ChangeResolution(grid, t.Resolution);
    if (t.Mirror != NotMirrored) MirrorGrid(grid, TReliefMirror(t.Mirror));
    if (t.Turn != NotTurned) RotateGrid(grid, t.Turn == TurnedLeft);
    TiltGrid(grid, std::tan(t.TiltX * Degree), std::tan(t.TiltY * Degree));
}

TWay WayOf(const TReliefTransform& t)
{
    auto header = ReadCurrentReliefHeader();
    TWay way{WayOfScaling(header, t.ScaleX, t.ScaleY)};
    ScaleReliefHeader(header, ScaleByPercent, {t.ScaleX * 100, t.ScaleY * 100, 100});
    std::ranges::copy(WayOfMirror(header, TReliefMirror(t.Mirror)), std::back_inserter(way));
    if (t.Turn != NotTurned) way.push_back(WayOfTurn(header, t.Turn == TurnedLeft));
    return way;
}

// --- for a tool ---

std::optional<TCompensationMode> CompensationKindMenu()
{
    std::optional<TCompensationMode> kind;
    RunOperationMenu(1737, {{1741, "RelFrKExakt", [&] { kind = CompensateExact; }}, {1728, "RelFrSpitz", [&] { kind = CompensatePointed; }}});
    return kind;
}

}  // namespace

std::optional<TCellRectangle> PickReliefCells()
{
    const auto box = PickRectangle([](TVectorRecord2D& point) { SnapToGuideLines(point); });
    RestoreButtonBar();
    if (!box) return {};
    RedrawRelief();
    const auto cells = CellsOfBox(ReadCurrentReliefHeader(), *box);
    if (cells.lastColumn > cells.firstColumn && cells.lastRow > cells.firstRow) return cells;
    ErrorBox(MessageNothingThere);
    return {};
}

void TiltGrid(TReliefGrid& grid, double slopeX, double slopeY)
{
    if (slopeX == 0 && slopeY == 0) return;
    RefineGreySteps(grid);
    const double perColumn = slopeX * grid.header.SpacingX, perRow = slopeY * grid.header.SpacingY;
    const double middleColumn = (grid.columns() - 1) / 2.0, middleRow = (grid.rows() - 1) / 2.0;
    AddHeights(grid, [=](int row, int column) { return (column - middleColumn) * perColumn + (row - middleRow) * perRow; });
}

void LevelGrid(TReliefGrid& grid)
{
    RefineGreySteps(grid);
    double count = 0, x = 0, y = 0, z = 0, xx = 0, xy = 0, yy = 0, xz = 0, yz = 0;       // sums, in cells and raw units
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++) {
            if (IsEmptyCell(grid.at(row, column))) continue;
            const double c = column, r = row, height = grid.at(row, column);
            count += 1;
            x += c, y += r, z += height;
            xx += c * c, xy += c * r, yy += r * r, xz += c * height, yz += r * height;
        }
    if (count == 0) return;
    constexpr double tiny = 1e-6;             // keeps a single row or column solvable
    xx += tiny - x * x / count, yy += tiny - y * y / count;
    xy -= x * y / count, xz -= x * z / count, yz -= y * z / count;
    const double determinant = xx * yy - xy * xy, step = grid.header.ZFactor;
    if (!(determinant > 0)) return;
    const double perColumn = (xz * yy - yz * xy) / determinant * step, perRow = (yz * xx - xz * xy) / determinant * step;
    AddHeights(grid, [=](int row, int column) { return -(column - x / count) * perColumn - (row - y / count) * perRow; });
}

std::optional<TReliefSize> AskReliefSize(TReliefScaling kind, const TExtents3D& box)
{
    struct T : TReliefSize { bool proportional = true; };
    const bool percent = kind == ScaleByPercent;
    const auto before = percent ? TReliefSize{100, 100, 100} : TReliefSize{box.max.x - box.min.x, box.max.y - box.min.y, box.max.z - box.min.z};
    T size{before};
    const auto caption = [&](int text, const char* axis) { return percent ? std::string(axis) + " (%):" : GetProgramText(text); };
    const auto most = [&](float millimetres, float now) { return percent ? std::min(millimetres / now * 100, 9999.0f) : millimetres; };
    const auto typed = [](float now, float was) { return std::abs(now - was) > 0.00051f; };       // the dialog shows three decimals
    auto shown = before;
    bool typedX = false, typedY = false;
    const auto rows = [&](T& now) -> std::vector<TSettingsRow<T>> {       // a side that wasn't typed follows the other
        typedX |= typed(now.x, shown.x), typedY |= typed(now.y, shown.y);
        if (typedX && !typedY) now.y = now.proportional ? std::min(before.y * now.x / before.x, LongestSide) : before.y;
        if (typedY && !typedX) now.x = now.proportional ? std::min(before.x * now.y / before.y, LongestSide) : before.x;
        shown = now;
        return {
            {caption(1464, "X"), &T::x, Row::Number(0.1f, most(LongestSide, box.max.x - box.min.x))},
            {caption(1465, "Y"), &T::y, Row::Number(0.1f, most(LongestSide, box.max.y - box.min.y))},
            {caption(1466, "Z"), &T::z, Row::Number(0.001f, most(HighestRelief, box.max.z - box.min.z))},
            {1063, &T::proportional},
        };
    };
    if (!EditLinkedSettings<T>(size, TextSize, rows)) return {};
    return size;
}

bool ScaleReliefCommand(TReliefScaling kind)
{
    if (!RequireReliefCells()) return false;
    const auto size = AskReliefSize(kind, CurrentReliefBox(false));
    if (!size || !ScaleActiveRelief(kind, *size)) return false;
    ZoomToRelief();
    return true;
}

void ReliefMirrorRotateMenu()
{
    if (!RequireReliefCells()) return;
    const auto before = ReadCurrentReliefHeader();
    const auto mirror = [&](TReliefMirror mode) { return [=] { ChangePlace([=](TReliefGrid& grid) { MirrorGrid(grid, mode); }, WayOfMirror(before, mode)); }; };
    const auto turn = [&](bool left) { return [=] { ChangePlace([=](TReliefGrid& grid) { RotateGrid(grid, left); }, {WayOfTurn(before, left)}); }; };
    RunOperationMenu(UndimmedMenu(1007), {
        {1210, "SpiegelnZ", [] { ChangeRelief([](TReliefGrid& grid) { MirrorGrid(grid, InvertRelief); }); }},
        {785, "Spiegeln", mirror(MirrorReliefX)},
        {786, "SpiegelnXY", mirror(MirrorReliefY)},
        {4410, "drehep90", turn(true)},
        {4411, "drehem90", turn(false)},
    });
}

void ReliefPositionMenu()
{
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(1220), {
        {774, "GRENZEN", FitPlateToRelief},
        {775, "_ZENTRIEREN", CentreOnPlate},
        {776, "ZentriereZu", CentreOnOrigin},
        {777, "SCHIEBEN", PlaceByCorner},
    });
}

void ReliefScaleMenu()
{
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(TextScale), {
        {GetProgramText(252) + " (mm)", "MASS", [] { ScaleAsAsked(ScaleToSize); }},
        {GetProgramText(252) + " (%)", "SkalierProz", [] { ScaleAsAsked(ScaleByPercent); }},
        {4412, "RasterCut", ReduceResolution},
        {4413, "RelGitter", [] { ChangeRelief([](TReliefGrid& grid) { ChangeResolution(grid, 2); }); }},
        {3488, "RelSchicht", [] { AskAndApplyReliefFilter(FilterSteps); }},
    });
}

void ReliefPercentScaleMenu()
{
    const auto raise = [] {
        float height = 0;
        if (!AskNumber(3951, 1743, height, Row::Number(-500, 500))) return;
        ChangeRelief([=](TReliefGrid& grid) {
            RefineGreySteps(grid);
            AddHeights(grid, [=](int, int) { return height; });
        });
    };
    const auto stretch = [] {
        float percent = 100;
        if (!AskNumber(3953, GetProgramText(14) + " (%):", percent, Row::Number(0.1f, 1000, 1))) return;
        ChangeRelief([=](TReliefGrid& grid) {
            RefineGreySteps(grid);
            const double added = (percent / 100.0 - 1) * grid.header.ZFactor, lowest = grid.header.RawMin;
            AddHeights(grid, [&](int row, int column) { return (grid.at(row, column) - lowest) * added; });
        });
    };
    if (RequireReliefCells()) RunOperationMenu(UndimmedMenu(14), {{3951, "VerschiebeZ", raise}, {3953, "SkalierungZ", stretch}});
}

void ReliefScaleMirrorTiltDialog()
{
    using T = TReliefTransform;
    if (!RequireReliefCells()) return;
    auto percent = WithFactorsTimes(GetParam(ReliefTransformBlock), 100);
    if (!EditSettings(percent, 5809, {
        {"X (%):", &T::ScaleX, Row::Number(1, 1000, 1)},
        {"Y (%):", &T::ScaleY, Row::Number(1, 1000, 1)},
        {"Z (%):", &T::ScaleZ, Row::Number(1, 1000, 1)},
        {GetProgramText(1901) + " (%):", &T::Resolution, Row::Number(5, 100, 1)},
        {1007, &T::Mirror, Row::Choice({"X", "Y", "Z", 1409})},
        {114, &T::Turn, Row::Choice({1409, "+90", "-90"})},
        {4418, &T::TiltX, Row::Number(-45, 45, 2)},
        {4419, &T::TiltY, Row::Number(-45, 45, 2)},
    })) return;
    const auto transform = WithFactorsTimes(percent, 0.01f);
    const bool scales = transform.ScaleX != 1 || transform.ScaleY != 1 || transform.ScaleZ != 1;
    if (scales && !GoesOnWithOldHeights()) return;
    const bool keepsHeights = !scales && transform.Resolution >= 1 && transform.Mirror != MirroredInZ && transform.TiltX == 0 && transform.TiltY == 0;
    if (ChangePlace([&](TReliefGrid& grid) { Transform(grid, transform); }, WayOf(transform), keepsHeights)) PutParam(ReliefTransformBlock, transform);
}

void ReliefRaiseToLevel() { LimitHeights(FlattenBelow); }

void ReliefLimitsPopup()
{
    if (RequireReliefCells()) RunOperationMenu(UndimmedMenu(2332), {UpperLimit(), LowerLimit()});
}

void ReliefLimitsMenu()
{
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(697), {{4415, "Auszug", ExtractRectangle}, {4416, "RandAdd", AddMargin}, UpperLimit(), LowerLimit()});
}

void RemoveReliefSlope() { ChangeRelief(LevelGrid); }

void ReliefCutterCompensation()
{
    constexpr int lastTool = 199;
    int index = CurrentLayer;
    if (!RequireReliefCells() || !SelectToolFromLibrary(index, lastTool, ToolPagePlain)) return;
    const auto tool = ShapeOfTool(ReadToolRecord(index));
    if (!(tool.SnR > 0 && (tool.FrS > 0 || tool.FrK > 0 || tool.FWi > 0))) return ErrorBox(MessageToolIncomplete);
    if (const auto kind = CompensationKindMenu())
        ChangeRelief([&](TReliefGrid& grid) {
            RefineGreySteps(grid);
            grid = DilateGridByTool(grid, tool, *kind);
        });
}
