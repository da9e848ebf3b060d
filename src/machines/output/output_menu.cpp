#include "machines/output/output_menu.h"

#include "documents/drawing_export.h"
#include "machines/machine_interface.h"
#include "machines/output/placement.h"
#include "machines/output/start_window.h"
#include "machines/output/tool_change.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constexpr int ToolsOfHeadsLimited = 2325;

bool Refuse(std::initializer_list<int> reason)
{
    SignalBeep();
    InfoBox(TextLines(reason));
    return false;
}

std::vector<TToolRecord> ToolsOfRun(const TMachineRecord& machine, const TOutputJob& job)
{
    auto tools = job.Tools;
    if (const auto marks = ToolOfMarks(machine)) tools.push_back(*marks);
    return tools;
}

bool ToolsFitBelowTop(const TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int lengthsTopic = 7803;
    const auto tooLong = [&](const TToolRecord& tool) { return HasToolSlot(tool.WSt) && ToolLength(machine, tool.WSt) >= CurrentDevice(machine).Z; };
    const bool hasTop = ProgramControlsZ(machine) && machine.MachineType != TypeGravograph;         // whose Z 0 lies on the work
    if (!hasTop || machine.ToolLengthControl == 0 || std::ranges::none_of(ToolsOfRun(machine, job), tooLong)) return true;
    AlertSound();
    ShowHelpTopic(lengthsTopic);
    return false;
}

bool CheckBeforeOutput(const TMachineRecord& machine, const TOutputJob& job)
{
    if (IsOneOf(machine, {TypeNone, TypeDinIso, TypeRoland3D, TypeRoland2D})) return true;
    if (!MeasuringSurfaceFitsTool(machine)) return Refuse({TextCancel, 1240, 1241, 1593, 1594, 1595, 1596});
    if (!ToolsFitBelowTop(machine, job)) return false;
    MachineError = GoesTooDeep(machine, job) ? MachineBeyondTravelZ : 0;
    return ReportMachineError();
}

// Two heads, and each has its turn once from the job's beginning.
bool CheckHeads(const TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start)
{
    const bool fromBeginning = start.Path == 0 && FirstRecordOf(job, start) == job.Paths.front().First && !start.OnlyThisPath;
    const bool inTurn = fromBeginning && machine.ToolMagazine != 'J' && CountToolChanges(machine, job, start) <= 2;
    return machine.HeadSpacingX == 0 || job.Paths.size() == 1 || inTurn || Refuse({TextCancel, ToolsOfHeadsLimited});
}

bool ConfirmOneTool(const TMachineRecord& machine, int changes)
{
    if (!ChangesNoTools(machine) || changes < 2) return true;
    constexpr int tools = 1683, changesNone = 7530, oneCutsAll = 7531;
    return AskGoOn(std::to_string(changes) + ' ' + TextLines({tools, changesNone, oneCutsAll}));
}

// A tool without a feed would stand in the work, or take over that of the path before.
bool CheckFeeds(const TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int noFeed = 4604;
    return std::ranges::all_of(ToolsOfRun(machine, job), [](const TToolRecord& tool) { return tool.VXY > 0 && tool.EVZ > 0; }) || Refuse({TextCancel, noFeed});
}

// The mark's tool is one more change, which would move the zero on to a head that isn't there.
bool CheckMarksOnHeads(const TMachineRecord& machine, const TOutputJob& job)
{
    const auto marks = ToolOfMarks(machine);
    return machine.HeadSpacingX == 0 || !marks || marks->WSt == job.Tools.back().WSt || Refuse({TextCancel, ToolsOfHeadsLimited});
}

std::optional<TOutputStart> ChooseOutputStart(const TMachineRecord& machine, TOutputJob& job)
{
    constexpr int choosePathByTool = 2442;
    if (machine.MachineType == TypeRoland2D) return RunStartWindow(machine, job);
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(2437),
                          .Entries = {{GetProgramText(854), "AbMarke"}, {GetProgramText(2438), "WERKZEUGOBJ"}}, .Marked = 1,
                          .HintLines = {GetProgramText(2439), GetProgramText(2440), GetProgramText(2441)}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) return RunStartWindow(machine, job);
    TOutputStart start{.OnlyThisPath = true};
    return chosen == 2 && EditJobTools(job, choosePathByTool, start.Path) ? std::optional(start) : std::nullopt;
}

}  // namespace

bool StartDirectOutput(TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start, TOutputTarget target)
{
    if (target == ToScreen || job.Paths.empty()) return RunDirectOutput(machine, job, start, target);
    if (!CheckHeads(machine, job, start) || !CheckMarksOnHeads(machine, job)) return false;
    if (!CheckFeeds(machine, job) || !CheckBeforeOutput(machine, job)) return false;
    if (!ConfirmOneTool(machine, CountToolChanges(machine, job, start))) return false;
    ClearWorkArea();
    if (machine.HeadSpacingX != 0) PrintStatusLine(1, GetProgramText(ToolsOfHeadsLimited), ColorWhite, ColorRed);
    const bool finished = RunDirectOutput(machine, job, start, target);
    if (finished) NoteExportWentOut();
    StoreMachineRecord(machine);
    return finished;
}

void StartDirectOutputFromChoice(TMachineRecord& machine, TOutputJob& job, TOutputTarget target)
{
    if (const auto start = ChooseOutputStart(machine, job)) StartDirectOutput(machine, job, *start, target);
}
