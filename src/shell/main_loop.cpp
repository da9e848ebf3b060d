#include "shell/main_loop.h"

#include <algorithm>
#include <array>

#include "documents/drawing_file.h"
#include "documents/layer_report.h"
#include "documents/projects.h"
#include "documents/save_or_discard.h"
#include "edit/centring.h"
#include "edit/construction.h"
#include "edit/contour_connect.h"
#include "edit/contour_corners.h"
#include "edit/contour_split.h"
#include "edit/corners.h"
#include "edit/element_frame.h"
#include "edit/guide_lines.h"
#include "edit/measuring.h"
#include "edit/path_view_3d.h"
#include "edit/point_edits.h"
#include "edit/replace_element.h"
#include "edit/section_curve.h"
#include "edit/segments.h"
#include "edit/strokes_and_drill_points.h"
#include "fonts/editor/font_editor.h"
#include "formats/control_program_output.h"
#include "formats/import_export.h"
#include "formats/text_import.h"
#include "formats/tiled_output.h"
#include "machining/approach_moves.h"
#include "machining/area_clearing.h"
#include "machining/bevels.h"
#include "machining/contour_milling.h"
#include "machining/cut_outs.h"
#include "machining/drill_patterns.h"
#include "machining/hatch_clearing_command.h"
#include "machining/holding_tabs.h"
#include "machining/inlay.h"
#include "machining/laser_hatching.h"
#include "machining/lathe.h"
#include "machining/line_styles.h"
#include "machining/mill_path.h"
#include "machining/milling_track.h"
#include "machining/path_list_editor.h"
#include "machining/radius_correction.h"
#include "machining/rhinestones.h"
#include "machining/selection_offset_commands.h"
#include "machining/simulation/simulation_menu.h"
#include "machining/stamps/stamp_module.h"
#include "machining/trochoidal_milling.h"
#include "paths/crossing_marks.h"
#include "paths/depth_passes_command.h"
#include "paths/hole_properties.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/path_optimisation.h"
#include "pictures/photo/photo_cut_module.h"
#include "pictures/scanner_module.h"
#include "pictures/tracing/straightening.h"
#include "post/control_programs.h"
#include "relief/background_picture.h"
#include "relief/views_3d.h"
#include "reliefmachining/hole_patterns.h"
#include "reliefmachining/projection.h"
#include "reliefmachining/relief_editor.h"
#include "reliefmachining/relief_wizard.h"
#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/screen_layout.h"
#include "screen/settings_menu.h"
#include "services/command_names.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "shell/edit_menu.h"
#include "shell/help_menu.h"
#include "shell/pattern_browser.h"
#include "shell/program.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/object_properties.h"
#include "store/overview_window.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "text/scales/scale_generator.h"
#include "text/sign_module.h"
#include "text/signs/auto_layout.h"
#include "text/signs/serial_signs.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "tools/tool_library.h"
#include "ui/about.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "vectorops/contour_commands.h"
#include "vectorops/copies.h"
#include "vectorops/depth_gradients.h"
#include "vectorops/layout_transforms.h"
#include "vectorops/line_splitting.h"
#include "vectorops/nesting_menu.h"
#include "vectorops/plate_dialog.h"
#include "vectorops/profiles/profile_tools.h"
#include "vectorops/save_selection.h"
#include "vectorops/selection_offset.h"
#include "vectorops/transform_dialog.h"
#include "vectorops/transform_selection.h"

namespace {

constinit uint8_t LoopCursorKind = CursorCrosshair;   // for the drawing

uint8_t CursorOfView()                                // a cross hair doesn't show on grey
{
    const bool overPicture = GraphicMode == ModeDrawingOverRelief || GraphicMode == ModeDrawingOverScan || GraphicMode == ModeDrawingOverPicture;
    return overPicture ? CursorArrow | CursorTemporary : CursorCrosshair;
}

// --- commands of more than one step ------------------------------------------------------------------

void RestoreDrawing(bool redo)
{
    if (!RestoreUndoSnapshot(redo)) return;
    ForgetMarks();                                        // they belong to what was undone
    RedrawView("", ModeDrawing);
}

void DeleteCommand()
{
    if (!SelectionHasRecords()) return DeletePickedContour();          // and with the next click another one
    DeleteSelection();
    EnableSearchMarks();
}

void ShowWholePlate()
{
    WorkAreaRegion.Used = true;
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}

void ChooseShownLayers(TLayerWindowMode mode)
{
    if (RunLayerWindow(mode, LayerActive)) RefreshWorkData();
}

void AfterLayerChoice()
{
    DrawPathCheckMarks();
    EnableSearchMarks();
    ReleaseMarkButton();
}

// Straight to the control program when one is set up, else with the format used last.
void RunMachineOutput()
{
    if (ControlProgramNotSet()) return ExportWithStoredFormat();
    SetPathOutputMode(OutputAtOnce);
    RunOutputCommand(OutputPaths);
}

// --- the commands ------------------------------------------------------------------------------------

enum TEffects {                                       // on the screen; for what else a command needs see services/command_names.h
    TakesCursor = 1,                                  // afterwards: the one that the view left behind
    Selects = 2,                                      // afterwards: back to the selection mode
    Views = 4,                                        // shows something else where the drawing is
};

struct TCommand {
    int number;
    void (*run)();
    int effects = 0;
    int last = 0;                                     // the row serves all numbers up to this one
};

constexpr TCommand Commands[] = {
    {1, RefreshWorkData},
    {20, RunPlateDialog},
    {26, RunLayoutFunctionsDialog},
    {36, CreateNewSerialSign},
    {37, CreateNewSign},
    {38, [] { QuerySaveOrDiscard(DiscardAllButRelief, QueryOpensPlate); }},
    {39, [] { QuerySaveOrDiscard(DiscardByChoice, QueryOpensPlate); }},
    {40, ShowDirectionArrows},
    {CommandSelect, [] { SelectAndPickTextLine(0); }},
    {43, SelectWholeCurrentLayer},
    {44, DeselectPickedElements},
    {45, [] { if (RunEditPopupMenu()) PickTextLineAtCursor(CurrentLayer); }},
    {50, HatchClearingCommand},
    {51, RunMillPathMenu},
    {52, [] {}, 0, 54},                  // picks only
    {55, ReverseActiveContours},
    {56, RunToolRadiusCorrectionMenu, Selects},
    {57, [] { CopyInRow(CopyRow); }},
    {58, [] { CopyInRow(CopyGrid); }},
    {59, SplitSelectionAtCrossings, Selects},
    {60, MirrorAtBoxEdge},
    {61, MirrorAtDraggedLine},
    {62, RotateVectors},
    {63, [] { TransformSelectionInteractively(TransformSlant, TransformWithoutCopies); }},
    {64, [] {}, 0, 65},
    {66, ScaleVectors},
    {67, [] { MoveVectors(false); }},
    {68, [] { MoveVectors(true); }},
    {69, DeleteCommand},
    {70, RepeatOffsetContours},
    {71, [] { OutlineVectors(0); }},
    {72, [] { OutlineVectors(OutlineKeepsContours); }},
    {73, [] { OutlineVectors(OutlineClearsAround); }},
    {74, OutlineVectorsSecondKind},
    {75, [] { CopyVectorsToLayer(false); }},
    {76, [] { CopyVectorsToLayer(true); }},
    {77, ChooseReferencePoint},
    {78, CopyCircular},
    {79, [] {}, 0, 80},
    {81, CopyFromLayer},
    {83, CutDepthPassesCommand},
    {84, MergeContours},
    {90, [] { DispatchConstructCommand(CurrentCommand); }, 0, 399},
    {400, ScaleLayoutByPercent},
    {401, DistortLayout},
    {410, ReturnSelectionWithUndo},
    {411, [] { SelectVectorsCommand(CurrentLayerFile(), PickByVertex); }},
    {412, PickInAnyLayerCommand},
    {413, ShowPathInfoCommand},
    {414, CutSelection},
    {415, CopySelection},
    {416, PasteVectorClipboard},
    {600, [] { MeasurePoints(MeasureTwoPoints); }},
    {601, MeasureWithRubberBand},
    {606, [] { MeasurePoints(MeasureToPlate); }},
    {607, SetContourStartPosition},
    {610, ClosePickedContour},
    {611, [] { ReplaceElement(ReplaceByCurve); }},
    {612, AlignPoint},
    {613, DeletePoint},
    {614, [] { ReplaceElement(ReplaceByLine); }},
    {615, [] { ReplaceElement(ReplaceByCorner); }},
    {616, [] { ReplaceElement(ReplaceByArc); }},
    {617, InsertPoint},
    {618, MovePoint},
    {619, DeleteVector},
    {620, [] { ReplaceElement(ReplaceByNothing); }},
    {621, SplitVector},
    {622, EditDrillHole},
    {624, SetStrokeWidth},
    {625, WidenStroke},
    {626, ShortenStroke},
    {627, EditPickedVector},
    {628, DashStyleCommand},
    {629, ConnectContourEnds},
    {630, RoundCorner},
    {631, SplitContour},
    {632, [] { RestoreDrawing(false); }},
    {633, [] { ReplaceContourByShape(ShapeRectangle); }},
    {634, [] { ReplaceContourByShape(ShapeCircle); }},
    {635, [] { ReplaceContourByShape(ShapeEllipse); }},
    {636, [] { RestoreDrawing(true); }},
    {637, ConnectStrokes},
    {638, AppendPointToContour},
    {639, SplitContourAtPoint},
    {640, DeletePickedContour},
    {641, ExtendToCorner},
    {642, StraightenCommand},
    {643, RunTransformDialog, Selects},
    {645, RunSortMenu},
    {648, RunNesting},
    {649, CutContourBetweenPoints},
    {660, SplitAtIntersection},
    {663, NestPartsOnPlate},
    {698, RunVectorBandMenu},
    {699, ChooseImportOrExportGraphic},
    {700, MillPathCommand},
    {701, MillContourCommand},
    {702, LayerCorrectionCommand},
    {703, CentreOnPickedContour},
    {704, OffsetInSteps},
    {705, RunToolRadiusCorrection2DMenu},
    {706, RunRowCopyMenu},
    {707, ApplyLinearGradient3D, Selects},
    {708, RampDepthOfSelection},
    {709, InlayMenuCommand},
    {710, LaserHatchCommand},
    {711, RunOffsetLeftRightMenu},
    {712, OutlineSelectionCommand},
    {713, InlayClearingCommand},
    {714, BevelAndRoundingCommand},
    {796, LatheContourCommand},
    {797, MillContourCommand},
    {798, PathAsDrawnCommand},
    {799, InsertVectorFileAtPoint},
    {801, DrillRowCommand},
    {803, RunRhinestonePlacement},
    {804, HolePatternCommand},
    {853, ApproachRetractCommand},
    {854, [] { HoldingTabsCommand(TabsAnywhere); }},
    {855, ClearingStrategyCommand},
    {856, EditMachiningProperty},
    {857, MachiningMenuCommand},
    {858, PathListEditorCommand},
    {860, [] { HoldingTabsCommand(TabsInPaths); }},
    {861, MachiningMenuCommand},
    {862, TrochoidalMenuCommand},
    {944, [] { OpenToolLibrary(CurrentLayer, ToolPagePlain); }},
    {945, ToolOfCurrentLayer, Selects},
    {1003, SimulationMenu},
    {1090, ShowPerformanceInfo},
    {1091, ShowAboutWindow},
    {1092, ColorSettingsMenu, Selects},
    {1094, DisplaySettingsCommand, Selects},
    {1102, [] { RedrawInMode(ModeDrawing); }, TakesCursor | Selects},
    {1105, ShowWholePlate, TakesCursor | Selects},
    {1106, [] { WorkAreaRegion.Used = true; ZoomOutInMode(ModeDrawing); }, TakesCursor | Selects},
    {1107, [] { WorkAreaRegion.Used = true; ZoomWindowInMode(ModeDrawing); }, TakesCursor | Selects},
    {1109, [] { ChooseShownLayers(MarkShownLayersAtEdge); }},
    {1110, OverviewWindowCommand, Selects},
    {1111, [] { ZoomToDataSetInMode(MouseState() == MouseMiddle ? ModeTrack : ModeDrawing); }, Selects},
    {1112, [] { PanViewCommand(true); }},
    {1113, [] { RunBackgroundPicture(); RedrawInMode(ModeDrawing); }, TakesCursor | Selects},
    {1114, [] { WorkAreaRegion.Used = true; ZoomChoiceMenu("", ModeDrawing, true); }, TakesCursor | Selects},
    {1201, [] { ShowRelief3DView(); RedrawInMode(ModeDrawing); }, Views},
    {1202, [] { ShowPaths3D(ViewCurrentLayer | ViewZoomed); }, Views},
    {1203, VolumeViewCommand, Views},
    {1306, ShowMillingTrack, Selects},
    {1311, EditFileNote},
    {1318, RunSignWizard},
    {1319, [] { RunSignModule(RunAutomaticSignDialog); }},
    {1381, [] { RunSignModule(RunSerialSignMenu); }},
    {1382, [] { RunSignModule(RunTextMenu); }},
    {1383, RunGraphicText},
    {1384, [] { RunSignModule(ImportTextList); }},
    {1695, [] { RunGuideLineCommand(GuideLineMove); }},
    {1696, [] { RunGuideLineCommand(GuideLineNewHorizontal); }},
    {1697, [] { RunGuideLineCommand(GuideLineNewVertical); }},
    {1698, [] { RunGuideLineCommand(GuideLineMenu); }},
    {1754, [] { RunPhotoCutModule(true); }, TakesCursor},
    {1791, [] { RunPhotoHatchJob(1791); }},
    {1792, RunStoneBlastingJob},
    {1794, [] { RunPhotoHatchJob(1794); }},
    {1795, [] { RunPhotoHatchJob(1795); }},
    {1796, [] { RunPhotoHatchJob(1796); }},
    {1797, [] { RunPhotoHatchJob(1797); }},
    {1840, [] { ShowRelief3DView(); RedrawInMode(ModeDrawing); }, Views},
    {1841, VolumeViewCommand, Views},
    {3011, OpenDrawingCommand},
    {3012, RecentDrawingsMenu},
    {3095, SaveToolLibrary},
    {3096, [] { LoadToolLibrary(); }},
    {3098, [] { EditTextFileByKind(0); }},
    {3099, [] { EditPathFileTools(CurrentLayerFile()); }},
    {3113, [] { SaveDrawing(false); }},
    {3114, [] { SaveDrawing(true); }},
    {3184, [] { OutputMachiningProgram(3184); }},
    {3185, [] { OutputMachiningProgram(3185); }},
    {3186, [] { SetPathOutputMode(OutputAsks); RunMultipleExport(); }},
    {3188, RunMachineOutput},
    {3189, RunMachineOutput},
    {3190, ChooseHandOffTarget},
    {3192, CloseProjectPrompt},
    {3194, OpenProject},
    {3195, [] { SaveProject(); }},
    {3196, ExportWithStoredFormat},
    {3197, TileOutputCommand},
    {3198, [] { SetPathOutputMode(OutputAsks); RunOutputCommand(OutputPaths); }},
    {3199, [] { SetPathOutputMode(OutputAsks); RunOutputCommand(OutputDrawing); }},
    {3200, OutputToMachineModule},
    {3232, [] { RunOutputCommand(OutputPrints); }},
    {6005, RunStlMillingWizard},
    {6006, RunPatternBrowser},
    {7901, ProgramHelpMenu},
    {7903, [] { ShowHelpTopic(7903); }},
    {7904, [] { ShowHelpTopic(7904); }},
    {7905, [] { ShowHelpTopic(7905); }},
    {7906, [] { ShowHelpTopic(7906); }},
    {7925, [] { ChooseShownLayers(MarkShownLayers); }},
    {7926, [] { ChooseLayers(true); AfterLayerChoice(); }},
    {7927, [] { SelectLayerInBar(); AfterLayerChoice(); }},
    {7937, DeleteChosenLayers},
    {7938, ClearTextStoreQuery},
    {7940, OpenEditionHelp},
    {8795, ProjectionMenu, TakesCursor},
    {8800, OptimisePathsCommand},
    {8801, PathCheckMenu},
    {8802, PathCheckCommand},
    {8803, RepairLayerContours},
    {8804, ConnectPathsCommand},
    {8917, [] { WriteLayerContentsReport(ReportCurrentLayer); }},
    {9911, FontEditorMenu},
    {9912, [] { RunSignModule([] { RunScaleGenerator(StraightScale); }); }},
    {9915, RunReliefWizard, TakesCursor},
    {9917, RunScannerModule, TakesCursor},
    {9920, RunSignTextEditorModule},
    {9923, [] { RunPhotoCutModule(); }, TakesCursor},
    {9925, RunImportMenu},
    {9929, RunStampModule, TakesCursor},
    {9944, [] { RunReliefEditor(44); }, TakesCursor},
    {9945, [] { RunReliefEditor(45); }, TakesCursor},
    {9948, [] { RunReliefEditor(48); }, TakesCursor},
    {CommandExit, ConfirmExit},
};
static_assert(std::ranges::is_sorted(Commands, std::ranges::less_equal{}, &TCommand::number));

// --- the loop ----------------------------------------------------------------------------------------

void WarnWhenDiskIsFull()
{
    const int64_t free = FreeDiskBytes(DataFolder), size = int64_t(LayerRecordCounts[CurrentLayer]) * int64_t(sizeof(TVectorRecord));
    if (free >= 0 && size >= free) ErrorBox(59);
}

void PrepareScreen()
{
    UpdateLayerButtons();
    WarnWhenDiskIsFull();
    HideSoftCursor();
    CursorKind = DefaultCursorKind = LoopCursorKind;
    CheckPointerLeftView();
}

}  // namespace

bool BringDrawingBack()
{
    if (StoredViewValid == ViewOfDrawing || ActiveModule != ModuleMain) return false;
    RedrawInMode(ModeDrawing);
    return true;
}

void RunCommand(int command)
{
    const auto next = std::ranges::upper_bound(Commands, command, {}, &TCommand::number);
    if (next == std::begin(Commands)) return;
    const auto& row = *(next - 1);
    if (command > std::max(row.number, row.last)) return;

    ErrorCode = IoErrorCode = 0;
    if (!(row.effects & Views) && BringDrawingBack() && command == CommandSelect) return;     // that click met another picture
    if (CommandHas(command, NeedsSelection)) {
        if (!RequireSelectionConfirmed()) return;
        WaitMouseRelease();
    }
    if (!RunWithinMemory(row.run)) RedrawInMode(ModeDrawing);
    TellObjectsLeftBehind();
    if (row.effects & TakesCursor) LoopCursorKind = CursorOfView();
    const bool escaped = MouseState() == MouseRight || LastKey == KeyEscape;
    if (row.effects & Selects || (escaped && CommandHas(command, ChangesClicked))) EnableSearchMarks();
}

void DispatchCommand() { RunCommand(CurrentCommand); }

static void BringBackParked()
{
    RestoreParkedSelection();
    if (!SelectionParked) RedrawView("", ModeDrawing);
}

void RunMainLoop()
{
    LoopCursorKind = CursorOfView();
    do {
        ReportCamError();
        PrepareScreen();
        WaitForCommand();
        RefreshStatusLine();
        const bool keptBack = SelectionParked;         // a full disk had no room for it when its module ended
        DispatchCommand();
        if (keptBack && SelectionParked) BringBackParked();
        KeepParams();
    } while (CurrentCommand < CommandExit && CurrentCommand >= 0);
}
