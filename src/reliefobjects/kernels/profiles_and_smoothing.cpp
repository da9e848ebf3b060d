#include "reliefobjects/kernels/profiles_and_smoothing.h"

#include "relief/dialog/panel.h"
#include "relief/parallel_rows.h"

namespace {

struct TProfilePoint { float x, y; };

std::vector<TProfilePoint> PointsBetweenEnds(int type)
{
    switch (type) {
    case TransitionStep: return {{0, 1}};
    case TransitionRadius:
        return {{0.013856f, 0.165896f}, {0.055043f, 0.327194f}, {0.122417f, 0.479425f}, {0.214112f, 0.618369f},
                {0.327588f, 0.740177f}, {0.459697f, 0.841471f}, {0.606781f, 0.919444f}, {0.764762f, 0.971937f}};
    case TransitionParabola:
        return {{0.1f, 0.19f}, {0.2f, 0.36f}, {0.3f, 0.51f}, {0.4f, 0.64f}, {0.5f, 0.75f},
                {0.6f, 0.84f}, {0.7f, 0.91f}, {0.8f, 0.96f}, {0.9f, 0.99f}};
    case TransitionCubic:
        return {{0.15085f, 0.028f}, {0.2768f, 0.104f}, {0.38295f, 0.216f}, {0.4744f, 0.352f}, {0.55625f, 0.5f},
                {0.6336f, 0.648f}, {0.71155f, 0.784f}, {0.7952f, 0.896f}, {0.88965f, 0.972f}};
    default: return {};
    }
}

// Weights of a cell's neighbours, by how many rows and columns they lie away.
struct TWeights {
    int rows = 0, columns = 0;
    std::vector<float> values;

    template <class TWeightAt>
    void fill(int rowCount, int columnCount, TWeightAt weightAt)
    {
        rows = rowCount;
        columns = columnCount;
        values.clear();
        for (int row = 0; row < rows; row++)
            for (int column = 0; column < columns; column++) values.push_back(weightAt(row, column));
    }
    float at(int row, int column) const { return values[std::abs(row) * columns + std::abs(column)]; }
};

// The means of the cells first to last of a row, which share their weights: one neighbour for all of them, then the next.
void WeightedMeans(const TReliefGrid& source, int row, int first, int last, const TWeights& weights, double factor, std::span<int16_t> target)
{
    const auto count = size_t(last - first + 1);
    std::vector<double> sums(count), totals(count);
    for (int r = std::max(row - weights.rows + 1, 0); r < std::min(row + weights.rows, source.rows()); r++) {
        const int16_t* cells = source.row(r).data();
        for (int offset = 1 - weights.columns; offset < weights.columns; offset++) {
            const double weight = weights.at(r - row, offset);
            const int from = std::max(first, -offset), to = weight == 0 ? -1 : std::min(last, source.columns() - 1 - offset);
            for (int column = from; column <= to; column++) {
                const double share = IsEmptyCell(cells[column + offset]) ? 0 : weight;
                sums[column - first] += share * cells[column + offset];
                totals[column - first] += share;
            }
        }
    }
    for (size_t i = 0; i < count; i++) target[first + i] = totals[i] > 0 ? CellOfRaw(sums[i] / totals[i] * factor) : EmptyCell;
}

// Calls visit(first, last) for each run of set cells that belong together.
template <class TTogether, class TVisit>
void ForEachRun(std::span<const int16_t> cells, TTogether together, TVisit visit)
{
    for (size_t first = 0, last = 0; first < cells.size(); first = ++last) {
        if (IsEmptyCell(cells[first])) continue;
        while (last + 1 < cells.size() && !IsEmptyCell(cells[last + 1]) && together(cells[first], cells[last + 1])) last++;
        visit(int(first), int(last));
    }
}

}  // namespace

TProfileTable BuildSectionProfile(int type, float extension, float widthFactor, float heightFactor)
{
    TVectorArray points{{KindContour, 0, 0, 0}};
    for (const auto& point : PointsBetweenEnds(type)) points.push_back({KindPoint, point.x, point.y, 0});
    points.push_back({KindPoint, 1, 1, 0});
    if (extension > 0) points.push_back({KindPoint, 1 + extension, 1, 0});
    return ResampleProfile(points, widthFactor, heightFactor);
}

void ScaleGridToHighest(TReliefGrid& grid, float height)
{
    const int16_t highest = grid.empty() ? EmptyCell : std::ranges::max(grid.cells);
    const double top = HeightOfRaw(grid.header, highest);
    if (IsEmptyCell(highest) || top == 0) return;
    for (auto& cell : grid.cells)
        if (!IsEmptyCell(cell)) cell = RawOfHeight(grid.header, HeightOfRaw(grid.header, cell) * height / top);
}

bool SmoothGridByProfile(TReliefGrid& grid, const TSmoothing& how)
{
    constexpr int widestReach = 1000;
    const double spacing = grid.header.SpacingX;
    const int reach = NearestWithin(how.radius / spacing, 1, widestReach);
    const auto profile = BuildShapeProfileTable(how.transition, 1, 0, how.radius);
    TWeights weights;
    weights.fill(reach, reach, [&](int row, int column) {
        const double fromRim = profile.length - std::hypot(row, column) * spacing;
        return fromRim < 0 ? 0 : ProfileHeightAt(profile, float(fromRim));
    });
    const auto source = grid;
    return ForEachRowWithProgress(grid.rows(), [&](int row) {
        ForEachRun(source.row(row), [](int16_t, int16_t) { return true; },
                   [&](int first, int last) { WeightedMeans(source, row, first, last, weights, how.factor, grid.row(row)); });
    });
}

bool SmoothReliefByMask(const TReliefGrid& relief, TReliefGrid& mask, const TSmoothing& how)
{
    constexpr double widestReach = 100, samplesToEdge = 1400;      // the window's corner is still within the table
    const auto header = relief.header;
    const double radius = std::min<double>(how.radius, widestReach * header.SpacingX);
    const auto profile = BuildShapeProfileTable(ShapeLevelFirst + how.transition, 1, 0);
    const auto strengths = mask;
    mask.header.ZFactor = header.ZFactor;
    return ForEachRowWithProgress(mask.rows(), [&](int row) {
        TWeights weights;
        ForEachRun(strengths.row(row), std::equal_to(), [&](int first, int last) {
            const double reach = strengths.at(row, first) * strengths.header.ZFactor * radius;
            const double rows = std::clamp(reach / header.SpacingY, 1.0, 10 * widestReach);
            const double columns = std::clamp(reach / header.SpacingX, 1.0, 10 * widestReach);
            weights.fill(int(std::nearbyint(rows)), int(std::nearbyint(columns)), [&](int r, int c) {
                const double dy = r / rows, dx = c / columns;
                return profile.samples[size_t(std::sqrt(dx * dx + dy * dy) * samplesToEdge + 0.5)];
            });
            WeightedMeans(relief, row, first, last, weights, how.factor, mask.row(row));
        });
    });
}
