#include "relief/shading.h"

#include "relief/dialog/panel.h"
#include "relief/facets.h"
#include "relief/gap_filling.h"
#include "relief/heights_and_boxes.h"
#include "relief/parallel_rows.h"
#include "relief/work_files.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/relief_path_settings.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/world_view.h"

namespace {

constexpr std::string_view ShadesMark = "LICHT";

// The nearer the surface's normal comes to the lamp's direction, the brighter. Empty neighbours count as level.
int16_t ShadeOfCell(const TReliefGrid& grid, int row, int column, const TVectorRecord& light)
{
    constexpr double shadesOfChord = 16000;
    const auto& h = grid.header;
    const int16_t cell = grid.at(row, column);
    const auto dropTo = [&](int r, int c) { return grid.contains(r, c) && !IsEmptyCell(grid.at(r, c)) ? double(h.ZFactor) * (cell - grid.at(r, c)) : 0; };
    const double nx = dropTo(row, column + 1), ny = -dropTo(row - 1, column), nz = double(h.SpacingX) + h.SpacingY;
    const double lx = light.x - XOfColumn(h, column), ly = light.y - YOfRow(h, row), lz = light.z - HeightOfRaw(h, cell);
    const double cosine = (nx * lx + ny * ly + nz * lz) / std::sqrt((nx * nx + ny * ny + nz * nz) * (lx * lx + ly * ly + lz * lz));
    const double chord = std::sqrt(std::max(2 - 2 * cosine, 0.0));
    return int16_t(NearestWithin((std::sqrt(2.0) - chord) * shadesOfChord, 0, BrightestShade));
}

// What one sees of it from above after it was turned and tilted about its centre.
TReliefGrid TurnedRelief(const TReliefGrid& grid, float turn, float tilt)
{
    const auto& h = grid.header;
    const auto box = ReliefHeaderBox(h, true);
    const auto centre = MidpointRecord(box.min, box.max);
    const TTurns turns{.xy = turn * Degree, .yz = -tilt * Degree};
    const auto pointOf = [&](int row, int column) {
        const float z = HeightOfRaw(h, std::max(grid.at(row, column), int16_t(h.RawMin)));
        return RotatePoint3D({KindLine, float(XOfColumn(h, column)), float(YOfRow(h, row)), z}, centre, turns);
    };
    TExtents3D seen{pointOf(0, 0), pointOf(0, 0)};
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++) WidenExtents(seen, pointOf(row, column));

    auto header = ReliefHeaderOverBox(seen, std::min(+h.SpacingX, +h.SpacingY) * std::min(ScaleX, ScaleY));
    header.ZOffset = seen.min.z;
    auto turned = AllocReliefGrid(header, 0);
    for (int row = 1; row < grid.rows() && !turned.empty(); row++)
        for (int column = 1; column < grid.columns(); column++) {
            const auto first = pointOf(row - 1, column - 1), last = pointOf(row, column);
            RasterizeFacet(turned, first, pointOf(row - 1, column), last);
            RasterizeFacet(turned, first, last, pointOf(row, column - 1));
        }
    return turned;
}

bool EditRendering(TReliefPathSettings& settings)
{
    using T = TReliefPathSettings;
    return EditSettings(settings, 3906, {
        {4406, &T::LightAngleX, Row::Number(-90, 90, 0)},
        {4407, &T::LightAngleY, Row::Number(-90, 90, 0)},
        {4408, &T::LightHeight, Row::Number(1, 9999, 0)},
        {4403, &T::RenderTurn, Row::Number(-180, 180, 0)},
        {3395, &T::RenderTilt, Row::Number(0, 80, 0)},
        {111, &T::ScaleMode, Row::Choice({"0.5", "1", "2", "4"})},
        {3441, &T::Smoothing, Row::Choice({"7 x 7", "5 x 5", 1409})},
        {4409, &T::Reduce, Row::Choice({101, 100})},
    }, {.Position = DialogTopRight, .Dimmed = false});
}

}  // namespace

void ShadeReliefGrid(TReliefGrid& grid, const TVectorRecord& light)
{
    auto shades = grid;
    const bool done = ForEachRowWithProgress(grid.rows(), [&](int row) {
        const int upper = std::min(std::max(row, 1), grid.rows() - 1);            // the last column and row lack a neighbour
        for (int column = 0; column < grid.columns(); column++)
            if (!IsEmptyCell(grid.at(row, column)))
                shades.at(row, column) = ShadeOfCell(grid, upper, std::max(std::min(column, grid.columns() - 2), 0), light);
    });
    if (!done) return;
    UpdateGridRange(shades);
    SetRawRange(shades.header, 0, shades.header.RawMax);
    shades.header.ShortName = ShadesMark;
    grid = std::move(shades);
}

bool HoldsShades(const TReliefHeader& header) { return header.ShortName.str() == ShadesMark; }

TReliefRendering StoredRendering()
{
    const auto s = GetParam(ReliefPathBlock);
    const auto offset = [&](float angle) { return float(-std::sin(angle * Degree) * s.LightHeight); };
    return {s.ScaleMode, s.Reduce, s.Smoothing, s.RenderTurn, s.RenderTilt, {KindContour, offset(s.LightAngleX), offset(s.LightAngleY), s.LightHeight}};
}

TReliefGrid RenderRelief(TReliefGrid grid, const TReliefRendering& how)
{
    constexpr int manyCells = 1000;
    const int longestSide = std::max(grid.rows(), grid.columns());
    UpdateGridRange(grid);
    grid.header.ZFactor *= how.scaleMode == 1 ? 0.5f : how.scaleMode == 3 ? 2.0f : how.scaleMode == 4 ? 4.0f : 1.0f;
    if (how.reduce == 2 && longestSide > manyCells) ResampleRelief(grid, 1.0f / float(std::min((longestSide - 1) / manyCells + 1, 4)));
    if (!grid.empty() && (how.turn != 0 || how.tilt != 0)) grid = TurnedRelief(grid, how.turn, how.tilt);
    if (how.smoothing == 1 || how.smoothing == 2) MeanFilter(grid, how.smoothing == 1 ? 3 : 2);
    ShadeReliefGrid(grid, how.light);
    return ErrorCode > 0 ? TReliefGrid() : grid;
}

bool FinishReliefCalculation(const TReliefRendering& rendering)
{
    const auto shades = RenderRelief(LoadReliefGridAsWork(ReliefUndoFile), rendering);
    if (shades.empty() || !SaveReliefGrid(shades, ReliefFileName, true)) return false;
    if (rendering.redrawMode >= 0) RedrawView("", rendering.redrawMode);
    return true;
}

void ReliefRenderView()
{
    if (!RequireReliefCells()) return;
    const auto relief = LoadReliefGridAsWork(ReliefFileName);
    const TBlankSidePanel blank;
    for (auto settings = GetParam(ReliefPathBlock); !relief.empty(); PutParam(ReliefPathBlock, settings)) {
        const auto shades = RenderRelief(relief, StoredRendering());
        if (shades.empty()) break;
        ZoomToExtents(FlatExtents(ReliefHeaderBox(shades.header, false)));
        DrawWorkGrid(shades);
        if (!EditRendering(settings)) break;
    }
    ZoomToRelief();
}
