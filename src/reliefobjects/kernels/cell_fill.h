// How kernels write into a work grid, on all cores: the inside of contours from a formula, or many small shapes.
// Heights are millimetres. What returns false was stopped by the user, and ErrorCode is 1.
#pragma once
#include <functional>
#include <optional>
#include <span>

#include "relief/relief_grid.h"

constexpr double LeastHeight = 0.0005;        // where a shape only counts above its ground

inline void RaiseCell(const TReliefHeader& header, int16_t& cell, double height) { cell = std::max(cell, RawOfHeight(header, height)); }

// The formula is asked from several threads at once. With a column step only every so many cells are asked for, and those at
// the edges; FillReliefGridGaps closes the others. Each cell keeps the higher of its own height and the new one.
using THeightAt = std::function<std::optional<double>(double x, double y)>;
bool FillInside(TReliefGrid& grid, std::span<const TVectorRecord> contours, const THeightAt& heightAt, int columnStep = 1);

struct TColumnRange { int first = 0, last = -1; };
TRowRange RowsBetween(const TReliefHeader& header, double bottom, double top);     // those that lie there, within the grid
TColumnRange ColumnsBetween(const TReliefHeader& header, double left, double right);

// Each shape says which rows it touches, and is then drawn into a few of them at a time. Within a row the shapes keep their order.
bool DrawShapes(const TReliefHeader& header, size_t count, const std::function<TRowRange(size_t shape)>& rowsOf,
                const std::function<void(size_t shape, TRowRange rows)>& draw);

// The contours one by one, without the records that are no points of them.
std::vector<TVectorArray> SplitIntoPolylines(std::span<const TVectorRecord> records);
