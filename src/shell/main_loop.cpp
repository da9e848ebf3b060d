#include "shell/main_loop.h"

#include <algorithm>
#include <array>

#include "paths/error_reporter.h"
#include "paths/path_check.h"
#include "post/dialects.h"
#include "shell/command_input.h"
#include "shell/edit_menu.h"
#include "shell/help_texts.h"
#include "shell/menus.h"
#include "shell/save_or_discard.h"
#include "shell/screen_layout.h"
#include "shell/services/drawing_state.h"
#include "shell/services/folders.h"
#include "shell/services/not_built.h"
#include "shell/services/parameter_store.h"
#include "shell/services/program_texts.h"
#include "shell/services/quiet_files.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constinit uint8_t LoopCursorKind = CursorCrosshair;   // for the drawing; views leave the one they changed in PrevCursorKind

// --- commands of more than one step ------------------------------------------------------------------

void ShowDirectionArrows()
{
    if (!LayerActive[size_t(CurrentLayer)]) return;
    DrawDirectionArrows(CurrentLayerFile(), false);
    if (SelectionActive) DrawDirectionArrows("VekAR1.TMP", false);
}

void RestoreDrawing(bool redo)
{
    if (RestoreUndoSnapshot(redo)) RedrawView("", 2);
}

void ShowWholePlate()
{
    WorkAreaRegion.Used = true;
    RedrawToExtentsInMode(PlateExtents, 2);
}

void ChooseShownLayers()
{
    if (RunLayerChoice(12, LayerActive)) RefreshWorkData();
}

void AfterLayerChoice()
{
    DrawPathCheckMarks();
    EnableSearchMarks();
    ReleaseMarkButton();
}

void ExportGraphic(int)
{
    SetPathOutputMode(1);
    NotBuilt("RunOutputCommand");
}

// Straight to the control program when one is set up, else with the format used last.
void RunMachineOutput()
{
    if (ReadDinIsoSettings().ControlProgramType == 0) return NotBuilt("ExportWithStoredFormat");
    SetPathOutputMode(2);
    NotBuilt("RunOutputCommand");
}

void ConfirmExit()
{
    ClearKeyBuffer();
    HideSoftCursor();
    CurrentCommand = AskYesNoText(10) ? CommandExit : 0;
}

// --- the commands ------------------------------------------------------------------------------------

enum TAfterwards { TakesCursor = 1, Selects = 2 };    // the cursor that the view left behind; back to the selection mode

struct TCommand {
    int number;
    void (*run)();
    int afterwards = 0;
    int last = 0;                                     // the row serves all numbers up to this one
};

constexpr TCommand Commands[] = {
    {1, RefreshWorkData},
    {20, [] { NotBuilt("RunPlateDialog"); }},
    {26, [] { NotBuilt("RunLayoutFunctionsDialog"); }},
    {36, [] { NotBuilt("CreateNewSerialSign"); }},
    {37, [] { NotBuilt("CreateNewSign"); }},
    {38, [] { QuerySaveOrDiscard(DiscardAllButRelief, QueryOpensLayers); }},
    {39, [] { QuerySaveOrDiscard(DiscardByChoice, QueryOpensLayers); }},
    {40, ShowDirectionArrows},
    {41, [] { NotBuilt("SelectAndPickTextLine"); }},
    {43, SelectWholeCurrentLayer},
    {44, DeselectPickedElements},
    {45, [] { if (RunEditPopupMenu()) NotBuilt("PickTextLineAtCursor"); }},
    {50, [] { NotBuilt("DispatchTransformCommand"); }, 0, 68},
    {69, [] { NotBuilt(SelectionActive ? "DispatchTransformCommand" : "DeletePickedContour"); }},
    {70, [] { NotBuilt("DispatchTransformCommand"); }, 0, 80},
    {81, [] { NotBuilt("CopyFromLayer"); }},
    {83, [] { NotBuilt("CutDepthPassesCommand"); }},
    {84, [] { NotBuilt("MergeContours"); }},
    {90, [] { NotBuilt("DispatchConstructCommand"); }, 0, 399},
    {400, [] { NotBuilt("ScaleLayoutByPercent"); }},
    {401, [] { NotBuilt("DistortLayout"); }},
    {410, ReturnSelectionWithUndo},
    {411, [] { SelectVectorsCommand(CurrentLayerFile(), PickByVertex); }},
    {412, PickInAnyLayerCommand},
    {413, ShowPathInfoCommand},
    {414, CutSelection},
    {415, CopySelection},
    {416, PasteVectorClipboard},
    {600, [] { NotBuilt("MeasurePoints"); }},
    {601, [] { NotBuilt("MeasureWithRubberBand"); }},
    {606, [] { NotBuilt("MeasurePoints"); }},
    {607, [] { NotBuilt("SetContourStartPosition"); }},
    {610, [] { NotBuilt("ClosePickedContour"); }},
    {611, [] { NotBuilt("ReplaceElement"); }},
    {612, [] { NotBuilt("AlignPoint"); }},
    {613, [] { NotBuilt("DeletePoint"); }},
    {614, [] { NotBuilt("ReplaceElement"); }},
    {615, [] { NotBuilt("ReplaceElement"); }},
    {616, [] { NotBuilt("ReplaceElement"); }},
    {617, [] { NotBuilt("InsertPoint"); }},
    {618, [] { NotBuilt("MovePoint"); }},
    {619, [] { NotBuilt("DeleteVector"); }},
    {620, [] { NotBuilt("ReplaceElement"); }},
    {621, [] { NotBuilt("SplitVector"); }},
    {622, [] { NotBuilt("EditDrillHole"); }},
    {624, [] { NotBuilt("SetStrokeWidth"); }},
    {625, [] { NotBuilt("WidenStroke"); }},
    {626, [] { NotBuilt("ShortenStroke"); }},
    {627, [] { NotBuilt("EditPickedVector"); }},
    {628, [] { NotBuilt("DashStyleCommand"); }},
    {629, [] { NotBuilt("ConnectContourEnds"); }},
    {630, [] { NotBuilt("RoundCorner"); }},
    {631, [] { NotBuilt("SplitContour"); }},
    {632, [] { RestoreDrawing(false); }},
    {633, [] { NotBuilt("ReplaceContourByShape"); }},
    {634, [] { NotBuilt("ReplaceContourByShape"); }},
    {635, [] { NotBuilt("ReplaceContourByShape"); }},
    {636, [] { RestoreDrawing(true); }},
    {637, [] { NotBuilt("ConnectStrokes"); }},
    {638, [] { NotBuilt("AppendPointToContour"); }},
    {639, [] { NotBuilt("SplitContourAtPoint"); }},
    {640, [] { NotBuilt("DeletePickedContour"); }},
    {641, [] { NotBuilt("ExtendToCorner"); }},
    {642, [] { NotBuilt("StraightenCommand"); }},
    {643, [] { NotBuilt("RunTransformDialog"); }},
    {645, [] { NotBuilt("RunSortMenu"); }},
    {648, [] { NotBuilt("RunNesting"); }},
    {649, [] { NotBuilt("CutContourBetweenPoints"); }},
    {660, [] { NotBuilt("SplitAtIntersection"); }},
    {663, [] { NotBuilt("NestPartsOnPlate"); }},
    {698, [] { NotBuilt("RunVectorBandMenu"); }},
    {699, [] { NotBuilt("ChooseImportOrExportGraphic"); }},
    {700, [] { NotBuilt("DispatchTransformCommand"); }, 0, 799},
    {801, [] { NotBuilt("DrillRowCommand"); }},
    {803, [] { NotBuilt("RunRhinestonePlacement"); }},
    {804, [] { NotBuilt("HolePatternCommand"); }},
    {853, [] { NotBuilt("ApproachRetractCommand"); }},
    {854, [] { NotBuilt("HoldingTabsCommand"); }},
    {855, [] { NotBuilt("ClearingStrategyCommand"); }},
    {856, [] { NotBuilt("EditMachiningProperty"); }},
    {857, [] { NotBuilt("MachiningMenuCommand"); }},
    {858, [] { NotBuilt("PathListEditorCommand"); }},
    {860, [] { NotBuilt("HoldingTabsCommand"); }},
    {861, [] { NotBuilt("MachiningMenuCommand"); }},
    {862, [] { NotBuilt("TrochoidalMenuCommand"); }},
    {944, [] { NotBuilt("OpenToolLibrary"); }},
    {945, [] { NotBuilt("ToolOfCurrentLayer"); }, Selects},
    {1003, [] { NotBuilt("SimulationMenu"); }},
    {1090, [] { NotBuilt("ShowPerformanceInfo"); }},
    {1091, [] { NotBuilt("ShowAboutWindow"); }},
    {1092, [] { NotBuilt("ColorSettingsMenu"); }, Selects},
    {1094, [] { NotBuilt("EditDisplaySettings"); }, Selects},
    {1102, [] { RedrawInMode(2); }, TakesCursor | Selects},
    {1105, ShowWholePlate, TakesCursor | Selects},
    {1106, [] { WorkAreaRegion.Used = true; ZoomOutInMode(2); }, TakesCursor | Selects},
    {1107, [] { WorkAreaRegion.Used = true; ZoomWindowInMode(2); }, TakesCursor | Selects},
    {1109, ChooseShownLayers},
    {1110, [] { NotBuilt("OverviewWindowCommand"); }, Selects},
    {1111, [] { ZoomToDataSetInMode(MouseState() == MouseMiddle ? 13 : 2); }, Selects},
    {1112, [] { NotBuilt("PanViewCommand"); }},
    {1113, [] { NotBuilt("RunBackgroundPicture"); RedrawInMode(2); }, TakesCursor | Selects},
    {1114, [] { WorkAreaRegion.Used = true; ZoomChoiceMenu("", 2, 13); }, TakesCursor | Selects},
    {1201, [] { NotBuilt("ShowRelief3DView"); }},
    {1202, [] { NotBuilt("ShowPaths3D"); }},
    {1203, [] { NotBuilt("ShowReliefVolumeView"); }},
    {1306, [] { NotBuilt("ShowMillingTrack"); }, Selects},
    {1311, [] { NotBuilt("EditFileNote"); }},
    {1318, [] { NotBuilt("RunSignWizard"); }},
    {1319, [] { NotBuilt("RunSignModule"); }},
    {1381, [] { NotBuilt("RunSignModule"); }},
    {1382, [] { NotBuilt("RunSignModule"); }},
    {1383, [] { NotBuilt("RunGraphicText"); }},
    {1384, [] { NotBuilt("RunSignModule"); }},
    {1695, [] { NotBuilt("RunHelpLineCommand"); }, 0, 1698},
    {1754, [] { NotBuilt("RunPhotoCutModule"); }},
    {1791, [] { NotBuilt("RunPhotoHatchJob"); }},
    {1792, [] { NotBuilt("RunStoneBlastingJob"); }},
    {1794, [] { NotBuilt("RunPhotoHatchJob"); }, 0, 1797},
    {1840, [] { NotBuilt("ShowRelief3DView"); }},
    {1841, [] { NotBuilt("ShowReliefVolumeView"); }},
    {3011, [] { NotBuilt("OpenDrawingCommand"); }},
    {3012, [] { NotBuilt("RecentDrawingsMenu"); }},
    {3095, [] { NotBuilt("SaveToolLibrary"); }},
    {3096, [] { NotBuilt("LoadToolLibrary"); }},
    {3098, [] { EditTextFileByKind(0); }},
    {3099, [] { NotBuilt("EditPathFileTools"); }},
    {3113, [] { NotBuilt("SaveDrawing"); }},
    {3114, [] { NotBuilt("SaveDrawing"); }},
    {3184, [] { NotBuilt("OutputMachiningProgram"); }},
    {3185, [] { NotBuilt("OutputMachiningProgram"); }},
    {3186, [] { SetPathOutputMode(1); NotBuilt("RunMultipleExport"); }},
    {3188, RunMachineOutput},
    {3189, RunMachineOutput},
    {3190, [] { NotBuilt("ChooseHandOffTarget"); }},
    {3192, [] { NotBuilt("CloseProjectPrompt"); }},
    {3194, [] { NotBuilt("OpenProject"); }},
    {3195, [] { NotBuilt("SaveProject"); }},
    {3196, [] { NotBuilt("ExportWithStoredFormat"); }},
    {3197, [] { NotBuilt("TileOutputCommand"); }},
    {3198, [] { ExportGraphic(7); }},
    {3199, [] { ExportGraphic(8); }},
    {3232, [] { NotBuilt("RunOutputCommand"); }},
    {6005, [] { NotBuilt("ReliefWizardNavigator"); }},
    {6006, [] { NotBuilt("RunPatternBrowser"); }},
    {7901, [] { NotBuilt("ProgramHelpMenu"); }},
    {7903, [] { ShowHelpTopic(7903); }},
    {7904, [] { ShowHelpTopic(7904); }},
    {7905, [] { ShowHelpTopic(7905); }},
    {7906, [] { ShowHelpTopic(7906); }},
    {7925, [] { RunLayerChoice(2, LayerActive); }},
    {7926, [] { ChooseLayers(true); AfterLayerChoice(); }},
    {7927, [] { SelectLayerInBar(); AfterLayerChoice(); }},
    {7937, DeleteChosenLayers},
    {7938, ClearTextStoreQuery},
    {7940, [] { NotBuilt("OpenEditionHelp"); }},
    {8795, [] { NotBuilt("ProjectionMenu"); }, TakesCursor},
    {8800, [] { NotBuilt("OptimisePathsCommand"); }},
    {8801, [] { NotBuilt("PathCheckMenu"); }},
    {8802, [] { NotBuilt("PathCheckCommand"); }},
    {8803, [] { NotBuilt("RepairLayerContours"); }},
    {8804, [] { NotBuilt("ConnectPathsCommand"); }},
    {8917, [] { NotBuilt("WriteLayerContentsReport"); }},
    {9911, [] { NotBuilt("FontEditorMenu"); }},
    {9912, [] { NotBuilt("RunSignModule"); }},
    {9915, [] { NotBuilt("RunReliefWizard"); }, TakesCursor},
    {9917, [] { NotBuilt("RunScannerModule"); }, TakesCursor},
    {9920, [] { NotBuilt("RunSignModule"); }},
    {9923, [] { NotBuilt("RunPhotoCutModule"); }, TakesCursor},
    {9925, [] { NotBuilt("RunImportMenu"); }},
    {9929, [] { NotBuilt("RunStampModule"); }, TakesCursor},
    {9944, [] { NotBuilt("RunReliefEditor"); }, TakesCursor},
    {9945, [] { NotBuilt("RunReliefEditor"); }, TakesCursor},
    {9948, [] { NotBuilt("RunReliefEditor"); }, TakesCursor},
    {CommandExit, ConfirmExit},
};
static_assert(std::ranges::is_sorted(Commands, std::ranges::less_equal{}, &TCommand::number));

// --- the loop ----------------------------------------------------------------------------------------

void WarnWhenDiskIsFull()
{
    const int64_t free = FreeDiskBytes(DataFolder), size = int64_t(LayerRecordCounts[size_t(CurrentLayer)]) * int64_t(sizeof(TVectorRecord));
    if (free >= 0 && size >= free) ErrorBox(59);
}

void PrepareScreen()
{
    UpdateLayerButtons();
    WarnWhenDiskIsFull();
    HideSoftCursor();
    CursorKind = DefaultCursorKind = LoopCursorKind;
    CheckPointerLeftView();
    if (!(StatusLineMode & 2)) RefreshStatusLine();
}

}  // namespace

void RunCommand(int command)
{
    const auto next = std::ranges::upper_bound(Commands, command, {}, &TCommand::number);
    if (next == std::begin(Commands)) return;
    const auto& row = *(next - 1);
    if (command > std::max(row.number, row.last)) return;

    ErrorCode = IoErrorCode = 0;
    row.run();
    if (row.afterwards & TakesCursor) LoopCursorKind = PrevCursorKind;
    if (row.afterwards & Selects) EnableSearchMarks();
}

void DispatchCommand() { RunCommand(CurrentCommand); }

void RunMainLoop()
{
    LoopCursorKind = PrevCursorKind;                  // as the first picture of the drawing left it
    do {
        ReportCamError();
        PrepareScreen();
        WaitForCommand();
        RefreshStatusLine();
        DispatchCommand();
    } while (CurrentCommand < CommandExit && CurrentCommand >= 0);
}
