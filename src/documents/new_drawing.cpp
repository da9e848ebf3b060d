#include "documents/new_drawing.h"

#include "paths/crossing_marks.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/work_file_names.h"
#include "shell/parameter_defaults.h"
#include "store/drawing_texts.h"
#include "store/export_settings.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/new_relief_settings.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/work_area.h"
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

void ResetLayerOrder()
{
    auto exportSettings = GetParam(ExportSettingsBlock);
    exportSettings.LayerOrder = "";
    PutParam(ExportSettingsBlock, exportSettings);
}

void EmptySelection()
{
    ClearSelection();
    ForgetCutPlaces();
    if (SelectionParked) CreateEmptyFile(ParkedFile);
}

void HideWorkFrame()
{
    ShowPlateFrame(false);
    StoreExtentsInParams();
}

void MovePlateToZero()
{
    constexpr int decimals = 3;               // as it is entered
    SetPlate({{0, 0, 0}, {0, RoundToDecimals(WidthOf(PlateExtents), decimals), RoundToDecimals(HeightOf(PlateExtents), decimals)}});
}

void ResetNewReliefSize()
{
    auto settings = GetParam(NewReliefBlock);
    settings.Depth = TNewReliefSettings{}.Depth;
    PutParam(NewReliefBlock, settings);
}

constexpr struct { int flag; void (*files)(); void (*settings)() = nullptr; } Resets[] = {
    {WorkCrossingMarks, nullptr, ForgetMarks},
    {WorkLayers, EmptyAllLayers, ResetTransformDialog},
    {WorkLayers, nullptr, BeginNewJob},
    {WorkLayers | WorkLayerWork, EmptyLayerWork, ResetLayerOrder},
    {WorkObjectProperties, [] { CreateEmptyFile(PropertyFile); }},
    {WorkSelection, EmptySelection},
    {WorkTexts, [] { DrawingTexts.reset(); }, StraightenTextDefaults},
    {WorkUndo, FreeUndoStores},
    {WorkGuideLines, nullptr, ResetGuideLines},
    {WorkFrame, [] { CreateEmptyFile(WorkFrameFile); }, HideWorkFrame},
    {WorkPathLayers3D, ClearWLayerFiles},
    {WorkReliefPathLayers, [] { for (int layer = 0; layer < PathLayerCount; layer++) DeleteFileIfThere(PLayerFileName(layer)); }},
    {WorkProjectExport, [] { DeleteFileIfThere("LG_LDP.TMP"); }},
    {WorkRelief, EmptyReliefFiles, ResetNewReliefSize},
    {WorkScanPicture, [] { CreateEmptyFile("Scan0.TMP"); }, ResetScanSettings},
    {WorkTools, nullptr, ResetLayerTools},
};

int Wanted(int flags) { return GetParam(GeneralBlock).ToolsWithDrawing ? flags : flags & ~WorkTools; }

}  // namespace

void BeginNewJob()
{
    LayerActive.fill(1);
    ResetJobSettings();
    MovePlateToZero();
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
