#include "relief/scaling_and_cropping.h"

#include "relief/relief_settings.h"
#include "services/logged_files.h"

namespace {

TReliefSize SizeOf(const TReliefHeader& h)
{
    return {h.SpacingX * float(h.Columns - 1), h.SpacingY * float(h.Rows - 1), h.ZFactor * float(h.RawMax - h.RawMin)};
}

void InvertHeights(TReliefGrid& grid)
{
    UpdateGridRange(grid);
    const int lowest = grid.header.RawMin, highest = grid.header.RawMax;
    for (auto& cell : grid.cells)
        if (!IsEmptyCell(cell)) cell = int16_t(highest + lowest - cell);
}

}  // namespace

float ScaleReliefHeader(TReliefHeader& header, TReliefScaling kind, TReliefSize size)
{
    const auto before = kind == ScaleToSize ? SizeOf(header) : TReliefSize{100, 100, 100};
    const auto scaled = [](float value, float wanted, float now) { return wanted > 0 && now > 0 ? float(double(value) * wanted / now) : value; };
    header.SpacingX = scaled(header.SpacingX, size.x, before.x);
    header.SpacingY = scaled(header.SpacingY, size.y, before.y);
    header.ZFactor = scaled(header.ZFactor, size.z, before.z);
    SetRawRange(header, header.RawMin, header.RawMax);
    return scaled(1, size.z, before.z);
}

bool ScaleActiveRelief(TReliefScaling kind, TReliefSize size)
{
    if (!ReliefFileHasData(ReliefFileName)) return false;
    auto header = ReadCurrentReliefHeader();
    ScaleReliefHeader(header, kind, size);
    return WriteReliefHeaderTo(ReliefFileName, header);
}

void MirrorGrid(TReliefGrid& grid, TReliefMirror mode)
{
    if (mode == MirrorReliefY) ReverseRows(grid);
    if (mode == MirrorReliefX || mode == MirrorReliefXAndInvert)
        for (int row = 0; row < grid.rows(); row++) std::ranges::reverse(grid.row(row));
    if (mode == InvertRelief || mode == MirrorReliefXAndInvert) InvertHeights(grid);
    UpdateGridRange(grid);
}

void RotateGrid(TReliefGrid& grid, bool counterClockwise)
{
    auto header = grid.header;
    header.Rows = grid.header.Columns;
    header.Columns = grid.header.Rows;
    header.SpacingX = grid.header.SpacingY;
    header.SpacingY = grid.header.SpacingX;
    auto turned = AllocReliefGrid(header);
    for (int row = 0; row < turned.rows(); row++)
        for (int column = 0; column < turned.columns(); column++)
            turned.at(row, column) = counterClockwise ? grid.at(grid.rows() - 1 - column, row) : grid.at(column, grid.columns() - 1 - row);
    grid = std::move(turned);
}

TCellRectangle CellsOfBox(const TReliefHeader& h, const TExtentsRecord& box)
{
    return {GridColumnOfX(h, box.min.x), GridRowOfY(h, box.min.y), GridColumnOfX(h, box.max.x), GridRowOfY(h, box.max.y)};
}

TReliefGrid CropGrid(const TReliefGrid& grid, TCellRectangle cells)
{
    const int left = std::max(cells.firstColumn, 0), bottom = std::max(cells.firstRow, 0);
    const int columns = std::min(cells.lastColumn, grid.columns() - 1) - left + 1, rows = std::min(cells.lastRow, grid.rows() - 1) - bottom + 1;
    auto header = grid.header;
    header.Columns = uint16_t(std::max(columns, 0));
    header.Rows = uint16_t(std::max(rows, 0));
    header.OriginX = float(XOfColumn(grid.header, left));
    header.OriginY = float(YOfRow(grid.header, bottom));
    auto part = AllocReliefGrid(header);
    for (int row = 0; row < part.rows(); row++) std::ranges::copy(grid.row(bottom + row).subspan(left, columns), part.row(row).begin());
    UpdateGridRange(part);
    return part;
}

void ExtractGridSlab(TReliefGrid& grid, int lowRaw, int highRaw, bool markBelow)
{
    const int thickness = std::max(highRaw - lowRaw, 0), steps = thickness > HighestRaw ? 2 : 1;
    for (auto& cell : grid.cells) cell = int16_t(markBelow && cell <= lowRaw ? -1 : std::clamp(cell - lowRaw, 0, thickness) / steps);
    grid.header.ZFactor *= float(steps);
    SetRawRange(grid.header, markBelow ? -1 : 0, thickness / steps);
}

TReliefGrid ExtendGridMargin(const TReliefGrid& grid, const TReliefMargin& margin)
{
    auto header = grid.header;
    const int across = NearestWithin(margin.width / header.SpacingX, 1, UINT16_MAX), up = NearestWithin(margin.width / header.SpacingY, 1, UINT16_MAX);
    if (grid.empty()) return grid;
    if (grid.columns() + 2 * across > UINT16_MAX || grid.rows() + 2 * up > UINT16_MAX) {
        Fail(ErrorReliefMemory);
        return {};
    }
    header.Columns = uint16_t(grid.columns() + 2 * across);
    header.Rows = uint16_t(grid.rows() + 2 * up);
    header.OriginX = float(XOfColumn(grid.header, -across));
    header.OriginY = float(YOfRow(grid.header, -up));
    const double level = double(margin.level) / header.ZFactor + (ProjectionOn() ? header.RawMax : 0);
    auto wider = AllocReliefGrid(header, int16_t(NearestWithin(level, header.RawMin, header.RawMax)));
    for (int row = 0; row < wider.rows(); row++)
        for (int column = 0; column < wider.columns(); column++)
            if (margin.repeatsEdge || grid.contains(row - up, column - across))
                wider.at(row, column) = grid.at(std::clamp(row - up, 0, grid.rows() - 1), std::clamp(column - across, 0, grid.columns() - 1));
    return wider;
}
