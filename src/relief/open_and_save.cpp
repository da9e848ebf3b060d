#include "relief/open_and_save.h"

#include "relief/relief_drawing.h"
#include "relief/relief_formats.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "relief/size_commands.h"
#include "relief/work_files.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "ui/main_caption.h"
#include "ui/packed_relief.h"
#include "ui/widgets/operation_menu.h"
#include "ui/work_area.h"

namespace {

constexpr int TextNewRelief = 4428, TextSpacing = 441, TextDepth = 2911;
constexpr int ReliefsToOpen = 18, ReliefsToSave = 13;     // kinds of the file dialog

struct TNewRelief {
    TExtentsRecord area;
    float Spacing, Depth, ZOffset;

    float width() const { return area.max.x - area.min.x; }
    float height() const { return area.max.y - area.min.y; }
    int cellsOver(float length) const { return NearestWithin(length / std::max(Spacing, finestSpacing()), 1, MostCellsOfSide - 1) + 1; }

    // Finer cells than these wouldn't fit into a side, or into the memory.
    float finestSpacing() const
    {
        constexpr float mostCells = 2e8f;
        return std::ceil(std::max(std::max(width(), height()) / (MostCellsOfSide - 1), std::sqrt(width() * height() / mostCells)) * 1000) / 1000;
    }
};

TReliefGrid BlankRelief(const TNewRelief& wanted)
{
    const float spacing = std::max(wanted.Spacing, wanted.finestSpacing());
    ErrorCode = 0;
    return AllocReliefGrid(InitReliefHeader({.rows = wanted.cellsOver(wanted.height()), .columns = wanted.cellsOver(wanted.width()),
                                             .spacingX = spacing, .spacingY = spacing, .zFactor = ZStepForDepth(wanted.Depth),
                                             .originX = wanted.area.min.x, .originY = wanted.area.min.y, .zOffset = wanted.ZOffset}), 0);
}

// The spacing is proposed again next time.
bool AskNewRelief(TNewRelief& wanted)
{
    constexpr int textZOffset = 4429, textCells = 5800;
    const auto title = GetProgramText(TextNewRelief) + "  " + RealToText(0, 3, wanted.width()) + " x " + RealToText(0, 3, wanted.height()) + " mm";
    const float finest = wanted.finestSpacing(), spacing = std::max(wanted.Spacing, finest);
    struct T : TNewRelief { int columns = 0; } asked{wanted};
    asked.Spacing = spacing;
    const auto rowsOf = [&](T& now) -> std::vector<TSettingsRow<T>> {
        now.columns = now.cellsOver(now.width());
        const auto cells = [rows = now.cellsOver(now.height())](int columns) { return IntToText(columns) + " x " + IntToText(rows); };
        return {
            {TextSpacing, &T::Spacing, Row::Number(finest, std::max(std::min(now.width(), now.height()), spacing))},
            {textCells, &T::columns, Row::Picked(cells, {}, 13)},
            {TextDepth, &T::Depth, Row::Number(0.01f, 1000)},
            {textZOffset, &T::ZOffset, Row::Number(-1000, 1000)},
        };
    };
    if (!EditLinkedSettings<T>(asked, title, rowsOf, {.Picture = {"ReliefNeuBild", 125, 80}})) return Fail(ErrorAborted);
    wanted = asked;
    auto settings = GetParam(NewReliefBlock);
    settings.Spacing = wanted.Spacing;
    PutParam(NewReliefBlock, settings);
    return true;
}

std::string SaveReliefFileAs(std::string_view reliefFile)            // empty: cancelled, or it failed
{
    const auto file = AskReliefFile(ReliefsToSave, ".HRP", SaveAs);
    if (file.empty()) return "";
    const bool saved = ExtractFilePart(file, 'E') == ".HRP" ? WritePackedRelief(reliefFile, file) : CopyReliefFile(reliefFile, file);
    return saved ? file : "";
}

void SavePart(const std::optional<TCellRectangle>& cells)
{
    if (!cells) return;
    auto part = CropGrid(LoadReliefGridAsWork(ReliefFileName), *cells);
    if (part.rows() < 2 || part.columns() < 2) return ErrorBox(MessageNothingThere);
    if (SaveWorkGrid(part, ReliefScratchFile)) SaveReliefFileAs(ReliefScratchFile);
    DeleteFileIfThere(ReliefScratchFile);
}

// The box of the cells above the lowest height, with one cell of ground around them.
TCellRectangle CellsAboveGround()
{
    auto grid = LoadReliefGridAsWork(ReliefFileName);
    UpdateGridRange(grid);
    TCellRectangle box{grid.columns(), grid.rows(), -1, -1};
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++)
            if (grid.at(row, column) > grid.header.RawMin)
                box = {std::min(box.firstColumn, column - 1), std::min(box.firstRow, row - 1), std::max(box.lastColumn, column + 1), row + 1};
    return box;
}

}  // namespace

bool NewReliefCommand()
{
    auto settings = GetParam(NewReliefBlock);
    TNewRelief wanted{PlateExtents, settings.Spacing, settings.Depth, 0};
    if (!settings.WithoutDialog && !AskNewRelief(wanted)) return false;
    settings.Spacing = wanted.Spacing;
    settings.Depth = wanted.Depth;
    PutParam(NewReliefBlock, settings);
    if (auto grid = BlankRelief(wanted); !ReplaceRelief(grid)) return false;
    ZoomToRelief();
    return true;
}

TReliefGrid CreateNewRelief(const TExtents3D& box)
{
    TNewRelief wanted{FlatExtents(box), GetParam(NewReliefBlock).Spacing, std::max(box.max.z - box.min.z, 0.01f), box.min.z};
    return AskNewRelief(wanted) ? BlankRelief(wanted) : TReliefGrid();
}

void NewReliefSizeDialog()
{
    using T = TNewReliefSettings;
    auto settings = GetParam(NewReliefBlock);
    if (EditSettings(settings, TextNewRelief, {
        {TextSpacing, &T::Spacing, Row::Number(0.001f, 100)},
        {TextDepth, &T::Depth, Row::Number(0.01f, 1000)},
        {4430, &T::WithoutDialog, Row::YesNo()},
    }, {.Picture = {"ReliefNeuBild", 125, 80}})) PutParam(NewReliefBlock, settings);
}

std::string AskReliefFile(int kind, std::string_view extension, TFileDialogMode mode)
{
    auto file = RunFileDialog(ReliefFolder(), extension, kind, mode);
    if (!file.empty()) SetReliefFolder(file);
    return file;
}

bool LoadReliefFile(std::string_view file)
{
    auto grid = ReadReliefOrComplain(file);
    if (grid.empty()) return false;
    grid.header.Name = FileBaseName(file);
    if (!ReplaceRelief(grid)) return false;
    NoteReliefOf(ReliefInFile, file);
    DeleteTmrFilesWithRO();
    UpdateMainCaption();
    return true;
}

void OpenReliefFileNamed(std::string_view file)
{
    if (file.empty() || !LoadReliefFile(file)) return;
    ZoomToRelief();
    const bool knowsNoSize = UpperCaseGerman(ExtractFilePart(file, 'E')) == ".RLF";
    if (knowsNoSize) ScaleReliefCommand(ScaleToSize);
}

void OpenReliefFile() { OpenReliefFileNamed(AskReliefFile(ReliefsToOpen, "", OpenExisting)); }

bool SaveReliefAs()
{
    const auto file = RequireReliefCells() ? SaveReliefFileAs(ReliefFileName) : "";
    if (!file.empty()) NoteReliefOf(ReliefInFile, file);
    return !file.empty();
}

void ReliefSaveMenu()
{
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(1042), {
        {2224, "_RELIEFSPEICH16", [] { SaveReliefAs(); }},
        {4431, "RandKein", [] { SavePart(CellsAboveGround()); }},
        {4415, "Auszug", [] { SavePart(PickReliefCells()); }},
        {3343, "_ARBEITSRAHMEN", [] { SavePart(CellsOfBox(ReadCurrentReliefHeader(), PlateExtents)); }},
    });
}
