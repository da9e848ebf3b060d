#include "relief/relief_grid.h"

#include <limits>

#include "services/file_handles.h"
#include "services/whole_files.h"

namespace {

constexpr size_t LargestGridBytes = size_t(2) << 30;

template <class TCell>
TGrid<TCell> Allocated(const TReliefHeader& header, TCell value)
{
    TGrid<TCell> grid{header, {}};
    const size_t count = size_t(header.Rows) * header.Columns;
    if (count * sizeof(TCell) > LargestGridBytes) Fail(ErrorReliefMemory);
    else grid.cells.assign(count, value);
    if (grid.empty()) grid.header.Rows = grid.header.Columns = 0;
    return grid;
}

template <class TCell>
TGrid<TCell> WithoutCells()
{
    return Allocated<TCell>(InitReliefHeader({}), 0);
}

// The header is only a claim: nothing is allocated for a file that is shorter than it says.
template <class TCell>
TGrid<TCell> ReadCells(std::string_view name, const TReliefHeader& header)
{
    if (header.Rows == 0 || header.Columns == 0 || !ReliefFileHasData(name)) return WithoutCells<TCell>();
    if (FileByteSize(name) < int64_t(sizeof header + size_t(header.Rows) * header.Columns * sizeof(TCell))) {
        CheckIOResult(StatusReadFailed, ErrorBlockRead, " -> BlockRead()", name);
        return WithoutCells<TCell>();
    }
    auto grid = Allocated<TCell>(header, 0);
    const int count = int(grid.cells.size());
    TRecordFile file{std::string(name)};
    const bool read = ResetLogged(file, sizeof(TCell), ModeRead) && SeekLogged(file, sizeof header / sizeof(TCell)) &&
                      BlockReadLogged(file, grid.cells.data(), count) == count;
    if (!read) return WithoutCells<TCell>();
    return grid;                              // alone, so that it isn't copied
}

TFloatReliefGrid ReadFloatCells(std::string_view name, const TReliefHeader& header)
{
    auto grid = ReadCells<float>(name, header);
    for (float& cell : grid.cells)
        if (!(std::abs(cell) < -EmptyFloatCell)) cell = EmptyFloatCell;
    return grid;
}

}  // namespace

TReliefGrid AllocReliefGrid(const TReliefHeader& header, int16_t value)
{
    auto grid = Allocated(header, value);
    if (header.CellKind == CellsFloat) {
        grid.header.Format = 2;
        SetRawRange(grid.header, RawOfHeight(header, header.HeightMin), RawOfHeight(header, header.HeightMax));
    }
    return grid;
}

TFloatReliefGrid AllocFloatReliefGrid(const TReliefHeader& header, float value)
{
    auto grid = Allocated(header, value);
    if (header.CellKind != CellsFloat) {
        grid.header.Format = 4;
        grid.header.CellKind = CellsFloat;
        grid.header.HeightMin = HeightOfRaw(header, header.RawMin);
        grid.header.HeightMax = HeightOfRaw(header, header.RawMax);
    }
    return grid;
}

TReliefGrid LoadReliefGrid(std::string_view file)
{
    const auto header = ReadReliefHeader(file);
    if (header.CellKind == CellsFloat) return ToInt16Grid(ReadFloatCells(file, header));
    auto grid = ReadCells<int16_t>(file, header);
    if (header.CellKind != CellsInt16) UpdateGridRange(grid);
    return grid;
}

TReliefGrid LoadReliefGridAsWork(std::string_view file)
{
    auto grid = LoadReliefGrid(file);
    ReverseRows(grid);
    return grid;
}

template <class TCell>
bool SaveReliefGrid(const TGrid<TCell>& grid, std::string_view file, bool reversed)
{
    auto out = WriteNewFile(file);
    Put(out, grid.header);
    for (int i = 0; i < grid.rows(); i++) {
        const auto row = grid.row(reversed ? grid.rows() - 1 - i : i);
        Put(out, BytesOf(row));
    }
    return FinishFile(out, false);
}

bool SaveWorkGrid(TReliefGrid& grid, std::string_view file)
{
    UpdateGridRange(grid);
    return SaveReliefGrid(grid, file, true);
}

template <class TCell>
void ReverseRows(TGrid<TCell>& grid)
{
    for (int row = 0; row < grid.rows() / 2; row++) std::ranges::swap_ranges(grid.row(row), grid.row(grid.rows() - 1 - row));
}

template <class TCell>
void UpdateGridRange(TGrid<TCell>& grid)
{
    constexpr TCell largest = std::numeric_limits<TCell>::max();
    TCell lowest = largest, highest = grid.Empty;
    for (const TCell cell : grid.cells) {
        lowest = std::min(lowest, IsEmptyCell(cell) ? largest : cell);
        highest = std::max(highest, cell);
    }
    if (highest < lowest) lowest = highest = 0;
    if constexpr (std::is_same_v<TCell, float>) {
        grid.header.HeightMin = lowest;
        grid.header.HeightMax = highest;
    }
    else SetRawRange(grid.header, lowest, highest);
}

TFloatReliefGrid ToFloatGrid(const TReliefGrid& grid)
{
    auto result = AllocFloatReliefGrid(grid.header);
    for (size_t i = 0; i < result.cells.size(); i++)
        if (!IsEmptyCell(grid.cells[i])) result.cells[i] = HeightOfRaw(grid.header, grid.cells[i]);
    UpdateGridRange(result);
    return result;
}

TReliefGrid ToInt16Grid(const TFloatReliefGrid& grid, float zFactor, float zOffset)
{
    auto header = grid.header;
    header.ZFactor = zFactor;
    header.ZOffset = zOffset;
    auto result = AllocReliefGrid(header);
    for (size_t i = 0; i < result.cells.size(); i++)
        if (!IsEmptyCell(grid.cells[i])) result.cells[i] = RawOfHeight(header, grid.cells[i]);
    UpdateGridRange(result);
    return result;
}

TReliefGrid ToInt16Grid(const TFloatReliefGrid& grid)
{
    float lowest = -EmptyFloatCell, highest = EmptyFloatCell;
    for (const float cell : grid.cells) {
        if (!IsEmptyCell(cell)) lowest = std::min(lowest, cell);
        highest = std::max(highest, cell);
    }
    return ToInt16Grid(grid, ZStepForDepth(highest - lowest), highest < lowest ? 0 : lowest);
}

TRowRange GridYRangeOfRect(const TReliefHeader& header, const TExtentsRecord& rectangle)
{
    const double bottom = std::ceil((double(rectangle.min.y) - header.OriginY) / header.SpacingY - 0.2);
    const double top = (double(rectangle.max.y) - header.OriginY) / header.SpacingY;
    return {NearestWithin(bottom, 0, header.Rows), NearestWithin(top, -1, header.Rows - 1)};
}

template <class TCell>
void WriteRowSpanMax(TGrid<TCell>& grid, int row, const THeightSpan& span)
{
    auto& header = grid.header;
    const int first = NearestWithin((span.leftX - header.OriginX) / header.SpacingX, 0, grid.columns());
    const int last = NearestWithin((span.rightX - header.OriginX) / header.SpacingX, -1, grid.columns() - 1);
    if (row < 0 || row >= grid.rows()) return;
    const double width = span.rightX - span.leftX;
    const bool withinOneCell = width < header.SpacingX && first == last;
    for (int column = first; column <= last; column++) {
        const double part = withinOneCell || width <= 0 ? 0 : std::clamp((XOfColumn(header, column) - span.leftX) / width, 0.0, 1.0);
        const double z = span.leftZ + part * (span.rightZ - span.leftZ);
        TCell& cell = grid.at(row, column);
        if constexpr (std::is_same_v<TCell, float>) cell = std::max(cell, float(z));
        else {
            const int16_t raw = RawOfHeight(header, z);
            cell = std::max(cell, raw);
            if (raw < header.RawMin) header.RawMin = raw;
            if (raw > header.RawMax) header.RawMax = raw;
        }
    }
}

template bool SaveReliefGrid(const TReliefGrid&, std::string_view, bool);
template bool SaveReliefGrid(const TFloatReliefGrid&, std::string_view, bool);
template void ReverseRows(TReliefGrid&);
template void ReverseRows(TFloatReliefGrid&);
template void UpdateGridRange(TReliefGrid&);
template void UpdateGridRange(TFloatReliefGrid&);
template void WriteRowSpanMax(TReliefGrid&, int, const THeightSpan&);
template void WriteRowSpanMax(TFloatReliefGrid&, int, const THeightSpan&);
