// Reliefs held whole in memory: plain values that copy, move and free themselves. A work grid has row 0 at the lowest y;
// only LoadReliefGrid keeps a file's order, the highest y first. What fails is in ErrorCode and gives a grid without cells.
#pragma once
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "relief/relief_file.h"
#include "services/vector_records.h"

template <class TCell>
struct TGrid {
    static constexpr TCell Empty = std::is_same_v<TCell, float> ? TCell(EmptyFloatCell) : TCell(EmptyCell);

    TReliefHeader header;                     // packed: copy a field before anything takes it by reference
    std::vector<TCell> cells;                 // row after row

    bool empty() const { return cells.empty(); }
    int rows() const { return header.Rows; }
    int columns() const { return header.Columns; }
    bool contains(int row, int column) const { return row >= 0 && row < rows() && column >= 0 && column < columns(); }
    std::span<TCell> row(int row) { return {cells.data() + size_t(row) * header.Columns, header.Columns}; }
    std::span<const TCell> row(int row) const { return {cells.data() + size_t(row) * header.Columns, header.Columns}; }
    TCell& at(int row, int column) { return cells[size_t(row) * header.Columns + size_t(column)]; }
    TCell at(int row, int column) const { return cells[size_t(row) * header.Columns + size_t(column)]; }
};
using TReliefGrid = TGrid<int16_t>;           // raw heights: see HeightOfRaw and RawOfHeight
using TFloatReliefGrid = TGrid<float>;        // millimetres

TReliefGrid AllocReliefGrid(const TReliefHeader& header, int16_t value = EmptyCell);
TFloatReliefGrid AllocFloatReliefGrid(const TReliefHeader& header, float value = EmptyFloatCell);

// Files of either kind of cell are read by all of these. A missing file, or one without cells, is no error.
TReliefGrid LoadReliefGrid(std::string_view file);
TReliefGrid LoadReliefGridAsWork(std::string_view file);
// The header as it stands. The old file stays when it fails. Work grids are saved reversed.
template <class TCell> bool SaveReliefGrid(const TGrid<TCell>& grid, std::string_view file, bool reversed);
bool SaveWorkGrid(TReliefGrid& grid, std::string_view file);             // UpdateGridRange, then saved reversed

template <class TCell> void ReverseRows(TGrid<TCell>& grid);
template <class TCell> void UpdateGridRange(TGrid<TCell>& grid);         // the header's, from the cells that are set; 0 to 0 without any
TFloatReliefGrid ToFloatGrid(const TReliefGrid& grid);
TReliefGrid ToInt16Grid(const TFloatReliefGrid& grid, float zFactor, float zOffset);
TReliefGrid ToInt16Grid(const TFloatReliefGrid& grid);                   // in the finest steps that hold its range

// The rows that a scan over a rectangle visits; none when top < bottom.
//     for (int row = rows.top; row >= rows.bottom; row--) ... ScanYOfRow(header, row) ...
struct TRowRange { int bottom = 0, top = -1; };
TRowRange GridYRangeOfRect(const TReliefHeader& header, const TExtentsRecord& rectangle);
inline double ScanYOfRow(const TReliefHeader& h, int row) { return YOfRow(h, row + 0.1); }       // clear of corners that lie on the row

// Heights in millimetres from left to right along a row; every cell keeps the higher of its own and the new one.
struct THeightSpan { double leftX = 0, rightX = 0, leftZ = 0, rightZ = 0; };
template <class TCell> void WriteRowSpanMax(TGrid<TCell>& grid, int row, const THeightSpan& span);
