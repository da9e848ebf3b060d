#include "relief/levels.h"

#include "paths/crossing_marks.h"
#include "paths/path_optimisation.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/level_chooser.h"
#include "relief/work_files.h"
#include "store/layer_files.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"

namespace {

// A place on a contour: between a cell that reaches the level and its neighbour that doesn't.
struct TBorder {
    int row, column;
    int side;                                 // 0 right, 1 above, 2 left, 3 below
    bool operator==(const TBorder&) const = default;
};
constexpr int StepX[] = {1, 0, -1, 0}, StepY[] = {0, 1, 0, -1};

struct TLevelTracer {
    const TReliefGrid& grid;
    int level;

    int cell(int row, int column) const { return grid.contains(row, column) ? grid.at(row, column) : EmptyCell; }
    bool reaches(int row, int column) const { return cell(row, column) >= level; }

    // The border goes on with what reaches the level on its left. Cells that only touch at a corner are apart.
    TBorder next(TBorder at) const
    {
        const int ahead = (at.side + 1) % 4, row = at.row + StepY[ahead], column = at.column + StepX[ahead];
        if (!reaches(row, column)) return {at.row, at.column, ahead};
        if (!reaches(row + StepY[at.side], column + StepX[at.side])) return {row, column, at.side};
        return {row + StepY[at.side], column + StepX[at.side], (at.side + 3) % 4};
    }

    TVectorRecord pointAt(TBorder at, uint8_t kind) const
    {
        const int inside = cell(at.row, at.column), outside = cell(at.row + StepY[at.side], at.column + StepX[at.side]);
        const double part = outside <= EmptyCell ? 0.5 : (inside - level + 0.5) / (inside - outside);
        return {kind, float(XOfColumn(grid.header, at.column + part * StepX[at.side])), float(YOfRow(grid.header, at.row + part * StepY[at.side])), 0};
    }
};

TVectorArray CurvesAtChosenLevel()
{
    const auto level = ChooseRawLevel(0.5f, FlattenAbove);
    RedrawRelief();
    if (!level) return {};
    return TraceReliefLevel(LoadReliefGridAsWork(ReliefFileName), std::max<int>(CellOfRaw(*level), ReadCurrentReliefHeader().RawMin + 1));
}

void CurvesAtDistance()
{
    constexpr float mostLevels = 1000;
    const auto grid = LoadReliefGridAsWork(ReliefFileName);
    const float height = grid.header.ZFactor * float(grid.header.RawMax - grid.header.RawMin), least = std::max(height / mostLevels, 0.001f);
    float step = std::max(height / 10, least);
    if (AskNumber(4421, 70, step, Row::Number(least, 1000))) KeepLevelCurves(TraceReliefLevels(grid, step));
}

}  // namespace

TVectorArray TraceReliefLevel(const TReliefGrid& grid, int rawLevel)
{
    const TLevelTracer tracer{grid, std::max(rawLevel, LowestRaw)};
    std::vector<bool> passed(grid.cells.size());          // on its right side, which every contour has somewhere
    const auto placeOf = [&](int row, int column) { return size_t(row) * size_t(grid.columns()) + size_t(column); };
    TVectorArray contours;
    for (int row = 0; row < grid.rows(); row++) {
        const auto cells = grid.row(row);
        for (int column = 0; column < grid.columns(); column++) {
            if (cells[column] < tracer.level || tracer.reaches(row, column + 1) || passed[placeOf(row, column)]) continue;
            const TBorder start{row, column, 0};
            contours.push_back(tracer.pointAt(start, KindContour));
            auto at = start;
            do {
                at = tracer.next(at);
                if (at.side == 0) passed[placeOf(at.row, at.column)] = true;
                contours.push_back(tracer.pointAt(at, KindPoint));
            } while (at != start);
        }
    }
    auto curves = OptimisedPaths(contours, {.minRecords = 4, .tolerance = std::min(+grid.header.SpacingX, +grid.header.SpacingY) / 8});
    ReduceContourPoints(curves, grid.header.SpacingX, grid.header.SpacingY);
    return curves;
}

TVectorArray TraceReliefLevels(const TReliefGrid& grid, float step)
{
    const auto& h = grid.header;
    const double rawStep = std::max(double(step) / h.ZFactor, 1.0);
    const int levels = int((h.RawMax - h.RawMin + 0.5) / rawStep);
    TVectorArray curves;
    ProgressStartIfOn(levels);
    for (int i = 1; i <= levels; i++) {
        const int level = h.RawMin + int(std::lround(i * rawStep));
        for (const auto& r : TraceReliefLevel(grid, level)) curves.push_back({r.kind, r.x, r.y, HeightOfRaw(h, level)});
        ProgressUpdate(i);
        if (EscPressed()) return {};
    }
    ClearProgressBox();
    return curves;
}

void KeepLevelCurves(TVectorArray curves)
{
    if (curves.empty()) return;
    for (auto& r : curves) r.z = 0;
    ShowPoolVectors = true;
    TakeUndoSnapshot();
    if (AddFreeVectors(curves)) RedrawRelief();
}

void ReliefOutlineToVectors()
{
    if (RequireReliefCells()) KeepLevelCurves(CurvesAtChosenLevel());
}

void ReliefHeightPickLine()
{
    if (RequireReliefCells()) DrawVectors(CurvesAtChosenLevel(), ColorRed);
}

void LevelCurvesMenu()
{
    if (RequireReliefCells()) RunOperationMenu(UndimmedMenu(1471), {{4420, "RelKont", ReliefOutlineToVectors}, {4421, "RelHoehenLin", CurvesAtDistance}});
}
