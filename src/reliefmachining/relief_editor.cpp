#include "reliefmachining/relief_editor.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "edit/path_collection.h"
#include "fonts/hze_font.h"
#include "relief/dialog/panel.h"
#include "relief/dialog/point_markers.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/display_settings.h"
#include "relief/filters.h"
#include "relief/levels.h"
#include "relief/open_and_save.h"
#include "relief/panel_labels.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_drawing.h"
#include "relief/relief_formats.h"
#include "relief/relief_info.h"
#include "relief/relief_to_picture.h"
#include "relief/retouching.h"
#include "relief/size_commands.h"
#include "relief/views_3d.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/exchange_menus.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/exchange/point_import.h"
#include "reliefmachining/exchange/surface_converter.h"
#include "reliefmachining/layers/layer_machining.h"
#include "reliefmachining/layers/slicing.h"
#include "reliefmachining/machining_job.h"
#include "reliefmachining/machining_preview.h"
#include "reliefmachining/path_output.h"
#include "reliefmachining/projection.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefobjects/object_commands.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/forms/text_editor.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

namespace {

// --- the commands; those of relief objects are in reliefobjects/ ---

void ShowObjectsAsTheirLayer() { ShowObjectVectors = LayerActive[ReliefObjectLayer]; }

void EditObjectProperties()
{
    if (FileThere(PropertyFile)) EditTextFile(PropertyFile);
}

void ShowVectors()
{
    ShowObjectVectors = ShowPoolVectors = true;
    DrawIntermediateVectors();
}

enum TEditorTraits {
    NeedsPaths = 1,                           // of relief machining
    Redraws = 2,                              // afterwards
    Views = 4,                                // goes on from a picture that isn't the relief's
};

struct TEditorCommand {
    int number;
    void (*run)();                            // none: as on the main screen
    int traits = 0;
};

constexpr TEditorCommand Commands[] = {
    {11, GreyWeightDialog},
    {632, [] { StepInReliefHistory(false); }},
    {636, [] { StepInReliefHistory(true); }},
    {859, EditObjectProperties},
    {944, nullptr},
    {945, [] { RunCommand(CommandToolLibrary); }},
    {1002, WorkFrameMenu, Views},
    {1091, nullptr},
    {1092, [] { RunCommand(CommandSettings); ShowObjectsAsTheirLayer(); }, Redraws},
    {1102, RedrawRelief},
    {1103, [] { RedrawView("", ModeReliefInGrey); }},
    {1105, ShowPlateWithRelief},
    {1106, [] { ZoomOut("", ModeRelief); }},
    {1107, [] { ZoomWindow("", ModeRelief); }},
    {1111, ZoomToRelief},
    {1114, [] { ZoomChoiceMenu("", ModeRelief); }, Redraws},
    {1115, [] { if (ReliefDisplaySettingsMenu()) RedrawRelief(); }},
    {1116, ReliefShadingPaletteMenu},
    {1201, [] { ShowVectorsIn3DView("PLayer"); }, NeedsPaths | Redraws},
    {1202, [] { ShowPaths3D(ViewPLayers | ViewZoomed); }, NeedsPaths | Views},
    {1701, [] { StepInReliefHistory(true); }},
    {1702, [] { StepInReliefHistory(false); }},
    {1709, ShowReliefVolumeArea},
    {1710, ReliefRowProfileProbe},
    {1711, ReliefRetouchMenu},
    {1712, ReliefTwoPointEdit},
    {1713, ReliefBrushCommand},
    {1716, ShowVectors},
    {1718, ReliefRampCommand},
    {1719, ReliefRetouchToolsMenu},
    {1720, LevelCurvesMenu},
    {1738, ReliefMirrorRotateMenu},
    {1739, ReliefPositionMenu},
    {1740, ReliefScaleMenu},
    {1741, ReliefFilterMenu},
    {1746, ShowReliefScreenPicture},
    {1747, ShowRelief3DView, Redraws},
    {1748, ShowLevelLines3D, Redraws},
    {1749, ReliefLimitsPopup},
    {1750, ShowReliefInfoWindow},
    {1751, OpenReliefFile},
    {1752, ReliefSaveMenu},
    {1756, ReliefCutterCompensation},
    {1757, MachineReliefThreeTools},
    {1758, ProjectionSettingsDialog},
    {1759, SliceReliefCommand},
    {1760, LayerMachiningCommand},
    {1761, LayerContourCommand},
    {1762, ReliefLimitsMenu},
    {1765, ExportReliefPcx},
    {1766, ExportReliefBmp},
    {1767, ReliefRegionFromPoint},
    {1771, SaveReliefBackground},
    {1776, [] { MeasureDistance(); }},
    {1778, ReliefOutlineToVectors},
    {1779, RemoveReliefSlope},
    {1780, ReliefDifferenceMenu},
    {1781, ReliefGraphicMenu},
    {1782, NewReliefSizeDialog},
    {1783, ReliefBlurTwoPass},
    {1784, MachiningPreviewCommand},
    {1785, LayerHatchCommand},
    {1786, ReliefRaiseToLevel},
    {1787, MachineReliefFinishing},
    {1788, MachineReliefRoughing},
    {1789, ReliefPercentScaleMenu},
    {1802, ReliefProjectionShapeMenu},
    {1806, ReliefHeightPickLine},
    {1813, ReliefScaleMirrorTiltDialog},
    {3095, nullptr},
    {3096, nullptr},
    {3123, [] { CopyLayerInto(ReliefPathLayers); }, NeedsPaths | Redraws},
    {3192, nullptr, Redraws},
    {3194, nullptr, Redraws},
    {3195, nullptr},
    {3301, ImportLangReliefCommand},
    {3302, ExportLangReliefCommand},
    {3303, [] { ImportPointsAsRelief(PointsOfLg1); }},
    {3304, [] { ImportPointsAsRelief(PointsOfNcProgram); }},
    {3305, ImportBaublysReliefCommand},
    {3306, [] { ImportPictureCommand(); }},
    {3307, [] { ImportPointsAsRelief(PointsXyz); }},
    {3308, ReliefImportMenu},
    {3309, ReliefImportMenuShort},
    {3310, ReliefExportMenu},
    {3311, ReliefExportMenuShort},
    {3314, ExportReliefGridAsDxf},
    {3316, ImportThroughConverter},
    {7901, nullptr},
    {7902, [] { RunCommand(CommandProgramHelp); }},
    {7926, nullptr, Redraws},
    {7927, nullptr, Redraws},
    {9926, [] { OutputReliefPaths(); }, NeedsPaths},
};
static_assert(std::ranges::is_sorted(Commands, std::ranges::less_equal{}, &TEditorCommand::number));

void RunObjectCommand(int command)
{
    const TBlankSidePanel blank;
    ShowReliefInfo();
    RunReliefObjectCommand(command);
}

void RunEditorCommand(int command)
{
    constexpr int textNoPaths = 1254;
    const auto* row = std::ranges::find(Commands, command, &TEditorCommand::number);
    const bool known = row != std::end(Commands);
    if (StoredViewValid != ViewOfDrawing && !(known && (row->traits & Views))) ShowPlateWithRelief();
    if (!known && command > MenuPageCommand && command <= MenuPageCommand + HighestMenuPage) return RestoreMainScreen(command - MenuPageCommand);
    if (!known) return RunObjectCommand(command);
    if ((row->traits & NeedsPaths) && !ReliefPathsPresent(1)) return ErrorBox(textNoPaths);
    if (row->run) row->run();
    else RunCommand(command);
    if (!(row->traits & Redraws)) return;
    ApplyPaletteSetting();
    RedrawRelief();
}

// --- the screen ---

// Objects shape the relief from their layer. Whatever else is selected becomes free vectors.
void ReturnSelectedObjects()
{
    if (!SelectionActive || CurrentLayer != ReliefObjectLayer) return;
    const auto selected = LoadActiveVectors();
    TPickedElements split;
    int number = 0;
    for (size_t first = 0, end; first < selected.size(); first = end, number++) {
        end = ElementEnd(selected, first);
        const bool isObject = selected[first].kind == KindContour && ObjectNumberOfZ(selected[first].z) != NoObject;
        auto& side = isObject ? split.taken : split.staying;
        side.insert(side.end(), selected.begin() + first, selected.begin() + end);
        if (isObject) split.numbers.push_back(number);
    }
    if (!split.taken.empty()) ReturnFromSelection(split);
}

class TEditorScreen {
public:
    explicit TEditorScreen(int page);
    ~TEditorScreen();
    TEditorScreen(const TEditorScreen&) = delete;

private:
    const TModuleScreen screen{ModuleReliefEditor, ViewButtons, SelectionWaits, true};
    const int pointMarkers = std::exchange(PointMarkers, 2);
};

TEditorScreen::TEditorScreen(int page)
{
    SetProjectionFlag(false);
    FreeFontCache();
    FreeMarkerBackgrounds();
    CheckReliefFileSanity();
    EnsureFile(ReliefFileName);
    ShowObjectsAsTheirLayer();
    ShowPoolVectors = true;
    BeginReliefObjectCommands();

    LoadMenuBar(ReliefEditorPage);
    ApplyPaletteSetting();
    RestoreMainScreen(page);
    RedrawRelief();
}

TEditorScreen::~TEditorScreen()
{
    ReturnSelectionToFile(ParkedFile);
    UpdateLayerCount(ReliefObjectLayer);
    PointMarkers = pointMarkers;
    ShowObjectVectors = ShowPoolVectors = false;
    EraseShadeLegend();
}

void PrepareWait()
{
    WheelZoomOn = true;
    PLayerFilesUsed = AnyLayerFileUsed(ReliefPathLayers);
    UpdateLayerButtons();
    ShowReliefInfo();
    DrawReliefLegend();
    if (!StatusTextStands()) ShowAutomarkNotice();
    HideSoftCursor();
    CursorKind = DefaultCursorKind = CursorArrow | CursorTemporary;
}

}  // namespace

void RunReliefEditor(int page)
{
    ReturnSelectedObjects();
    const TEditorScreen screen(page);
    bool infoShown = page == ReliefEditorPage;
    if (infoShown) ShowReliefEntryInfo();
    const auto run = [&](int command) {
        RestoreButtonBar();
        if (std::exchange(infoShown, false)) RedrawRelief();
        WheelZoomOn = false;
        RunEditorCommand(command == MenuPageCommand ? MenuPageCommand + ReliefEditorPage : command);
    };
    const auto ends = [=](int command) { return LeadsBack(command) && (command != MenuPageCommand || SideMenuPage == page); };
    RunModuleLoop({.prepare = PrepareWait, .run = run, .ends = ends});
    WheelZoomOn = true;
}
