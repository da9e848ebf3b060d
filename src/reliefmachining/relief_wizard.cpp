#include "reliefmachining/relief_wizard.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "edit/path_view_3d.h"
#include "platform/files.h"
#include "post/control_programs.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/display_settings.h"
#include "relief/filters.h"
#include "relief/open_and_save.h"
#include "relief/panel_labels.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_drawing.h"
#include "relief/relief_info.h"
#include "relief/relief_results.h"
#include "relief/retouching.h"
#include "relief/shading.h"
#include "relief/size_commands.h"
#include "relief/work_files.h"
#include "reliefmachining/drawing_projection.h"
#include "reliefmachining/exchange/dxf_faces.h"
#include "reliefmachining/exchange/stl_import.h"
#include "reliefmachining/layers/layer_machining.h"
#include "reliefmachining/machining_job.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/path_output.h"
#include "reliefmachining/projection.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefobjects/object_commands.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "shell/main_loop.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_dialog.h"
#include "tools/tool_library.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int CommandNavigator = 6002, CommandStlWizard = 6005;

constinit int WizardStep = StepLoad;          // kept while the navigator is closed

bool HasRelief() { return ReliefFileHasData(ReliefFileName); }

// The menus don't answer while the navigator is open, and look like it.
class TMenusWait {
public:
    TMenusWait() { SetMenuState(stateBefore & ~MenuBarAccepts); }
    ~TMenusWait()
    {
        SetMenuState(stateBefore);
        MarkSideMenu(true);
    }
    TMenusWait(const TMenusWait&) = delete;
    static void MarkSideMenu(bool available)
    {
        constexpr int entries = 26;
        for (int entry = 0; entry < entries; entry++) SetSideMenuMark(entry, available);
    }

private:
    const int stateBefore = MenuState;
};

// --- the steps ---

bool WizardLoadReliefFile()
{
    constexpr int reliefSources = 22;
    const auto file = AskPictureFile(reliefSources);
    UiInterrupt = 0;
    if (file.empty()) return false;
    WaitMouseRelease();
    return WizardLoadRelief(file);
}

bool WizardMachineRelief(bool oneTool)
{
    SetProjectionFlag(false);
    const THelpAbout help(oneTool ? 1787 : 1757);
    if (oneTool) MachineReliefFinishing();
    else MachineReliefThreeTools();
    PLayerFilesUsed = AnyLayerFileUsed(ReliefPathLayers);
    if (ErrorCode > 0 || !PLayerFilesUsed) return false;
    ShowPaths3D(ViewPLayers);
    return true;
}

// Returns the step that comes next.
int RunStep(int step, bool oneTool)
{
    if (StoredViewValid != ViewOfDrawing) ShowPlateWithRelief();          // a view of the paths stood there
    if (step == StepLoad) return WizardLoadReliefFile() ? StepFilter : StepLoad;
    if (step == StepOutput) return OutputReliefPaths() ? StepLoad : FitsRelief(PathsOfRelief) ? StepOutput : StepMachine;
    if (!HasRelief()) return StepLoad;
    if (step == StepMachine) return WizardMachineRelief(oneTool) ? StepOutput : StepMachine;
    if (step == StepFilter) ReliefFilterMenu();
    else ReliefMirrorRotateMenu();
    return step + 1;
}

void ReliefWizardNavigator(bool oneTool)
{
    TPopupMenuRecord menu{.Title = ProductName(), .PictureName = "ReliefAssistent", .PictureWidth = 84, .PictureHeight = 133};
    menu.Entries = {{GetProgramText(598), "IMPORT"}, {GetProgramText(1347), "RelFiltern"}, {MenuTextOfCommand(1738), "Spiegeln"},
                    {GetProgramText(3939), "RelFrKorr"}, {GetProgramText(3899), "ExportFr"}};
    RunNavigator(menu, oneTool ? CommandStlWizard : CommandNavigator, [=](TWizardStep step) {
        constexpr int commandsOfSteps[] = {3306, 1741, 1738, 1757, 9926};
        const THelpAbout help(commandsOfSteps[step]);
        return TWizardStep(RunStep(step, oneTool));
    });
}

// --- the module ---

void ShowMachinedPaths(int mode)
{
    constexpr int messageNoPaths = 1254;
    if (!ReliefPathsPresent(1) || !AnyLayerFileUsed(ReliefPathLayers)) ErrorBox(messageNoPaths);
    else ShowPaths3D(mode);
}

struct TWizardCommand { int number; void (*run)(); };
constexpr TWizardCommand WizardCommands[] = {
    {632, UndoRelief},
    {636, [] { StepInReliefHistory(true); }},
    {944, [] { OpenToolLibrary(0, ToolPagePlain); }},
    {945, [] { OpenToolLibrary(0, ToolPagePlain); }},
    {946, [] { OpenToolLibrary(0, ToolPagePlain); }},
    {1091, [] { RunCommand(1091); }},
    {1092, [] { RunCommand(CommandSettings); }},
    {1102, RedrawRelief},
    {1105, ShowPlateWithRelief},
    {1106, [] { ZoomOut("", ModeRelief); }},
    {1107, [] { ZoomWindow("", ModeRelief); }},
    {1111, [] { ZoomToDataSet("", ModeRelief); }},
    {1114, [] { ZoomChoiceMenu("", ModeRelief); }},
    {1115, [] { if (ReliefDisplaySettingsMenu()) RedrawRelief(); }},
    {1201, [] { ShowMachinedPaths(ViewPLayers); }},
    {1202, [] { ShowMachinedPaths(ViewPLayers | ViewZoomed); }},
    {1702, UndoRelief},
    {1710, ReliefRowProfileProbe},
    {1711, ReliefRetouchMenu},
    {1712, ReliefTwoPointEdit},
    {1713, ReliefBrushCommand},
    {1714, [] { RunReliefObjectCommand(1714); }},
    {1718, ReliefRampCommand},
    {1738, ReliefMirrorRotateMenu},
    {1739, ReliefPositionMenu},
    {1740, ReliefScaleMenu},
    {1741, ReliefFilterMenu},
    {1747, ReliefRenderView},
    {1749, ReliefLimitsPopup},
    {1750, ShowReliefInfoWindow},
    {1751, [] { WizardLoadReliefFile(); }},
    {1752, [] { SaveReliefAs(); }},
    {1757, [] { WizardMachineRelief(false); }},
    {1760, LayerMachiningCommand},
    {1762, [] { ReliefLimitsMenu(); ZoomToRelief(); }},
    {1767, ReliefRegionFromPoint},
    {1776, [] { MeasureDistance(); }},
    {1781, ReliefGraphicMenu},
    {1786, ReliefRaiseToLevel},
    {3095, SaveToolLibrary},
    {3096, [] { LoadToolLibrary(); }},
    {3191, ChooseControlProgram},
    {3306, [] { WizardLoadReliefFile(); }},
    {6002, [] { ReliefWizardNavigator(false); }},
    {7901, [] { RunCommand(CommandProgramHelp); }},
    {7926, [] { RunCommand(CommandChooseLayer); RedrawRelief(); }},
    {7927, [] { RunCommand(CommandClickedLayer); RedrawRelief(); }},
    {7940, OpenEditionHelp},
    {9900, [] { RestoreMainScreen(WizardPage); }},
    {9927, [] { OutputReliefPaths(); }},
};

void SetWizardSampleFolder()
{
    const auto samples = ProgramFolder + "Muster";
    if (GetParam(PictureFolderBlock).str() == ProgramFolder && DirectoryThere(samples))
        PutParam(PictureFolderBlock, TText<255>(samples + "\\"));
}

void SetWizardMachiningDefaults()
{
    constexpr int finishingStartTool = 8;
    auto params = GetParam(ReliefMachiningBlock);
    if (std::ranges::any_of(params.passes, [](const auto& record) { return record.ToolIndex >= 0; })) return;
    params.passes[PassFinishing] = {.ToolIndex = finishingStartTool, .Strategy = 'H'};
    params.filtersSpikes() = 1;
    PutParam(ReliefMachiningBlock, params);
}

// The screen of the wizard for as long as it lives. The selection waits, and serves as the boundary of the machining.
class TWizardScreen {
public:
    TWizardScreen()
    {
        EnterGraphicsSubMode();
        ApplyPaletteSetting();
        CheckReliefFileSanity();
        ShowObjectVectors = LayerActive[ReliefObjectLayer];
        LoadMenuBar(WizardPage);
        RestoreMainScreen(WizardPage);
        ZoomToRelief();
        DrawReliefLegend();
    }
    ~TWizardScreen()
    {
        PLayerFilesUsed = AnyLayerFileUsed(ReliefPathLayers);
        ShowObjectVectors = false;
        LeaveGraphicsSubMode(-1);
        EraseShadeLegend();
    }
    TWizardScreen(const TWizardScreen&) = delete;

private:
    const TModuleScreen screen{ModuleReliefWizard, ViewButtons, SelectionWaits, true};
};

}  // namespace

void RunNavigator(TPopupMenuRecord menu, int command, const std::function<TWizardStep(TWizardStep)>& runStep, int endText)
{
    enum { Next = 6, Back, Help, End };
    auto settings = GetParam(GeneralBlock);
    settings.StartOptions |= PhotoNoticeShown;
    PutParam(GeneralBlock, settings);
    menu.X = WorkRight;
    menu.Y = WorkTop + 128;
    menu.FrameKind = BoxGradientFromRight;
    menu.DimBackground = false;
    menu.Entries.insert(menu.Entries.end(), {{GetProgramText(1566), "weiterv", EntryBlue}, {GetProgramText(1567), "zurueckv", EntryBlue},
                                             {GetProgramText(1154), "HILFE_W", EntryBlue}, {GetProgramText(endText), "EndNavig", EntryBlue}});
    const TMenusWait menus;
    const THelpAbout help(command);
    for (;; ReportAndForgetError()) {
        TMenusWait::MarkSideMenu(false);                   // a step may have drawn it anew
        for (int step = StepLoad; step <= StepOutput; step++) menu.Entries[step].State = step == WizardStep ? EntryBlack : EntryGrey;
        const int chosen = ShowPopupMenu(menu);
        if (chosen == End) WizardStep = StepLoad;
        if (chosen < 1 || chosen == End) return;
        if (chosen == Help) ShowHelpTopic(command);
        if (chosen == Next || chosen == Back) {
            const int step = WizardStep + (chosen == Next ? 1 : -1);
            if (step < StepLoad || step > StepOutput) AlertSound();
            else WizardStep = step;
        } else if (chosen - 1 == WizardStep) {
            WizardStep = runStep(TWizardStep(WizardStep));
        }
    }
}

bool WizardLoadRelief(std::string_view file)
{
    const auto extension = UpperCaseGerman(ExtractFilePart(file, 'E'));
    const TOneUndoStep step;
    const bool isRelief = extension == ".HRL" || extension == ".HRP" || extension == ".HRS" || extension == ".RLF";
    const bool loaded = extension == ".STL" ? ImportStlAsRelief(file)
                      : extension == ".DXF" ? ImportDxf3DFaceAsRelief(file)
                      : isRelief            ? LoadReliefFile(file)
                                            : ImportPictureAsRelief(file, ImportAsItIs);
    if (!loaded) return false;
    TakeUndoSnapshot(UndoReliefPaths);
    DeletePLayersFrom(0);                     // they would pass for those of this one
    ForgetReliefOf(PathsOfRelief);
    WizardStep = StepFilter;
    ZoomToRelief();
    return true;
}

static void LoadStartToolLibrary()          // while the user has no tools of his own
{
    const auto library = DataFolder + "StartWerkz.WZB", shipped = ProgramFolder + "StartWerkz.WZB";
    const auto& file = FileThere(library) ? library : shipped;
    const auto tools = !AnyToolDefined(LayerToolCount - 1) && FileThere(file) ? ReadToolLibrary(file) : std::nullopt;
    for (int number = 0; tools && number < int(tools->size()) && IsEmptyTool(ReadToolRecord(number)); number++) {
        auto tool = (*tools)[number];
        tool.ToolColor = ReadToolRecord(number).ToolColor;    // that of its layer
        StoreToolRecord(number, tool);
    }
}

void RunReliefWizard()
{
    const TWizardScreen screen;
    TDrawingProjection projection;
    SetWizardSampleFolder();
    LoadStartToolLibrary();
    SetWizardMachiningDefaults();
    WizardStep = StepLoad;
    ReliefWizardNavigator(false);
    const auto prepare = [] {
        PLayerFilesUsed = AnyLayerFileUsed(ReliefPathLayers);
        UpdateLayerButtons();
        DrawReliefLegend();
        CursorKind = DefaultCursorKind = CursorArrow | CursorTemporary;
    };
    const auto run = [&](int command) {
        RestoreButtonBar();
        const auto row = std::ranges::find(WizardCommands, command, &TWizardCommand::number);
        const bool known = row != std::end(WizardCommands) || TDrawingProjection::Serves(command);
        if (known && StoredViewValid != ViewOfDrawing) ShowPlateWithRelief();
        if (row != std::end(WizardCommands)) row->run();
        else if (known) projection.Run(command);
        else if (command > MenuPageCommand && command <= MenuPageCommand + HighestMenuPage) RestoreMainScreen(command - MenuPageCommand);
    };
    RunModuleLoop({.prepare = prepare, .run = run, .ends = [](int command) { return command >= CommandLeaveModule; }});
}

void RunStlMillingWizard()
{
    const TWizardScreen screen;
    ReliefWizardNavigator(true);
}
