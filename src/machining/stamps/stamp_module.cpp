#include "machining/stamps/stamp_module.h"

#include <algorithm>

#include "documents/output_judge.h"
#include "edit/path_collection.h"
#include "edit/path_view_3d.h"
#include "formats/import_export.h"
#include "formats/profile_depths.h"
#include "machining/stamps/profile_stamp.h"
#include "machining/stamps/special_tool.h"
#include "machining/stamps/stamp_contours.h"
#include "machining/stamps/stamp_layer_choice.h"
#include "machining/stamps/stamp_passes.h"
#include "paths/layer_depths.h"
#include "paths/stamp_layers.h"
#include "post/output_files.h"
#include "relief/relief_drawing.h"
#include "relief/relief_to_picture.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/depth_display.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/operation_menu.h"
#include "ui/work_area.h"
#include "vectorops/copies.h"

namespace {

void Redraw() { RedrawView(StampSourceFile, ModeStampPaths); }

void ShowStampScreen() { RestoreMainScreenPicture(StampPage, "M3-Stempel.gif"); }

bool HasPaths()
{
    if (AnyLayerFileUsed(PathLayers3D)) return true;
    ErrorBox(MessageNothingThere);
    return false;
}

// --- the layer ------------------------------------------------------------------------------------

void StampLayerInfo()
{
    const auto found = SelectionStatistics(ReadVectorFile(StampSourceFile));
    ShowInfoPairs({
        {GetProgramText(4551), std::to_string(CurrentLayer)},
        {GetProgramText(4552), std::to_string(found.records)},
        {GetProgramText(1931), std::to_string(found.closed)},
        {GetProgramText(2755), std::to_string(found.open) + (found.open > 0 ? " !" : "")},
    });
    if (found.open > 0) AlertSound();
}

void StampLoadLayer()
{
    LoadStampSource();
    RedrawToExtents(StampSourceFile, UnionExtents(ScanExtentsXY(StampSourceFile), PlateExtents), ModeStampPaths);
    if (FileContentFlags(StampSourceFile, ContentPaths | ContentLines | ContentPathHeads)) InfoBox(TextLines({MessageImpossible, 1082}));
    StampLayerInfo();
}

void StampChooseLayer(void (*choose)())
{
    const int before = CurrentLayer;
    choose();
    if (CurrentLayer == before) return;
    UpdateLayerButtons();
    StampLoadLayer();
}

// --- the paths ------------------------------------------------------------------------------------

void ShowPathsIn3D(int mode)
{
    if (!HasPaths()) return;
    ShowPaths3D(ViewWLayers | mode);
    GraphicMode = ModeStampPaths;
}

void StampViewMenu()
{
    constexpr int asTracksUntilLeft = 4 + 32;
    if (!HasPaths()) return;
    ActiveModule = ModulePathSelection;
    auto menu = MenuAtCursor(1665);
    menu.X = ScreenMaxX;
    menu.DimBackground = false;
    const auto flat = [](void (*show)()) {
        return [show] {
            Redraw();
            show();
        };
    };
    while (RunOperationMenu(menu, {
        {1666, "Auswahl",     [] { if (ChooseStampLayers()) Redraw(); }},
        {1667, "FrSpur",      [] { RunViewNavigation(StampSourceFile, asTracksUntilLeft); }},
        {1668, "MarkAussp",   flat([] { ShowWLayersByLevels(false); })},
        {1669, "MarkLevel",   flat([] { ShowWLayersByLevels(true); })},
        {1670, "ZeigePos3DZ", flat([] { QueryPosition3D(false); })},
        {"WLayer 3D Path", "_RCGRAFGRIDK", [] { ShowPathsIn3D(0); }},
    }) > 0) {}
    ActiveModule = ModuleStamp;
}

// A photograph's paths lie in the same layers, and would go out with what is added to them.
void ClearPathsOfPhoto()
{
    constexpr int madeByPhoto = 0;
    if (VectorRecordCount(WLayerFileName(0)) == 0) return;
    const auto paths = CollectPathTools(ReadVectorFile(WLayerFileName(0)));
    if (!paths.empty() && paths[0].Tool.PathKind == madeByPhoto) ClearWLayerFiles();
}

void DeletePathLayers()
{
    if (HasPaths() && AskYesNoText(9)) ClearWLayerFiles();
}

void OutputPaths()
{
    if (!HasPaths()) return;
    const bool clearingFirst = GetParam(CorrectionBlock).ClearingFirst != 0;
    WriteLayersToVectorFile(SelectionFile, CollectPathLayers | CollectChosen | (clearingFirst ? 0 : CollectLayer10Last));
    if (ErrorCode > 0) return;
    if (VectorRecordCount(SelectionFile) == 0) return ErrorBox(MessageNothingThere);
    if (!MayGoOut(SelectionFile)) return;
    const TWorkGoingOut work("stamp");
    if (PathOutputMode() == OutputAtOnce) RunFormat(CommandSave, SelectionFile);
    else RunExportMenu(SelectionFile);
    ShowStampScreen();
}

// --- the loop -------------------------------------------------------------------------------------

enum TStampTraits {
    Redraws = 1,                              // afterwards
    Views = 2,                                // shows the paths in 3-D where the stamp is
};
constexpr struct TStampCommand {
    int number;
    void (*run)();
    int traits = 0;
} Commands[] = {
    {944,  [] { OpenToolLibrary(0, ToolPagePlain); }},
    {945,  [] { OpenToolLibrary(0, ToolPagePlain); }},
    {1002, WorkFrameMenu, Redraws},
    {1092, [] { RunCommand(CommandSettings); }, Redraws},
    {1102, Redraw},
    {1105, [] { RedrawToExtents(StampSourceFile, PlateExtents, ModeStampPaths); }},
    {1106, [] { ZoomOut(StampSourceFile, ModeStampPaths); }},
    {1107, [] { ZoomWindow(StampSourceFile, ModeStampPaths); }},
    {1108, StampViewMenu, Redraws},
    {1111, [] { ZoomToDataSet(StampSourceFile, ModeStampPaths); }},
    {1114, [] { ZoomChoiceMenu(StampSourceFile, ModeStampPaths); }},
    {1201, [] { ShowPathsIn3D(0); }, Views},
    {1202, [] { ShowPathsIn3D(ViewZoomed); }, Views},
    {2004, [] { EditCorrectionParameters(DialogCentre); }},
    {2005, [] { ChooseStampLayers(); }, Redraws},
    {2006, [] { CutLayerDepths(true); }, Redraws},
    {2010, RunStampPasses},
    {2011, [] { ClearPathsOfPhoto(), RunProfileStamp(); }},
    {2012, DeletePathLayers, Redraws},
    {2013, [] { ClearPathsOfPhoto(), ConvertDrawingToH2R(); }, Redraws},
    {2020, [] { CopyLayoutInRows(CopyRow, PathLayers3D, false); }, Redraws},
    {2021, [] { CopyLayoutInRows(CopyGrid, PathLayers3D, false); }, Redraws},
    {2022, [] { RunLayoutRowCopyMenu(PathLayers3D, false); }, Redraws},
    {2023, RunSpecialStamp},
    {3095, [] { RunCommand(3095); }},
    {3096, [] { RunCommand(3096); }},
    {3123, [] { if (HasPaths()) CopyLayerInto(PathLayers3D, CollectChosen); }, Redraws},
    {7926, [] { StampChooseLayer([] { ChooseLayers(false); }); }},
    {7927, [] { StampChooseLayer(SelectLayerInBar); }},
    {9926, OutputPaths, Redraws},
};

}  // namespace

void RunStampModule()
{
    if (!ReturnSelectionToLayer()) return;    // its file is needed for the paths
    const TModuleScreen screen(ModuleStamp, ViewButtons);
    EnterGraphicsSubMode();
    ShowStampScreen();
    StampLoadLayer();
    bool redraws = false;
    const auto prepare = [&] {
        if (std::exchange(redraws, false)) Redraw();
        WLayerFilesUsed = AnyLayerFileUsed(PathLayers3D);
        DrawLayerFileButtons();
        ClearKeyBuffer();
    };
    const auto run = [&](int number) {
        const auto command = std::ranges::find(Commands, number, &TStampCommand::number);
        if (command == std::end(Commands)) return;
        if (StoredViewValid != ViewOfDrawing && !(command->traits & Views)) Redraw();
        redraws = command->traits & Redraws;
        command->run();
    };
    RunModuleLoop({.prepare = prepare, .run = run});
    DeleteFileIfThere(StampSourceFile);
    ClearSelection();
    LeaveGraphicsSubMode(-1);
}
