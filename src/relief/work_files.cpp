#include "relief/work_files.h"

#include <array>
#include <utility>

#include "relief/heights_and_boxes.h"
#include "relief/relief_drawing.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

static constexpr int TextUndo = 1329;

void MakeReliefUndo() { RenameIfThere(ReliefFileName, ReliefUndoFile); }

void RevertReliefFromUndo()
{
    if (ReliefFileHasData(ReliefUndoFile)) RenameIfThere(ReliefUndoFile, ReliefFileName);
    EnsureFile(ReliefFileName);
}

void StepInReliefHistory(bool redo)
{
    const auto corners = [] { return std::array{PlateExtents.min.x, PlateExtents.min.y, PlateExtents.max.x, PlateExtents.max.y}; };
    const auto plate = corners();
    const auto relief = ReadCurrentReliefHeader();
    RestoreUndoSnapshot(redo);
    if (corners() != plate) RedrawToExtents("", PlateExtents, ModeRelief);
    else if (!SamePlace(relief, ReadCurrentReliefHeader())) ZoomToRelief();
    else RedrawRelief();
}

void UndoRelief()
{
    if (AskYesNo(GetProgramText(TextUndo) + "?")) StepInReliefHistory(false);
}

bool BackupRelief()
{
    EnsureFile(ReliefFileName);
    if (CopyReliefFile(ReliefFileName, ReliefBackupFile)) return true;
    DeleteFileIfThere(ReliefBackupFile);                   // an older one must never come back in the relief's place
    return false;
}

void MoveReliefToBackup()
{
    EnsureFile(ReliefFileName);
    RenameIfThere(ReliefFileName, ReliefBackupFile);
}

void RestoreRelief() { RenameIfThere(ReliefBackupFile, ReliefFileName); }

bool CreateFilledRelief(const TReliefHeader& header, int16_t value)
{
    ErrorCode = 0;
    const auto grid = AllocReliefGrid(header, value);
    return ErrorCode == 0 && SaveReliefGrid(grid, ReliefFileName, false);
}

TReliefHeader ReliefHeaderOverBox(const TExtents3D& box, float pixelsOfCell)
{
    constexpr float mostCells = 16e6f;        // however far the view is zoomed into the box
    const float width = box.max.x - box.min.x, depth = box.max.y - box.min.y, height = box.max.z - box.min.z;
    const float spacing = std::max({pixelsOfCell / std::min(ScaleX, ScaleY), std::max(width, depth) / (MostCellsOfSide - 1),
                                    std::sqrt(width * depth / mostCells)});
    const float zFactor = ZStepForDepth(2 * height);
    const auto cells = [&](float length) { return NearestWithin(length / spacing, 1, MostCellsOfSide - 1) + 1; };
    return InitReliefHeader({.rows = cells(depth), .columns = cells(width), .rawMax = CellOfRaw(height / zFactor), .spacingX = spacing,
                             .spacingY = spacing, .zFactor = zFactor, .originX = box.min.x, .originY = box.min.y});
}

bool CopyReliefFile(std::string_view source, std::string_view target)
{
    if (CopyFileBytes(source, target)) return true;
    ErrorBox(MessageShortWrite);
    return Fail(ErrorAborted);
}

void SaveReliefBackground()
{
    if (RequireReliefCells()) CopyReliefFile(ReliefFileName, BackgroundReliefFile);
}

bool RequireReliefCells()
{
    if (ReliefFileHasData(ReliefFileName)) return true;
    ErrorBoxText(ActiveModule == ModuleRasterPhoto ? TextLines({MessageNothingThere, 5108}) : TextLines({MessageNothingThere, 6128, 6129}));
    return false;
}

static bool TakeReliefsPlace(std::string_view coming, std::vector<TFileContent> along)
{
    ErrorCode = 0;                            // what undo couldn't keep doesn't count here
    const bool alone = along.empty();
    if (!alone) along.push_back({std::string(ReliefFileName), ReadWholeFile(coming)});
    const bool done = alone ? RenameFileLogged(coming, ReliefFileName) : ErrorCode == 0 && ReplaceFiles(along);
    DeleteFileIfThere(coming);
    if (!done) RevertReliefFromUndo();
    return done;
}

bool ReplaceRelief(TReliefGrid& grid, const std::optional<TExtentsRecord>& plate, std::vector<TFileContent> along)
{
    constexpr std::string_view coming = "RELAR2.TMR";      // whole on the disk before anything else is touched
    if (ErrorCode > 0 || grid.empty() || !SaveWorkGrid(grid, coming)) return false;
    EnsureFile(ReliefFileName);
    TakeUndoSnapshot(plate ? UndoReliefFile | UndoPlate : UndoReliefFile);
    MakeReliefUndo();
    if (!TakeReliefsPlace(coming, std::move(along))) return false;
    if (plate) SetPlate(*plate);
    return true;
}

bool ChangeRelief(const std::function<void(TReliefGrid&)>& change, const std::optional<TExtentsRecord>& plate, std::vector<TFileContent> along)
{
    if (!RequireReliefCells()) return false;
    ErrorCode = 0;
    auto grid = LoadReliefGridAsWork(ReliefFileName);
    if (grid.empty()) return false;
    UpdateGridRange(grid);
    change(grid);
    if (!ReplaceRelief(grid, plate, std::move(along))) return false;
    RedrawRelief();
    return true;
}
