#include "relief/gap_filling.h"

#include "relief/parallel_rows.h"
#include "services/logged_files.h"

namespace {

// Along count cells that lie a stride apart.
template <class TCell>
void FillGapsOfLine(TCell* cells, int count, ptrdiff_t stride, int longestGap)
{
    for (int i = 0, lastSet = -1; i < count; i++) {
        if (IsEmptyCell(cells[i * stride])) continue;
        if (lastSet >= 0 && i - lastSet - 1 <= longestGap)
            for (int k = lastSet + 1; k < i; k++) {
                const double height = std::lerp(double(cells[lastSet * stride]), double(cells[i * stride]), double(k - lastSet) / (i - lastSet));
                cells[k * stride] = std::is_same_v<TCell, float> ? TCell(height) : TCell(CellOfRaw(height));
            }
        lastSet = i;
    }
}

struct TMean {
    double sum = 0, weight = 0;
    void add(int16_t cell, double share = 1)
    {
        if (IsEmptyCell(cell)) return;
        sum += cell * share;
        weight += share;
    }
    int16_t cell() const { return weight > 1e-9 ? CellOfRaw(sum / weight) : EmptyCell; }
};

// The source cells that a new one is made of, along one axis. The new one lies at its place among the old ones.
struct TShare { int cell; double weight; };
std::vector<TShare> SharesOf(double place, double width, int cells)
{
    const double from = place - std::max(width, 1.0) / 2, to = place + std::max(width, 1.0) / 2;
    std::vector<TShare> shares;
    for (int cell = int(std::floor(from + 0.5)); cell - 0.5 < to; cell++)
        shares.push_back({std::clamp(cell, 0, cells - 1), std::min(to, cell + 0.5) - std::max(from, cell - 0.5)});
    return shares;
}

}  // namespace

template <class TCell>
void FillReliefGridGaps(TGrid<TCell>& grid, int longestGap)
{
    if (ErrorCode > 0) return;
    for (int row = 0; row < grid.rows(); row++) FillGapsOfLine(grid.row(row).data(), grid.columns(), 1, longestGap);
}

template <class TCell>
void FillReliefGridColumnGaps(TGrid<TCell>& grid, int longestGap)
{
    if (ErrorCode > 0) return;
    for (int column = 0; column < grid.columns(); column++) FillGapsOfLine(&grid.at(0, column), grid.rows(), grid.columns(), longestGap);
}

template void FillReliefGridGaps(TReliefGrid&, int);
template void FillReliefGridGaps(TFloatReliefGrid&, int);
template void FillReliefGridColumnGaps(TReliefGrid&, int);
template void FillReliefGridColumnGaps(TFloatReliefGrid&, int);

void SmoothReliefGrid3(TReliefGrid& grid)
{
    if (ErrorCode > 0) return;
    for (int column = 1; column < grid.columns() - 1; column++) FillGapsOfLine(&grid.at(0, column), grid.rows(), grid.columns(), 1);
}

void SmoothReliefGrid7(TReliefGrid& grid, int strength) { MeanFilter(grid, std::min(strength, 3)); }

void MeanFilter(TReliefGrid& grid, int reach)
{
    if (ErrorCode > 0 || reach < 1) return;
    const TReliefGrid source = grid;
    ForEachRow(grid.rows(), [&](int row) {
        std::vector<TMean> before(size_t(grid.columns()) + 1);         // all columns of the window's rows left of each
        for (int r = std::max(row - reach, 0); r <= std::min(row + reach, grid.rows() - 1); r++)
            for (int column = 0; column < grid.columns(); column++) before[column + 1].add(source.at(r, column));
        for (size_t i = 1; i < before.size(); i++) before[i] = {before[i].sum + before[i - 1].sum, before[i].weight + before[i - 1].weight};
        for (int column = 0; column < grid.columns(); column++) {
            const TMean &from = before[std::max(column - reach, 0)], &to = before[std::min(column + reach + 1, grid.columns())];
            if (!IsEmptyCell(source.at(row, column))) grid.at(row, column) = TMean{to.sum - from.sum, to.weight - from.weight}.cell();
        }
    });
}

void ResampleRelief(TReliefGrid& grid, float factor)
{
    if (ErrorCode > 0 || grid.empty() || !(factor > 0)) return;
    if (double(std::max(grid.rows(), grid.columns())) * factor > UINT16_MAX) return void(Fail(ErrorReliefMemory));
    auto header = grid.header;
    header.Rows = uint16_t(NearestWithin(double(grid.rows()) * factor, 2, UINT16_MAX));
    header.Columns = uint16_t(NearestWithin(double(grid.columns()) * factor, 2, UINT16_MAX));
    header.SpacingX /= factor;
    header.SpacingY /= factor;
    auto result = AllocReliefGrid(header);
    if (result.empty()) return;
    const double width = 1.0 / factor;
    std::vector<std::vector<TShare>> across;
    for (int column = 0; column < result.columns(); column++) across.push_back(SharesOf(column * width, width, grid.columns()));
    ForEachRow(result.rows(), [&](int row) {
        const auto up = SharesOf(row * width, width, grid.rows());
        for (int column = 0; column < result.columns(); column++) {
            TMean mean;
            for (const auto& r : up)
                for (const auto& c : across[column]) mean.add(grid.at(r.cell, c.cell), r.weight * c.weight);
            result.at(row, column) = mean.cell();
        }
    });
    grid = std::move(result);
}

void RefineGreySteps(TReliefGrid& grid)
{
    constexpr int mostGreys = 256;
    constexpr float usualDepth = 50;          // heights up to that must still fit, for what is combined with it later
    UpdateGridRange(grid);
    auto& h = grid.header;
    const float farthest = h.ZFactor * float(std::max(std::abs(h.RawMin), std::abs(h.RawMax)));
    const int finer = int(h.ZFactor / ZStepForDepth(std::max(2 * farthest, usualDepth)) + 0.01f);
    if (h.RawMax - h.RawMin >= mostGreys || finer < 2) return;
    for (auto& cell : grid.cells)
        if (!IsEmptyCell(cell)) cell = int16_t(cell * finer);
    h.ZFactor /= float(finer);
    UpdateGridRange(grid);
}
