#include "relief/filters.h"

#include "relief/gap_filling.h"
#include "relief/level_chooser.h"
#include "relief/tool_compensation.h"
#include "relief/work_files.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/help_texts.h"
#include "ui/widgets/operation_menu.h"

namespace {

// Two means in a row weigh near cells more than far ones, and leave no squares.
void Smooth(TReliefGrid& grid, float radius)
{
    const int reach = NearestWithin(radius, 1, 100);
    MeanFilter(grid, (reach + 1) / 2);
    MeanFilter(grid, std::max(reach / 2, 1));
}

void Sharpen(TReliefGrid& grid, float strength)
{
    auto soft = grid;
    MeanFilter(soft, 2);
    for (size_t i = 0; i < grid.cells.size(); i++)
        if (auto& cell = grid.cells[i]; !IsEmptyCell(cell))
            cell = int16_t(NearestWithin(cell + double(strength) * (cell - soft.cells[i]), grid.header.RawMin, grid.header.RawMax));
}

// Middle heights move apart, the lowest and the highest stay.
void RaiseContrast(TReliefGrid& grid)
{
    const double lowest = grid.header.RawMin, range = std::max(grid.header.RawMax - lowest, 1.0);
    for (auto& cell : grid.cells) {
        const double part = (cell - lowest) / range;
        if (!IsEmptyCell(cell)) cell = CellOfRaw(lowest + range * part * part * (3 - 2 * part));
    }
}

void Filter(TReliefGrid& grid, TReliefFilter filter, const TFilterSettings& settings)
{
    constexpr int spike = 5;
    if (filter != FilterSpikes) RefineGreySteps(grid);
    switch (filter) {
    case FilterMean3: case FilterMean5: case FilterMean7: return MeanFilter(grid, filter - FilterMean3 + 1);
    case FilterMedian: return MedianFilterReliefGrid(grid);
    case FilterSpikes: return RemoveGridSpikes(grid, spike);
    case FilterGaps:
        FillReliefGridGaps(grid, grid.columns());
        return FillReliefGridColumnGaps(grid, grid.rows());
    case FilterSmooth: return Smooth(grid, settings.Radius);
    case FilterSharpen: return Sharpen(grid, settings.Sharpness);
    case FilterContrast: return RaiseContrast(grid);
    case FilterSteps: return RoundToSteps(grid, settings.Step);
    }
}

bool AskStrength(TReliefFilter filter, TFilterSettings& settings)
{
    using T = TFilterSettings;
    if (filter == FilterSmooth) return EditSettings(settings, 2163, {{3113, &T::Radius, Row::Number(1, 100, 0)}});
    if (filter == FilterSharpen) return EditSettings(settings, 4425, {{426, &T::Sharpness, Row::Number(0.1f, 10, 1)}});
    if (filter == FilterSteps) return EditSettings(settings, 3488, {{4414, &T::Step, Row::Number(0.001f, 100)}});
    return true;
}

// Between its cells it goes evenly from one to the next; beside them it is 0.
double HeightAt(const TFloatReliefGrid& grid, double x, double y)
{
    constexpr double edge = 0.5;              // of the outermost cells
    const auto& h = grid.header;
    const double column = (x - h.OriginX) / h.SpacingX, row = (y - h.OriginY) / h.SpacingY;
    if (column < -edge || row < -edge || column > grid.columns() - 1 + edge || row > grid.rows() - 1 + edge) return 0;
    const int left = std::max(int(column), 0), below = std::max(int(row), 0);
    const auto cell = [&](int up, int right) {
        const float height = grid.at(std::min(below + up, grid.rows() - 1), std::min(left + right, grid.columns() - 1));
        return IsEmptyCell(height) ? 0.0 : height;
    };
    const double across = std::max(column - left, 0.0), upwards = std::max(row - below, 0.0);
    return std::lerp(std::lerp(cell(0, 0), cell(0, 1), across), std::lerp(cell(1, 0), cell(1, 1), across), upwards);
}

void AddBackground(float ownFactor, float backgroundFactor)
{
    const auto background = ToFloatGrid(LoadReliefGridAsWork(BackgroundReliefFile));
    if (background.empty()) return;
    ChangeRelief([&](TReliefGrid& grid) {
        RefineGreySteps(grid);
        auto sum = ToFloatGrid(grid);
        for (int row = 0; row < sum.rows(); row++)
            for (int column = 0; column < sum.columns(); column++) {
                const double other = HeightAt(background, XOfColumn(sum.header, column), YOfRow(sum.header, row));
                if (auto& cell = sum.at(row, column); !IsEmptyCell(cell)) cell = float(ownFactor * cell + backgroundFactor * other);
            }
        UpdateGridRange(sum);
        const float offset = grid.header.ZOffset, farthest = std::max(std::abs(sum.header.HeightMin - offset), std::abs(sum.header.HeightMax - offset));
        grid = ToInt16Grid(sum, std::max(+grid.header.ZFactor, ZStepForDepth(farthest)), offset);
    });
}

}  // namespace

void MedianFilterReliefGrid(TReliefGrid& grid)
{
    if (ErrorCode > 0) return;
    const auto median = [](int16_t a, int16_t b, int16_t c) { return std::clamp(a, std::min(b, c), std::max(b, c)); };
    for (int row = 0; row < grid.rows(); row++) {
        const std::vector before(grid.row(row).begin(), grid.row(row).end());
        const bool inner = row > 0 && row < grid.rows() - 1;
        for (int column = 1; column < grid.columns() - 1; column++) {
            const int16_t along = median(before[column - 1], before[column], before[column + 1]);
            grid.at(row, column) = inner ? median(grid.at(row - 1, column), along, grid.at(row + 1, column)) : along;
        }
    }
}

void RoundToSteps(TReliefGrid& grid, float step)
{
    UpdateGridRange(grid);
    const double lowest = grid.header.RawMin, rawStep = std::max(double(step) / grid.header.ZFactor, 1.0);
    for (auto& cell : grid.cells)
        if (!IsEmptyCell(cell)) cell = CellOfRaw(lowest + std::round((cell - lowest) / rawStep) * rawStep);
}

void ApplyReliefFilter(TReliefFilter filter)
{
    ChangeRelief([=](TReliefGrid& grid) { Filter(grid, filter, GetParam(FilterBlock)); });
}

void AskAndApplyReliefFilter(TReliefFilter filter)
{
    auto settings = GetParam(FilterBlock);
    if (!AskStrength(filter, settings)) return;
    PutParam(FilterBlock, settings);
    ApplyReliefFilter(filter);
}

void ReliefFilterMenu()
{
    constexpr int helpTopic = 1741;
    const auto run = [](TReliefFilter filter) { return [=] { AskAndApplyReliefFilter(filter); }; };
    const auto mean = GetProgramText(4422);
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(1347), {
        {mean + " 3 x 3", "FilterMittel", run(FilterMean3)},
        {mean + " 5 x 5", "FilterMittel", run(FilterMean5)},
        {mean + " 7 x 7", "FilterMittel", run(FilterMean7)},
        {4423, "RelFiltern", run(FilterMedian)},
        {4424, "FilterSpitzen", run(FilterSpikes)},
        {1327, "FilterLuecken", run(FilterGaps)},
        {2163, "BAHNGLAE", run(FilterSmooth)},
        {4425, "FilterSchaerfe", run(FilterSharpen)},
        {4426, "FilterKontrast", run(FilterContrast)},
        {3488, "RelSchicht", run(FilterSteps)},
        {1154, "KHilfe", [] { ShowHelpTopic(helpTopic); }},
    });
}

void ReliefBlurTwoPass()
{
    if (!RequireReliefCells()) return;
    const auto level = ChooseRawLevel(0, FlattenBelow);
    if (!level) return RedrawRelief();
    const float height = HeightOfRaw(ReadCurrentReliefHeader(), *level);
    ChangeRelief([=](TReliefGrid& grid) {
        RefineGreySteps(grid);
        const int16_t raw = RawOfHeight(grid.header, height);
        auto soft = grid;
        for (auto& cell : soft.cells)
            if (!IsEmptyCell(cell)) cell = std::max(cell, raw);
        Smooth(soft, GetParam(FilterBlock).Radius);
        for (size_t i = 0; i < grid.cells.size(); i++)
            if (grid.cells[i] > raw) grid.cells[i] = soft.cells[i];
    });
}

void ReliefDifferenceMenu()
{
    if (!RequireReliefCells()) return;
    if (!ReliefFileHasData(BackgroundReliefFile)) return ErrorBox(MessageNothingThere);
    const auto own = GetProgramText(5822), other = GetProgramText(5823);
    RunOperationMenu(UndimmedMenu(4427), {
        {own + " - " + other, "RelSUB", [] { AddBackground(1, -1); }},
        {own + " + " + other, "RelADD", [] { AddBackground(1, 1); }},
        {"2*" + own + " - " + other, "FilterSchaerfe", [] { AddBackground(2, -1); }},
        {other + " -> " + own, "RelCopy", [] { ChangeRelief([](TReliefGrid& grid) { grid = LoadReliefGridAsWork(BackgroundReliefFile); }); }},
    });
}
