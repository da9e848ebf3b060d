#include "relief/scan_lines.h"

#include "relief/dialog/panel.h"
#include "relief/scaling_and_cropping.h"
#include "store/extents.h"
#include "ui/widgets/fields.h"
#include "ui/work_area.h"

namespace {

struct TEnd { double along, across; };        // along the scan line, and across it

bool Crosses(TEnd p, TEnd q, double line) { return (p.across < line) != (q.across < line); }
float CrossingAt(TEnd p, TEnd q, double line) { return float(p.along + (line - p.across) / (q.across - p.across) * (q.along - p.along)); }

TEnd InRow(const TVectorRecord& r) { return {r.x, r.y}; }

TCrossings Crossings(std::span<const TVectorRecord> outline, double line, double retryStep)
{
    constexpr int retries = 10;
    for (int retry = 0; retry <= retries; retry++, line -= retryStep) {
        TCrossings found;
        for (size_t i = 1; i < outline.size(); i++) {
            const TEnd p = InRow(outline[i - 1]), q = InRow(outline[i]);
            if (outline[i].kind == KindPoint && Crosses(p, q, line)) found.push_back(CrossingAt(p, q, line));
        }
        std::ranges::sort(found);
        if (found.size() % 2 == 0) return found;
    }
    return {};
}

TExtentsRecord BoxOfAll(std::span<const TVectorRecord> records)
{
    TExtentsRecord box;
    for (const auto& r : records) box = UnionExtents(box, {{KindBoxMin, r.x, r.y}, {KindBoxMax, r.x, r.y}});
    return box;
}

}  // namespace

TCrossings ScanlineCrossings(std::span<const TVectorRecord> outline, float y, float retryStep) { return Crossings(outline, y, retryStep); }

std::vector<TCrossings> CrossingsOfRows(const TReliefHeader& header, std::span<const TVectorRecord> outline)
{
    std::vector<TCrossings> rows(header.Rows);
    if (rows.empty()) return rows;
    for (size_t i = 1; i < outline.size(); i++) {
        if (outline[i].kind != KindPoint) continue;
        const TEnd p = InRow(outline[i - 1]), q = InRow(outline[i]);
        const int last = GridRowOfY(header, std::max(p.across, q.across));
        for (int row = std::max(GridRowOfY(header, std::min(p.across, q.across)) - 1, 0); row <= last; row++)
            if (const double y = ScanYOfRow(header, row); Crosses(p, q, y)) rows[row].push_back(CrossingAt(p, q, y));
    }
    for (int row = 0; row < header.Rows; row++) {
        auto& crossings = rows[row];
        std::ranges::sort(crossings);
        if (crossings.size() % 2 != 0) crossings = Crossings(outline, ScanYOfRow(header, row), header.SpacingY / 20);
    }
    return rows;
}

bool ForEachSpanInside(const TReliefHeader& header, std::span<const TVectorRecord> outline, const std::function<void(const TCellSpan&)>& visit)
{
    const auto rows = CrossingsOfRows(header, outline);
    const auto progress = StartPercentProgress(header.Rows - 1, 0);
    for (int row = header.Rows - 1; row >= 0; row--) {
        const auto& crossings = rows[row];
        if (crossings.empty()) continue;
        for (size_t i = crossings.size(); i >= 2; i -= 2) {
            const float left = crossings[i - 2], right = crossings[i - 1];
            const int first = NearestWithin((double(left) - header.OriginX) / header.SpacingX, 0, header.Columns);
            const int last = NearestWithin((double(right) - header.OriginX) / header.SpacingX, -1, header.Columns - 1);
            if (first <= last) visit({row, first, last, left, right});
        }
        StepPercentProgress(progress, row);
        if (EscPressed()) return false;
    }
    return true;
}

template <class TCell>
bool ScanRowsOfOutline(TGrid<TCell>& grid, std::span<const TVectorRecord> outline, TOutlineSide side, std::type_identity_t<TCell> value)
{
    std::vector<bool> inside(grid.cells.size());
    const bool scanned = ForEachSpanInside(grid.header, outline, [&](const TCellSpan& span) {
        std::fill_n(inside.begin() + span.row * grid.columns() + span.first, span.last - span.first + 1, true);
    });
    if (!scanned) return false;
    for (size_t i = 0; i < inside.size(); i++)
        if (inside[i] == (side == InsideOutline)) grid.cells[i] = value;
    return true;
}
template bool ScanRowsOfOutline(TReliefGrid&, std::span<const TVectorRecord>, TOutlineSide, int16_t);
template bool ScanRowsOfOutline(TFloatReliefGrid&, std::span<const TVectorRecord>, TOutlineSide, float);

void AppendFrameRectangle(TVectorArray& outline, TExtentsRecord& box, const TReliefHeader& header)
{
    constexpr float gap = 0.01f;
    auto plate = PlateExtents;
    plate.max.y += header.SpacingY;
    box = UnionExtents({{KindBoxMin, box.min.x - gap, box.min.y - gap}, {KindBoxMax, box.max.x + gap, box.max.y + gap}}, plate);
    outline.insert(outline.end(), {
        {KindContour, box.min.x, box.min.y, 0}, {KindPoint, box.max.x, box.min.y, 0}, {KindPoint, box.max.x, box.max.y, 0},
        {KindPoint, box.min.x, box.max.y, 0}, {KindPoint, box.min.x, box.min.y, 0},
    });
}

TExtentsRecord PointListBox(TVectorArray& records)
{
    for (auto& r : records)
        if (r.kind == KindPoint && r.z <= PenUpDepth) r.kind = KindContour;
    return records.size() < 2 ? TExtentsRecord{} : BoxOfAll(records);
}

void UnmarkLineRecords(TVectorArray& records)
{
    for (auto& r : records)
        if (r.kind == KindLine) r.kind = KindPoint;
}

TReliefGrid CutGridToContours(const TReliefGrid& workGrid, std::span<const TVectorRecord> outline)
{
    auto part = CropGrid(workGrid, CellsOfBox(workGrid.header, BoxOfAll(outline)));
    if (!ScanRowsOfOutline(part, outline, OutsideOutline, EmptyCell)) return {};
    UpdateGridRange(part);
    return part;
}
