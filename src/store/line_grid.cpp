#include "store/line_grid.h"

#include <cmath>
#include <numeric>

std::optional<TLineCrossing> CrossingOf(const TPlaneLine& a, const TPlaneLine& b)
{
    const double ax = a.x2 - a.x1, ay = a.y2 - a.y1, bx = b.x2 - b.x1, by = b.y2 - b.y1;
    const double det = ax * by - ay * bx, x = b.x1 - a.x1, y = b.y1 - a.y1;
    if (det == 0) return {};
    return TLineCrossing{(x * by - y * bx) / det, (x * ay - y * ax) / det};
}

TLineGrid::TLineGrid(std::span<const TPlaneLine> lines)
{
    double right = -1e30, top = -1e30, length = 0;
    left = bottom = 1e30;
    for (const auto& line : lines) {
        left = std::min({left, line.x1, line.x2}), right = std::max({right, line.x1, line.x2});
        bottom = std::min({bottom, line.y1, line.y2}), top = std::max({top, line.y1, line.y2});
        length += std::abs(line.x2 - line.x1) + std::abs(line.y2 - line.y1);
    }
    // About a line a cell; larger ones when long lines would fill the memory.
    constexpr double cellsOfLine = 8, mostCells = 4e6;
    const double count = std::max(double(lines.size()), 1.0), width = std::max(right - left, 1e-3), height = std::max(top - bottom, 1e-3);
    const double cells = std::min(count, mostCells);
    size = std::max({std::sqrt(width * height / cells), width / cells, height / cells, length / count / cellsOfLine});
    columns = int(width / size) + 1;
    rows = int(height / size) + 1;

    firsts.assign(size_t(cellCount()) + 1, 0);
    for (const auto& line : lines) visitCells(line, [&](int cell) { return firsts[cell]++, false; });
    std::inclusive_scan(firsts.begin(), firsts.end(), firsts.begin());
    entries.resize(firsts.back());
    for (int i = int(lines.size()) - 1; i >= 0; i--)           // from behind, so that each cell lists them in order
        visitCells(lines[i], [&](int cell) { return entries[--firsts[cell]] = i, false; });
}

static int CellIndex(double offset, double size, int count) { return offset > 0 ? int(std::min(offset / size, double(count - 1))) : 0; }

int TLineGrid::column(double x) const { return CellIndex(x - left, size, columns); }
int TLineGrid::row(double y) const { return CellIndex(y - bottom, size, rows); }
int TLineGrid::cellAt(double x, double y) const { return row(y) * columns + column(x); }
