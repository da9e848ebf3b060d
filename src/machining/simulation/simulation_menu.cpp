#include "machining/simulation/simulation_menu.h"

#include <functional>
#include <string>
#include <vector>

#include "documents/drawing_export.h"
#include "machining/simulation/player_2d.h"
#include "machining/simulation/virtual_milling.h"
#include "relief/views_3d.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_moves.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "tools/value_entry.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int HighlightedState = 33, MinimumWidth = 176, DialogFont = 2;
constexpr std::string_view JobFile = "VekSim.TMP";

struct TSimulation {
    TViewSettings settings = GetParam(ViewBlock);
    float feedFactor = 1;
};

// A line of a simulation's menu: what it shows now, and what choosing it changes. The last one starts.
struct TLine {
    std::function<std::string(const TSimulation&)> text;
    std::string icon;
    void (*choose)(TSimulation& simulation) = nullptr;
};

std::string Text(int number) { return GetProgramText(number); }

std::string Named(int caption, std::string_view value) { return Text(caption) + ": " + std::string(value); }

std::string ResolutionText(int resolution)
{
    constexpr int texts[] = {1051, 1043, 270, 1052, 1053, 1054};
    return Text(resolution >= 0 && resolution < 6 ? texts[resolution] : 1052);
}

template <int16_t TViewSettings::* Field>
void Toggle(TSimulation& simulation) { simulation.settings.*Field = !(simulation.settings.*Field); }

template <int16_t TViewSettings::* Field>
void MakeFiner(TSimulation& simulation) { simulation.settings.*Field = int16_t(simulation.settings.*Field > 0 ? simulation.settings.*Field - 1 : 5); }

const TLine TrackLine{[](const TSimulation& s) { return Text(s.settings.SimulationTrack ? 3355 : 3354); }, "FrSpur", Toggle<&TViewSettings::SimulationTrack>};
const TLine RapidsLine{[](const TSimulation& s) { return Text(s.settings.SimulationRapids ? 3357 : 3356); }, "_FSLEERWEGE",
                       Toggle<&TViewSettings::SimulationRapids>};
const TLine FeedLine{[](const TSimulation& s) { return Named(3353, RealToText(0, 3, s.feedFactor)); }, "_FSVORSCHUB",
                     [](TSimulation& s) { EnterToolValue(CursorY / 16 - 1, Text(3353), s.feedFactor, 0.1f, 20); }};
const TLine LightLine{[](const TSimulation& s) { return Named(1037, Text(s.settings.SimulationLit ? 100 : 101)); }, "RenderLicht",
                      Toggle<&TViewSettings::SimulationLit>};
const TLine ColorsLine{[](const TSimulation&) { return Text(1087); }, "PaletteAusw", [](TSimulation& s) {
    EditColorTable([] { RedrawView("", GraphicMode); });
    s.settings.PaletteKind = GetParam(ViewBlock).PaletteKind;
}};

template <int16_t TViewSettings::* Field>
TLine ResolutionLine(const char* suffix)
{
    return {[suffix](const TSimulation& s) { return Text(1901) + suffix + ": " + ResolutionText(s.settings.*Field); }, "RasterCut", MakeFiner<Field>};
}

TPopupMenuRecord MenuAtRightEdge(std::string title)
{
    return {.X = ScreenMaxX, .Y = CursorY - 32, .Title = std::move(title)};
}

// True: the user wants to see it. The settings are kept then.
bool EditSimulation(const std::string& title, const std::vector<TLine>& lines, TSimulation& simulation)
{
    auto menu = MenuAtRightEdge(title);
    const int start = int(lines.size()) + 1;
    for (;;) {
        menu.Entries.clear();
        for (const auto& line : lines) menu.Entries.push_back({line.text(simulation), line.icon});
        menu.Entries.push_back({Text(2040), "OK", HighlightedState});
        const int chosen = ShowPopupMenuEx(menu, 24, MenuClosesOnChoice, DialogFont, MinimumWidth);
        if (chosen < 1) return false;
        if (chosen == start) break;
        lines[chosen - 1].choose(simulation);
    }
    PutParam(ViewBlock, simulation.settings);
    return true;
}

TPathPlay PlayOf(const TSimulation& simulation)
{
    return {.track = simulation.settings.SimulationTrack != 0, .rapidMoves = simulation.settings.SimulationRapids != 0, .feedFactor = simulation.feedFactor};
}

// What the machine left stays in view until the user has seen it.
void EndSimulation(bool finished)
{
    if (finished) {
        PrintStatusLine(0, Text(2263));
        WaitForInput();
        WaitMouseRelease();
    }
    ClearStatusLine();
    RedrawInMode(ModeDrawing);
}

// The layer as an output would have it: with its texts, beside the lines that are marked so, and at full depth right behind a tab.
bool CollectShownJob()
{
    const bool toolKnown = CurrentToolUsable() || !CollectPathTools(ReadVectorFile(CurrentLayerFile())).empty();
    if (toolKnown && WriteLayersForExport(JobFile, {CurrentLayer}, true, false)) return WriteVectorFile(JobFile, MovesAtTrueDepths(ReadVectorFile(JobFile)));
    if (!toolKnown || ErrorCode == ErrorNoData) {
        ErrorBox(toolKnown ? MessageNothingThere : MessageToolIncomplete);
        ErrorCode = 0;                        // told
    }
    return false;
}

template <class TShow>
void ShowJob(TShow show)
{
    EndSimulation(CollectShownJob() && show());
    DeleteFileIfThere(JobFile);
}

void Play(const TPathPlay& play)
{
    ShowJob([&] { return PlayPathFile2D(JobFile, play); });
}

void Simulation2DMenu()
{
    TSimulation simulation;
    if (EditSimulation("2D " + Text(3360), {TrackLine, RapidsLine, FeedLine}, simulation)) Play(PlayOf(simulation));
}

void ShapeSimulationMenu()
{
    TSimulation simulation;
    const auto resolution = ResolutionLine<&TViewSettings::SimulationResolution2D>("");
    if (!EditSimulation(Text(4256), {TrackLine, RapidsLine, FeedLine, resolution, LightLine, ColorsLine}, simulation)) return;
    SelectPalette(simulation.settings.PaletteKind);
    auto play = PlayOf(simulation);
    play.overRelief = true;
    play.resolution = simulation.settings.SimulationResolution2D;
    play.lit = simulation.settings.SimulationLit != 0;
    Play(play);
}

void VirtualMillingMenu()
{
    TSimulation simulation;
    const auto& settings = simulation.settings;
    const auto cells = ResolutionLine<&TViewSettings::SimulationResolution2D>(" 2D"), samples = ResolutionLine<&TViewSettings::SimulationSamples3D>(" 3D");
    if (!EditSimulation(Text(4257), {FeedLine, cells, samples, LightLine, ColorsLine}, simulation)) return;
    SelectPalette(settings.PaletteKind);
    const TVirtualMilling how{settings.SimulationResolution2D, settings.SimulationSamples3D, settings.SimulationLit != 0, simulation.feedFactor};
    ShowJob([&] { return RunVirtualMilling(JobFile, how); });
}

}  // namespace

void SimulationMenu()
{
    if (!ReturnSelectionToLayer()) return;
    auto menu = MenuAtRightEdge(Text(6133));
    menu.IconSize = 32;
    menu.Entries = {{"2D " + Text(3360), "1_SIMULAT2D32", 257}, {Text(4256), "1_SIMULAUFFORM32", 257}, {Text(4257), "1_VITUEL3DFRAES32", 257}};
    int chosen;
    do chosen = ShowPopupMenuEx(menu, 36, MenuClosesOnChoice, DialogFont, MinimumWidth);
    while (chosen < 0);
    if (chosen == 1) Simulation2DMenu();
    if (chosen == 2) ShapeSimulationMenu();
    if (chosen == 3) VirtualMillingMenu();
}

void VolumeViewCommand()
{
    if (ReturnSelectionToLayer() && CollectShownJob()) ShowReliefVolumeView(JobFile);
    DeleteFileIfThere(JobFile);
    RedrawInMode(ModeDrawing);
}
