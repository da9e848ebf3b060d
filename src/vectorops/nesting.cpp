#include "vectorops/nesting.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>

#include "paths/offset_clearing.h"
#include "paths/offset_engine.h"
#include "paths/path_check.h"
#include "paths/welding.h"
#include "services/whole_files.h"
#include "store/contour_preparation.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "vectorops/cursor_preview.h"
#include "vectorops/outline.h"

namespace {

constexpr int MostCells = 32768;              // along one side
constexpr float LargestClearance = 100;

// --- cells ---------------------------------------------------------------------------------------

struct TSpan { int first, last; };            // occupied cells of a row
using TRow = std::vector<TSpan>;              // from the left, none overlaps another
struct TNestGrid {
    int columns = 0;
    std::vector<TRow> rows;                   // from the bottom
};

int CellsAlong(float length, float cell) { return int(std::clamp(std::ceil(length / cell), 0.0f, MostCells + 1.0f)); }

TNestGrid EmptyGrid(float width, float height, float cell) { return {CellsAlong(width, cell), std::vector<TRow>(CellsAlong(height, cell))}; }

// Of closed contours whose box begins at the origin. A cell is occupied when they cover some of the line through its middle.
TNestGrid Rasterised(const TVectorArray& outline, const TExtentsRecord& box, float cell)
{
    auto grid = EmptyGrid(WidthOf(box), HeightOf(box), cell);
    std::vector<std::vector<double>> crossings(grid.rows.size());
    const auto firstRowAbove = [&](float y) { return size_t(std::clamp(std::ceil(double(y) / cell - 0.5), 0.0, double(crossings.size()))); };
    for (size_t i = 1; i < outline.size(); i++) {
        const auto &a = outline[i - 1], &b = outline[i];
        if (!DrawsLine(b)) continue;
        for (size_t row = firstRowAbove(std::min(+a.y, +b.y)), end = firstRowAbove(std::max(+a.y, +b.y)); row < end; row++)
            crossings[row].push_back(a.x + ((double(row) + 0.5) * cell - a.y) / (double(b.y) - a.y) * (double(b.x) - a.x));
    }
    const auto columnOf = [&](double x) { return std::clamp(int(x / cell), 0, grid.columns - 1); };
    for (size_t row = 0; row < crossings.size(); row++) {
        auto& spans = grid.rows[row];
        std::ranges::sort(crossings[row]);
        for (size_t i = 0; i + 1 < crossings[row].size(); i += 2) {
            const TSpan span{columnOf(crossings[row][i]), columnOf(crossings[row][i + 1])};
            if (!spans.empty() && span.first <= spans.back().last) spans.back().last = span.last;
            else spans.push_back(span);
        }
    }
    return grid;
}

struct TPlace { size_t row; int column; };

// How far a row of a part must go to the right at least; 0 when it lies free.
int WayPastObstacle(const TRow& plate, const TRow& part, int column)
{
    for (const auto& span : part) {
        const auto other = std::ranges::lower_bound(plate, span.first + column, {}, &TSpan::last);
        if (other != plate.end() && other->first <= span.last + column) return other->last + 1 - span.first - column;
    }
    return 0;
}

// While parts are placed, nothing becomes free: one like an earlier one can only lie farther on.
using TReachedPlaces = std::map<size_t, TPlace>;           // by the cells of a part
TPlace& ReachedBy(const TNestGrid& part, TReachedPlaces& reached)
{
    std::string cells = std::to_string(part.columns);
    for (const auto& row : part.rows) {
        cells.append(BytesOf(row));
        cells += '/';
    }
    return reached.try_emplace(std::hash<std::string>()(cells), TPlace{0, 0}).first->second;
}

std::optional<TPlace> FirstFit(const TNestGrid& plate, const TNestGrid& part, int columnStep, TPlace& reached)
{
    const size_t height = part.rows.size();
    size_t tested = 0;                        // the row that was in the way last is the likeliest to be again
    for (auto& [row, column] = reached; row + height < plate.rows.size(); row++, column = 0)
        while (column + part.columns < plate.columns) {
            int way = 0;
            for (size_t free = 0; way == 0; free++) {
                if (free == height) return reached;
                way = WayPastObstacle(plate.rows[row + tested], part.rows[tested], column);
                if (way == 0) tested = (tested + 1) % height;
            }
            column += (way + columnStep - 1) / columnStep * columnStep;
        }
    return {};
}

// By how much the rows of the plate get longer.
int64_t CostOf(const TNestGrid& plate, const TNestGrid& part, TPlace place)
{
    int64_t cost = 0;
    for (size_t i = 0; i < part.rows.size(); i++) {
        const auto& row = plate.rows[place.row + i];
        if (!part.rows[i].empty()) cost += std::max(part.rows[i].back().last + place.column - (row.empty() ? 0 : row.back().last), 0);
    }
    return cost;
}

void Occupy(TNestGrid& plate, const TNestGrid& part, TPlace place)
{
    for (size_t i = 0; i < part.rows.size(); i++) {
        auto& row = plate.rows[place.row + i];
        for (const auto& span : part.rows[i]) row.push_back({span.first + place.column, span.last + place.column});
        std::ranges::sort(row, {}, &TSpan::first);
    }
}

float UsedPercent(const TNestGrid& plate)
{
    size_t used = plate.rows.size();
    while (used > 0 && plate.rows[used - 1].empty()) used--;
    return used == 0 ? 100 : 100.0f * float(used) / float(plate.rows.size());
}

// --- one part ------------------------------------------------------------------------------------

// Closed contours that hold all of a part. Its holes stay free unless lines or marks lie in them.
TVectorArray CoveredArea(const TVectorArray& part)
{
    const auto [closed, open] = ClassifyContours(part);
    const auto area = WeldedContours(PrepareContours(closed, {.tolerance = 0.0001f}));           // an 8 may cross itself
    const TOutline outline(area);
    const auto isCovered = [&](const TVectorRecord& r) { return outline.contains(r.x, r.y) || outline.distance(r.x, r.y, 1) < 0.1; };
    if (!area.empty() && std::ranges::all_of(part, isCovered)) return area;

    constexpr float thickness = 0.01f;
    auto box = VectorArrayExtents(part);
    box.max = {KindBoxMax, box.max.x + thickness, box.max.y + thickness};
    return OutlineOf(box);
}

TVectorArray OutlineAround(const TVectorArray& part, float clearance)
{
    const TOffsetSettings settings{.side = OffsetRight, .limit = OffsetToleranceOfDistance(clearance), .roundingAngle = Radians(20)};
    const auto offsets = PrepareOffsets(CoveredArea(part), settings);
    return offsets ? ClearWithRetry(*offsets, clearance) : TVectorArray{};
}

struct TTrial {
    TPointTransform turn, toOrigin;
    TNestGrid grid;
    TPlace place;
    int64_t cost;
};

std::optional<TTrial> BestTrial(const TNestGrid& plate, const TVectorArray& outline, const TNestingParams& params, float cell, TReachedPlaces& reached)
{
    constexpr int turnsOfRotation[] = {1, 2, 4, 8, 12, 18, 36};
    const int turns = turnsOfRotation[std::clamp(+params.Rotation, 1, 7) - 1];
    std::optional<TTrial> best;
    for (int i = 0; i < turns; i++) {
        auto turned = outline;
        const TPointTransform turn{TurnPoints, float(i * 2 * Pi / turns), 0, outline[0].x, outline[0].y};
        TransformRecords(turn, turned);
        const auto box = VectorArrayExtents(turned);
        const TPointTransform toOrigin{MovePoints, -box.min.x, -box.min.y};
        TransformRecords(toOrigin, turned);
        auto grid = Rasterised(turned, box, cell);
        const auto place = FirstFit(plate, grid, std::clamp(+params.ColumnStep, 1, 4), ReachedBy(grid, reached));
        if (!place) continue;
        const int64_t cost = CostOf(plate, grid, *place);
        if (!best || cost < best->cost) best = {turn, toOrigin, std::move(grid), *place, cost};
    }
    return best;
}

// --- all parts -----------------------------------------------------------------------------------

float CellSize(const TExtentsRecord& plate, int fineness)
{
    constexpr float cellsAlongPlate[] = {500, 1000, 2000, 5000}, finest = 0.01f;
    const float cell = std::max(WidthOf(plate), HeightOf(plate)) / cellsAlongPlate[std::clamp(fineness, 1, 4) - 1];
    return std::max(RoundToDecimals(cell, 2), finest);
}

std::multimap<float, TVectorArray, std::greater<>> InNestingOrder(const std::vector<TVectorArray>& parts, int order)
{
    std::multimap<float, TVectorArray, std::greater<>> bySize;
    for (const auto& part : parts) {
        const auto box = VectorArrayExtents(part);
        bySize.emplace(order == WidestFirst ? WidthOf(box) : order == HighestFirst ? HeightOf(box) : WidthOf(box) * HeightOf(box), part);
    }
    return bySize;
}

std::nullopt_t Failed(int code)
{
    if (ErrorCode <= 0) ErrorCode = code;
    return std::nullopt;
}

// The factor is that of the area within the margins.
TExtentsRecord Resized(TExtentsRecord plate, const TNestingParams& params, float factor)
{
    const int growth = params.PlateGrowth;
    const float margins = 2 * params.Margin, change = (growth == PlateGrowsBothWays ? std::sqrt(factor) : factor) - 1;
    if (growth != PlateGrowsInY) plate.max.x += std::abs(WidthOf(plate) - margins) * change;
    if (growth != PlateGrowsInX) plate.max.y += std::abs(HeightOf(plate) - margins) * change;
    return plate;
}

}  // namespace

std::optional<TNestedParts> NestParts(const std::vector<TVectorArray>& parts, const TNestingParams& params, float toolRadius,
                                      const TExtentsRecord& plate, const TNestingView& view, bool trial)
{
    ErrorCode = 0;
    const float cell = CellSize(plate, params.Fineness), margin = params.Margin;
    const float clearance = 2 * std::max(toolRadius, 0.0f) + std::max(+params.Spacing, cell);
    if (clearance > LargestClearance) return Failed(ErrorNestingClearance);
    auto grid = EmptyGrid(WidthOf(plate) - 2 * margin, HeightOf(plate) - 2 * margin, cell);
    if (grid.columns > MostCells || grid.rows.size() > MostCells) return Failed(ErrorNestingGrid);

    TNestedParts nested{{}, plate};
    view.begins(plate, trial);
    int done = 0;
    TReachedPlaces reached;
    for (auto& [size, part] : InNestingOrder(parts, params.Order)) {
        const auto outline = OutlineAround(part, clearance);
        if (outline.size() < 3) return Failed(ErrorPartOutline);
        ProgressStartIfOn(int(parts.size()));  // the offset had a bar of its own
        ProgressUpdate(done++);
        if (EscPressed()) return {};
        const auto best = BestTrial(grid, outline, params, cell, reached);
        if (!best) {
            view.shows(part, false);
            return Failed(ErrorPartDoesntFit);
        }
        Occupy(grid, best->grid, best->place);
        const float x = plate.min.x + margin + float(best->place.column) * cell, y = plate.min.y + margin + float(best->place.row) * cell;
        TransformRecords(best->turn, part);
        TransformRecords({MovePoints, best->toOrigin.a + x, best->toOrigin.b + y}, part);
        view.shows(part, true);
        Append(nested.records, part);
    }
    nested.usedPercent = UsedPercent(grid);
    return nested;
}

std::optional<TNestedParts> NestWithPlateGrowth(const std::vector<TVectorArray>& parts, const TNestingParams& params, float toolRadius,
                                                const TExtentsRecord& first, const TNestingView& view)
{
    constexpr int mostTrials = 4;
    constexpr float growth = 1.25f, wellUsed = 90, aimedAt = 94;
    auto plate = first;
    auto coarse = params;
    coarse.Fineness = 1;
    coarse.ColumnStep = 3;
    std::optional<TNestedParts> smallest;     // that held all parts
    for (int trial = 0; trial < mostTrials; trial++) {
        auto nested = NestParts(parts, coarse, toolRadius, plate, view, true);
        if (!nested && ErrorCode != ErrorPartDoesntFit) return {};
        if (!nested && smallest) break;
        if (nested) smallest = nested;
        if (nested && nested->usedPercent >= wellUsed) break;
        plate = Resized(plate, params, nested ? nested->usedPercent / aimedAt : growth);
    }
    auto fine = NestParts(parts, params, toolRadius, smallest ? smallest->plate : plate, view);
    if (fine || !smallest || ErrorCode != ErrorPartDoesntFit) return fine;
    ErrorCode = 0;                            // finer cells needn't find the places that coarse ones did
    return smallest;
}
