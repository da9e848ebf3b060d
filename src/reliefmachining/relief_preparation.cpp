#include "reliefmachining/relief_preparation.h"

#include <algorithm>
#include <cmath>

#include "paths/contours.h"
#include "relief/gap_filling.h"
#include "relief/heights_and_boxes.h"
#include "relief/relief_drawing.h"
#include "relief/relief_results.h"
#include "reliefmachining/projection.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/relief_path_settings.h"
#include "store/undo.h"
#include "ui/progress.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/choice_field.h"
#include "ui/work_area.h"

TReliefGrid LoadReliefFromItsTop()
{
    ErrorCode = 0;
    if (!RequireRelief()) return {};
    auto relief = LoadReliefGridAsWork(ReliefFileName);
    if (relief.empty()) return {};
    RefineGreySteps(relief);                  // and its range made true: depths from a top that isn't there would send the tool too deep
    return relief;
}

TReliefGrid LoadReliefToMachine()
{
    auto relief = LoadReliefFromItsTop();
    if (relief.empty() || !CheckProjectionBox(ReliefHeaderBox(relief.header, true))) return {};
    return relief;
}

TReliefGrid ReduceReliefGrid(const TReliefGrid& workGrid, int columnsInBlock, int rowsInBlock)
{
    constexpr int largestBlock = 50;
    const int across = std::clamp(columnsInBlock, 1, largestBlock), up = std::clamp(rowsInBlock, 1, largestBlock);
    auto header = workGrid.header;
    header.Columns = uint16_t((workGrid.columns() + across - 1) / across);
    header.Rows = uint16_t((workGrid.rows() + up - 1) / up);
    header.OriginX = float(XOfColumn(workGrid.header, (across - 1) / 2.0));
    header.OriginY = float(YOfRow(workGrid.header, (up - 1) / 2.0));
    header.SpacingX *= float(across);
    header.SpacingY *= float(up);
    header.Name = "reduziert mit rx=" + IntToText(across, 2) + " ry=" + IntToText(up, 2);
    auto reduced = AllocReliefGrid(header);
    if (reduced.empty()) return reduced;
    for (int row = 0; row < workGrid.rows(); row++)
        for (int column = 0; column < workGrid.columns(); column++) {
            auto& highest = reduced.at(row / up, column / across);
            highest = std::max(highest, workGrid.at(row, column));
        }
    UpdateGridRange(reduced);
    return reduced;
}

TReliefGrid ReduceReliefResolution(const TReliefGrid& workGrid, float cellSize)
{
    const auto factor = [&](float spacing, int count) {
        constexpr double cellsThatStay = 600;
        return int(std::clamp(double(cellSize / spacing), 0.0, std::nearbyint(count / cellsThatStay)));
    };
    const int across = factor(workGrid.header.SpacingX, workGrid.columns()), up = factor(workGrid.header.SpacingY, workGrid.rows());
    return across > 1 || up > 1 ? ReduceReliefGrid(workGrid, across, up) : workGrid;
}

TToolShape EnlargeToolByCell(TToolShape tool, const TReliefGrid& relief, const TReliefGrid& reduced)
{
    const float cells = reduced.cells.size() < relief.cells.size() ? 2 : 1, away = cells * std::max(+reduced.header.SpacingX, +reduced.header.SpacingY);
    tool.FrS += away;
    tool.SnR += away;
    return tool;
}

TReliefGrid CompensatedRelief(const TReliefGrid& workGrid, const TToolShape& tool)
{
    auto raised = DilateGridByTool(workGrid, tool, CompensateExact);
    if (raised.empty()) {
        ErrorCode = std::max<int>(ErrorCode, ErrorAborted);
        return raised;
    }
    for (auto& cell : raised.cells)           // a tool that slides off into empty cells stops at the floor
        if (!IsEmptyCell(cell)) cell = std::max(cell, int16_t(workGrid.header.RawMin));
    UpdateGridRange(raised);
    return raised;
}

bool PathDistanceUsable(float distance, const TReliefHeader& header)
{
    constexpr float smallest = 0.001f, mostPaths = 50000;
    const float side = std::max(header.Columns * header.SpacingX, header.Rows * header.SpacingY);
    if (distance >= smallest && side / distance <= mostPaths) return true;
    ErrorBox(MessageImpossible);
    return Fail(ErrorAborted);
}

TVectorArray FlatContours(const TVectorArray& records)
{
    TVectorArray flat;
    for (const auto& contour : SplitContours(records))
        for (const auto& point : contour) flat.push_back({&point == &contour[0] ? KindContour : KindPoint, point.x, point.y});
    return flat;
}

bool WriteReliefPathLayer(int layer, const TToolRecord& tool, std::span<const TVectorRecord> paths)
{
    constexpr float reliefOperation = 40;
    if (paths.empty()) return true;
    TVectorArray records;
    StartPathHeader(records, layer, tool, reliefOperation);
    Append(records, paths);
    FinishPathHeader(records, 0);
    RecordSource(records, MadeFromRelief);
    return WriteVectorFile(PLayerFileName(layer), records);
}

void ShowReliefPaths(const TVectorArray& paths)
{
    constexpr int pathColor = 13;
    RedrawRelief();                           // without what the engines drew on their way
    DrawVectors(paths, pathColor);
}

void BeginReliefMachining()
{
    ShowPlateWithRelief();
    StartWorkTimer();
    TakeUndoSnapshot(UndoReliefPaths);
    DeletePLayersFrom(0);
}

void EndReliefMachining(bool done, float depth)
{
    if (!done) DeletePLayersFrom(0);
    RestoreButtonBar();
    ClearProgressBox();
    if (!done) return ForgetReliefOf(PathsOfRelief);
    NoteReliefOf(PathsOfRelief);
    StoreMachinedDepth(depth);
    ShowWorkTime();
}

void StoreMachinedDepth(float depth)
{
    auto settings = GetParam(ReliefPathBlock);
    settings.MachinedDepth = depth;
    PutParam(ReliefPathBlock, settings);
}

void ShowPlateWithRelief() { RedrawToExtents("", PlateExtents, ModeRelief); }
