#include "documents/new_drawing.h"

#include "documents/output_judge.h"
#include "edit/path_collection.h"
#include "paths/cut_out_settings.h"
#include "paths/milling_params.h"
#include "platform/files.h"
#include "relief/relief_results.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "shell/parameter_defaults.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "store/layer_names.h"
#include "store/new_relief_settings.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "tools/tool_list.h"
#include "ui/main_window.h"
#include "ui/widgets/calculator.h"
#include "ui/work_area.h"
#include "vectorops/copies.h"
#include "vectorops/layout_files.h"
#include "vectorops/transform_dialog.h"

namespace {

void EmptyAllLayers()
{
    for (int layer = 0; layer < LayerCount; layer++)
        if (layer <= HighestLayer || FileThere(LayerFileName(layer))) EmptyLayer(layer);
    ResetCamOperations();
}

void EmptyLayerWork()
{
    DeleteTmrFilesWithRO();
    CreateEmptyFile("RCStege.TMP");
}

void EmptyReliefFiles()
{
    CreateEmptyFile("RELAR0.TMR");
    for (const auto* name : {"RELAR1.TMR", "RELAR0.BAK", "RELAR1.BAK", "Hintergr.TMH"}) DeleteFileIfThere(name);
    if (!SelectionParked) CreateEmptyFile(ParkedFile);     // else elements of the drawing wait there
    DeleteTmrFilesWithRO();
    DeleteReliefUndoFiles();
}

void EndStayOfTools()
{
    auto general = GetParam(GeneralBlock);
    if (general.ToolsStay) ResetReliefTools();             // they were chosen in its list
    general.ToolsStay = 0;
    PutParam(GeneralBlock, general);
}

void ResetMilling()
{
    auto milling = GetParam(MillingBlock);
    milling.Allowance = 0, milling.MachiningSide = SideRaised, milling.ToolIsChosen = 'N';
    PutParam(MillingBlock, milling);
}

void EmptySelection()
{
    ClearSelection();
    ForgetCutPlaces();
    if (SelectionParked) CreateEmptyFile(ParkedFile);
}

void HideWorkFrame()
{
    auto settings = GetParam(ViewBlock);
    settings.Plate.min.kind = PlateExtents.min.kind = KindEmpty;
    PutParam(ViewBlock, settings);
}

void MovePlateToZero()
{
    constexpr int decimals = 3;               // as it is entered
    PlateExtents.max = {PlateExtents.max.kind, RoundToDecimals(WidthOf(PlateExtents), decimals), RoundToDecimals(HeightOf(PlateExtents), decimals)};
    PlateExtents.min = {PlateExtents.min.kind, 0, 0};
    StoreExtentsInParams();
}

// What was chosen in the list of the drawing before means another tool in the next one's.
void ResetTools()
{
    EndStayOfTools();
    BeginToolList();
    auto milling = GetParam(MillingBlock);
    milling.ToolNumber = TContourMillingParams{}.ToolNumber;
    PutParam(MillingBlock, milling);
    auto holes = GetParam(CutOutBlock);
    holes.Tool = TCutOutParams{}.Tool, holes.ToolIsChosen = 'N';
    PutParam(CutOutBlock, holes);
    ResetStampTools();
}

void ResetJobSettings()
{
    PutJobSettings({});
    NoteToolsBeforeJob();
    ResetMilling();
    ResetStampForm();
    MovePlateToZero();
    LayerActive.fill(1);
}

void EndJobFiles()
{
    ForgetReliefOf(ReliefMilled);
    if (FileByteSize(ReliefFileName) > 0) NoteReliefOf(ReliefOfJobBefore);
    for (const auto file : {StampedFile, StampsGoneOut, LayerNamesFile}) DeleteFileIfThere(file);
    for (const auto family : {PathLayers3D, ReliefPathLayers}) NotePathsTaken(family);         // none wait for the next output
}

void ResetNewReliefSize()
{
    auto settings = GetParam(NewReliefBlock);
    settings.Depth = TNewReliefSettings{}.Depth;
    PutParam(NewReliefBlock, settings);
}

constexpr struct { int flag; void (*files)(); void (*settings)() = nullptr; } Resets[] = {
    {WorkCrossingMarks, nullptr, ResetCrossingMarks},
    {WorkLayers, EmptyAllLayers, ResetTransformDialog},
    {WorkLayers, nullptr, ForgetCopied},
    {WorkLayers, nullptr, ResetJobSettings},
    {WorkLayers | WorkLayerWork, EmptyLayerWork},
    {WorkObjectProperties, [] { CreateEmptyFile(PropertyFile); }},
    {WorkSelection, EmptySelection},
    {WorkTexts, [] { DrawingTexts.reset(); }, StraightenTextDefaults},
    {WorkUndo, FreeUndoStores},
    {WorkGuideLines, nullptr, ResetGuideLines},
    {WorkFrame, [] { CreateEmptyFile(WorkFrameFile); }, HideWorkFrame},
    {WorkPathLayers3D, ClearWLayerFiles},
    {WorkReliefPathLayers, [] { for (int layer = 0; layer < 16; layer++) DeleteFileIfThere(PLayerFileName(layer)); }},
    {WorkProjectExport, [] { DeleteFileIfThere("LG_LDP.TMP"); }},
    {WorkRelief, EmptyReliefFiles, ResetNewReliefSize},
    {WorkScanPicture, [] { CreateEmptyFile("Scan0.TMP"); }, ResetScanSettings},
    {WorkTools, nullptr, ResetTools},
    {WorkLayers, EndJobFiles},                // of a relief that stays
};

int Wanted(int flags) { return GetParam(GeneralBlock).ToolsWithDrawing ? flags : flags & ~WorkTools; }

}  // namespace

void BeginNewJob()
{
    ResetJobSettings();
    EndJobFiles();
}

void ResetWorkSettings(int flags)
{
    for (const auto& part : Resets)
        if (part.settings && (Wanted(flags) & part.flag)) part.settings();
    ResetLayerMachiningSettings();
    PutParam(DrawingNameBlock, "", 1);
}

void EmptyWorkFiles(int flags)
{
    for (const auto& part : Resets)
        if (part.files && (flags & part.flag)) part.files();
    DrawingTexts.readAgain();
}

void ResetWorkFiles(int flags)
{
    if (Wanted(flags) == 0) return;
    PutParam(DrawingNameBlock, "", 1);
    KeepParams();                             // what a crash leaves of the drawing must not be saved under its name
    EmptyWorkFiles(flags);
    ResetWorkSettings(flags);
    RedrawToExtents(CurrentLayerFile(), PlateExtents, ModeDrawing);
    UpdateMainCaption();
    SaveParamFile();
}
