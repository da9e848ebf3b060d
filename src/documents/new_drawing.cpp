#include "documents/new_drawing.h"

#include "platform/files.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "shell/parameter_defaults.h"
#include "store/drawing_texts.h"
#include "store/export_settings.h"
#include "store/layer_choice.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "ui/main_window.h"
#include "ui/widgets/calculator.h"
#include "ui/work_area.h"
#include "vectorops/transform_dialog.h"

namespace {

void EmptyAllLayers()
{
    for (int layer = 0; layer <= HighestLayer; layer++) EmptyLayer(layer);
}

void ResetLayerWork()
{
    DeleteTmrFilesWithRO();
    auto exportSettings = GetParam<TExportSettings>(ExportSettingsBlock);
    exportSettings.LayerOrder = "";
    PutParam(ExportSettingsBlock, exportSettings);
    ResetCamOperations();
    CreateEmptyFile("RCStege.TMP");
}

void ResetWorkFrame()
{
    CreateEmptyFile("RAHMEN.TMP");
    auto settings = GetParam<TViewSettings>(ViewBlock);
    settings.Plate.min.kind = PlateExtents.min.kind = 0;  // not shown
    PutParam(ViewBlock, settings);
}

void ResetReliefFiles()
{
    CreateEmptyFile("RELAR0.TMR");
    for (const auto* name : {"RELAR1.TMR", "RELAR0.BAK", "RELAR1.BAK", "Hintergr.TMH"}) DeleteFileIfThere(name);
    CreateEmptyFile("VekArZw.TMP");
    DeleteTmrFilesWithRO();
    const float newReliefSize = 50;
    PutParam(NewReliefBlock, &newReliefSize, sizeof newReliefSize);
}

constexpr struct { int flag; void (*reset)(); } Resets[] = {
    {WorkCrossingMarks, ResetCrossingMarks},
    {WorkLayers, EmptyAllLayers},
    {WorkLayers, ResetTransformDialog},
    {WorkLayers | WorkLayerWork, ResetLayerWork},
    {WorkObjectProperties, [] { CreateEmptyFile("EIGENSCH.TMP"); }},
    {WorkSelection, ClearSelection},
    {WorkTexts, [] { DrawingTexts.reset(); }},
    {WorkUndo, FreeUndoStores},
    {WorkGuideLines, ResetGuideLines},
    {WorkFrame, ResetWorkFrame},
    {WorkPathLayers3D, ClearWLayerFiles},
    {WorkReliefPathLayers, [] { for (int layer = 0; layer < 16; layer++) DeleteFileIfThere(PLayerFileName(layer)); }},
    {WorkProjectExport, [] { DeleteFileIfThere("LG_LDP.TMP"); }},
    {WorkRelief, ResetReliefFiles},
    {WorkScanPicture, [] { CreateEmptyFile("Scan0.TMP"); ResetScanSettings(); }},
    {WorkTools, ResetLayerTools},
};

}  // namespace

void EmptyWorkFiles(int flags)
{
    if (!GetParam<TGeneralSettings>(GeneralBlock).ToolsWithDrawing) flags &= ~WorkTools;
    if (flags == 0) return;
    for (const auto& part : Resets)
        if (flags & part.flag) part.reset();
    ResetLayerMachiningSettings();
    PutParam(DrawingNameBlock, "", 1);
    DrawingTexts.readAgain();
}

void ResetWorkFiles(int flags)
{
    if (flags == 0) return;
    EmptyWorkFiles(flags);
    RedrawToExtents(CurrentLayerFile(), PlateExtents, ModeDrawing);
    UpdateMainCaption();
    SaveParamFile();
}
