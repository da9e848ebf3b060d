#include "machines/machine_module.h"

#include <utility>

#include "machines/drivers/vhf_cnc750.h"
#include "machines/machine_dialogs.h"
#include "machines/machine_interface.h"
#include "machines/machine_settings.h"
#include "machines/output/output_menu.h"
#include "machines/output/status_window.h"
#include "machines/output/tool_change.h"
#include "machines/probing/probe_and_mill.h"
#include "machines/probing/surface_probing.h"
#include "machines/probing/tool_probing.h"
#include "machines/tool_measuring.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "screen/screen_layout.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "tools/tool_dialog.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

struct TModule {
    const std::string file;
    TMachineRecord machine;
    TOutputJob job;
    bool summaryStands = false;
};

class TMachineScreen {
public:
    TMachineScreen() { SetMenuState(BarButtonsAccept); }
    ~TMachineScreen()
    {
        ClearSidePanel();
        ActiveModule = module;
        MainScreenActive = mainScreen;
        ButtonBarMode = buttonBar;
        CursorKind = cursor;
        SetMenuState(menuState);
        RebuildMainScreen();
        RestoreMainScreen(page);
        ZoomToExtents(view);
    }
    TMachineScreen(const TMachineScreen&) = delete;

private:
    const int module = std::exchange(ActiveModule, ModuleMachine), buttonBar = std::exchange(ButtonBarMode, ZoomButtons);
    const bool mainScreen = std::exchange(MainScreenActive, false);
    const int menuState = MenuState, page = SideMenuPage;
    const uint8_t cursor = CursorKind;
    const TExtentsRecord view = LastZoomExtents;
};

void ChooseMachineType(TModule& m)
{
    constexpr int title = 4613;
    constexpr struct { TMachineType type; const char* icon; } offered[] = {
        {TypeMimaki, "FilterMimaki"}, {TypeLangMcg, "LANGICON"}, {TypeVhf, "LOGO_VHF"}, {TypeGravograph, "GravographIco"},
        {TypeRoland2D, "MaschFraes"}, {TypeRoland3D, "MaschFraes"},
    };
    auto menu = MenuAtCursor(title);
    menu.Chosen = 1;
    for (const auto& [type, icon] : offered) menu.Entries.push_back({std::string(MachineTypeName({.MachineType = type})), icon});
    if (ShowPopupMenu(menu) <= 0) return;

    const auto type = offered[menu.Chosen - 1].type;
    if (type == TypeVhf) {
        RequestVhfInit();
        ShowVhfHints();
    }
    if (type != m.machine.MachineType) ChangeMachineType(m.machine, type);
}

void ShowJob(TModule& m) { RedrawToExtents(m.file, PlateExtents, ModeFileWithoutZoom); }

void ShowJobAndSummary(TModule& m)
{
    ShowJob(m);
    ShowMachineSummary(m.machine, m.job);
}

void EditPathTools(TModule& m)
{
    constexpr int title = 1509;
    int path = 0;
    EditJobTools(m.job, title, path, ToolPageInfeeds);
}

enum TNeeds { AnyMachine, MeasuresTools, Probes };
enum TShows { KeepsPicture, ChangesSummary, DrawsMeanwhile, DrawsItself };

struct TCommand {
    int number;
    void (*run)(TModule&);
    TShows shows = ChangesSummary;
    TNeeds needs = AnyMachine;
};

constexpr TCommand Commands[] = {
    {1101, ShowJob, KeepsPicture},
    {1105, ShowJob, KeepsPicture},
    {1106, [](TModule& m) { ZoomOut(m.file, ModeFileWithoutZoom); }, KeepsPicture},
    {1107, [](TModule& m) { ZoomWindow(m.file, ModeFileWithoutZoom); }, KeepsPicture},
    {3208, ChooseMachineType},
    {3209, [](TModule& m) { RunMachineParameterPanel(m.machine); }},
    {3210, [](TModule& m) { RunToolMeasuringPanel(m.machine); }, ChangesSummary, MeasuresTools},
    {3211, [](TModule& m) { RunFurtherSettingsPanel(m.machine, m.job); }},
    {3214, [](TModule& m) { RunToolProbingWizard(m.machine); }, ChangesSummary, MeasuresTools},
    {3218, EditPathTools},
    {3223, [](TModule& m) { RunToolChange(m.machine); }},
    {3224, [](TModule& m) { StartDirectOutput(m.machine, m.job, {}, ToMachine); }, DrawsMeanwhile},
    {3225, [](TModule& m) { StartDirectOutputFromChoice(m.machine, m.job, ToMachine); }, DrawsMeanwhile},
    {3226, [](TModule& m) { StartDirectOutput(m.machine, m.job, {}, ToScreen); }, DrawsItself},
    {3227, [](TModule& m) { StartDirectOutputFromChoice(m.machine, m.job, ToScreen); }, DrawsItself},
    {3228, [](TModule& m) { RunProbeAndMillMenu(m.machine, m.job); }, DrawsItself, Probes},
    {3229, [](TModule& m) { RunSurfaceProbing(m.machine); }, DrawsItself, Probes},
};

const TCommand* FindCommand(int number)
{
    const auto found = std::ranges::find(Commands, number, &TCommand::number);
    return found == std::end(Commands) ? nullptr : found;
}

void ShowMachineInMenu(const TMachineRecord& machine)
{
    SetSideMenuValue(0, MachineTypeName(machine));
    for (int entry = 0; const auto& line : ReadMenuPage(MachinePage)) {
        const auto* command = FindCommand(line.command);
        if (command && command->needs != AnyMachine)
            SetSideMenuMark(entry, command->needs == Probes ? machine.MachineType == TypeLangMcg : !ChangesToolsItself(machine));
        entry++;
    }
}

void RunModuleCommand(TModule& m, int number)
{
    const auto* command = FindCommand(number);
    if (!command) return;
    HideSoftCursor();
    CursorKind = CursorArrow;
    RestoreButtonBar();
    m.summaryStands = false;
    if (command->shows >= DrawsMeanwhile) GraphicMode = ModeCleared;
    command->run(m);
    GraphicMode = ModeFileWithoutZoom;
    m.summaryStands = command->shows == KeepsPicture || command->shows == DrawsItself;
    ReportMachineError();
}

TMachineRecord SoundMachineRecord()
{
    constexpr int error = 2955, parameters = 1256, notLoaded = 2463;
    const auto machine = ReadMachineRecord();
    if (IsSoundMachineRecord(machine)) return machine;
    InfoBox(TextLines({error, parameters, notLoaded}));
    return {};
}

}  // namespace

void RunMachineModule(std::string_view file)
{
    auto job = LoadOutputJob(file);
    if (!job) return;
    TModule m{std::string(file), SoundMachineRecord(), std::move(*job)};
    PresetFileMachine(m.machine);

    const THelpAbout help(0);                 // its commands explain themselves, not the format that led here
    const TMachineScreen screen;
    RebuildMainScreen();
    RestoreMainScreen(MachinePage);
    RestoreButtonBar();
    RunModuleLoop({
        .prepare = [&] {
            if (!std::exchange(m.summaryStands, true)) ShowJobAndSummary(m);
            ShowMachineInMenu(m.machine);
        },
        .run = [&](int command) { RunModuleCommand(m, command); },
        .keepSettings = [&] {
            StoreMachineRecord(m.machine);    // where it stands and what it holds, whatever else was cancelled
            KeepParams();
        },
    });
}
