#include "reliefobjects/kernels/cell_fill.h"

#include "relief/parallel_rows.h"
#include "relief/scan_lines.h"
#include "store/file_contents.h"

namespace {

constexpr double OnTheCell = 1e-4;            // of a spacing: what the floats of a place may miss it by

int FirstFrom(double cells, int count) { return NearestWithin(std::ceil(cells - OnTheCell), 0, count); }
int LastUpTo(double cells, int count) { return NearestWithin(std::floor(cells + OnTheCell), -1, count - 1); }

}  // namespace

bool FillInside(TReliefGrid& grid, std::span<const TVectorRecord> contours, const THeightAt& heightAt, int columnStep)
{
    const auto header = grid.header;
    std::vector<std::vector<TCellSpan>> rows;
    const bool scanned = ForEachSpanInside(header, contours, [&](const TCellSpan& span) {
        if (rows.empty() || rows.back().front().row != span.row) rows.emplace_back();
        rows.back().push_back(span);
    });
    return scanned && ForEachRowWithProgress(int(rows.size()), [&](int i) {
        for (const auto& span : rows[i])
            for (int column = span.first; column <= span.last; column++) {
                if (columnStep > 1 && column % columnStep != 0 && column > span.first + 1 && column < span.last - 1) continue;
                const auto height = heightAt(XOfColumn(header, column), YOfRow(header, span.row));
                if (height) RaiseCell(header, grid.at(span.row, column), *height);
            }
    });
}

TRowRange RowsBetween(const TReliefHeader& h, double bottom, double top)
{
    return {FirstFrom((bottom - h.OriginY) / h.SpacingY, h.Rows), LastUpTo((top - h.OriginY) / h.SpacingY, h.Rows)};
}

TColumnRange ColumnsBetween(const TReliefHeader& h, double left, double right)
{
    return {FirstFrom((left - h.OriginX) / h.SpacingX, h.Columns), LastUpTo((right - h.OriginX) / h.SpacingX, h.Columns)};
}

bool DrawShapes(const TReliefHeader& header, size_t count, const std::function<TRowRange(size_t)>& rowsOf,
                const std::function<void(size_t, TRowRange)>& draw)
{
    constexpr int bandRows = 4;
    std::vector<TRowRange> rows(count);
    std::vector<std::vector<uint32_t>> bands(header.Rows / bandRows + 1);
    for (size_t shape = 0; shape < count; shape++) {
        const auto range = rows[shape] = rowsOf(shape);
        if (range.bottom > range.top) continue;
        for (int band = range.bottom / bandRows; band <= range.top / bandRows; band++) bands[band].push_back(uint32_t(shape));
    }
    return ForEachRowWithProgress(int(bands.size()), [&](int band) {
        for (const auto shape : bands[band])
            draw(shape, {std::max(rows[shape].bottom, band * bandRows), std::min(rows[shape].top, band * bandRows + bandRows - 1)});
    });
}

std::vector<TVectorArray> SplitIntoPolylines(std::span<const TVectorRecord> records)
{
    std::vector<TVectorArray> polylines;
    for (const auto& r : records) {
        if (r.kind == KindContour || StartsGroupShape(r)) polylines.push_back({{KindContour, r.x, r.y, 0}});
        else if (r.kind == KindPenUp) polylines.push_back({{KindContour, r.x, r.y, r.z}});
        else if ((r.kind == KindPoint || r.kind == KindLine) && !polylines.empty()) polylines.back().push_back(r);
    }
    std::erase_if(polylines, [](const TVectorArray& points) { return points.size() < 2; });
    return polylines;
}
