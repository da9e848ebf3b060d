#include "machines/output/direct_output.h"

#include <cmath>

#include "formats/exported.h"
#include "machines/output/moves.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "store/path_moves.h"
#include "ui/drawing.h"
#include "ui/widgets/status_message.h"

namespace {

// --- records ---

void MoveAbove(TOutputRun& run, float x, float y)
{
    LeaveWork(run);
    if (run.state == TToolState::AtTop) CrossAtTop(run, x, y);
    MoveJobPoint(run, RapidMove, {x, y, SafeZ(run)});
}

void FeedTo(TOutputRun& run, TMachinePoint point)
{
    const auto from = run.previous;
    if (point == from && run.state == TToolState::InWork) return;
    const bool straightDown = point.x == from.x && point.y == from.y && point.z >= from.z;
    const bool steep = DescendsSteeply({KindLine, from.x, from.y, from.z}, {KindLine, point.x, point.y, point.z});
    UseSpeed(run, straightDown ? TSpeedMode::Plunge : steep ? TSpeedMode::SteepRamp : TSpeedMode::Cut);
    MoveJobPoint(run, WorkingMove, point);
}

// A ramp that goes deeper than an infeed is entered above the place where it reaches the pass's depth.
void MoveAboveCrossing(TOutputRun& run, const TVectorRecord& to, float depth)
{
    const float share = depth / to.z;
    MoveAbove(run, std::lerp(run.previous.x, to.x, share), std::lerp(run.previous.y, to.y, share));
}

void EnterWork(TOutputRun& run, const TVectorRecord& to, const TDepthPass& pass)
{
    const bool withoutStart = run.state == TToolState::AtTop;             // a run that begins within a contour
    run.status.Contour++;
    if (run.driven) MachineCountStep(run.machine);
    if (withoutStart) MoveAbove(run, to.x, to.y);
    else if (to.kind == KindLine && pass.Factor < 1 && to.z >= pass.Depth) MoveAboveCrossing(run, to, pass.Depth);
    MoveJobPoint(run, RapidMove, {run.previous.x, run.previous.y, run.approachZ});
}

void CutTo(TOutputRun& run, const TVectorRecord& to, const TDepthPass& pass)
{
    if (ToolIsWorn(run)) ReplaceWornTool(run);
    if (run.state != TToolState::InWork) EnterWork(run, to, pass);
    const float z = run.surfaceZ + DepthInPass(to, run.tool.FEt, pass);
    if (to.kind == KindPoint) FeedTo(run, {run.previous.x, run.previous.y, z});
    FeedTo(run, {to.x, to.y, z});
}

void TakeFeed(TOutputRun& run, const TVectorRecord& record)
{
    if (record.kind == KindToolPlunge) SetFeedZ(run, record.z);
    if (record.kind == KindToolDepths) SetFeedXY(run, record.x);
}

void SwitchOutput(const TOutputRun& run, const TVectorRecord& record)
{
    constexpr float highest = 255;
    if (run.driven && std::abs(record.x) <= highest && std::abs(record.y) <= highest)
        MachineSwitchOutput(run.machine, int(std::lround(record.x)), int(std::lround(record.y)));
}

// --- paths, copies and passes ---

class TJobSender {
public:
    explicit TJobSender(TOutputRun& started) : run(started), window(started.status) {}
    void SendCopies(const TOutputStart& start);

private:
    void SendJobPass(const TOutputStart& start);
    void SendPath(const TOutputStart& start);
    void SendRecords(std::span<const TVectorRecord> records, const TDepthPass& pass);
    void CutRegistrationMarks();
    void HaltBetweenPasses();
    void StartCounting(double length) { run.status.LengthCut = 0, run.status.TotalLength = length; }
    bool GoesOn();

    TOutputRun& run;
    TRunStatusWindow window;
};

int LastPathOf(const TOutputJob& job, const TOutputStart& start) { return start.OnlyThisPath ? start.Path : int(job.Paths.size()) - 1; }

TOutputStart StartOfLaterCopies(const TOutputStart& start) { return {.Path = start.OnlyThisPath ? start.Path : 0, .OnlyThisPath = start.OnlyThisPath}; }

std::span<const TVectorRecord> RecordsBefore(const TOutputJob& job, const TOutputStart& start)
{
    return RecordsOfPath(job, start.Path).first(FirstRecordOf(job, start) - job.Paths[start.Path].First);
}

double LengthOfCopy(const TOutputJob& job, const TOutputStart& start)
{
    const auto& first = job.Tools[start.Path];
    double length = -CutLength(RecordsBefore(job, start), first.FEt) - start.Pass * double(first.Weg);
    for (int path = start.Path; path <= LastPathOf(job, start); path++)
        length += double(DepthPassesOf(job, path).size()) * job.Tools[path].Weg;
    return length;
}

bool TJobSender::GoesOn()
{
    if (MachineError == 0 && window.UserStops()) FailMachine(MachineCancelled);
    return MachineError == 0;
}

void TJobSender::SendRecords(std::span<const TVectorRecord> records, const TDepthPass& pass)
{
    for (const auto& record : records) {
        if (!GoesOn()) return;
        if (IsMoveRecord(record)) MoveAbove(run, record.x, record.y);
        else if (IsCutRecord(record)) CutTo(run, record, pass);
        else if (record.kind == KindMachineOutput) SwitchOutput(run, record);
        else TakeFeed(run, record);
    }
}

void TJobSender::SendPath(const TOutputStart& start)
{
    if (!GoesOn()) return;                    // before a tool is changed and the spindle started
    const auto& tool = run.job.Tools[start.Path];
    const auto passes = DepthPassesOf(run.job, start.Path);
    TakeToolValues(run, tool);
    ChangeToolForPath(run, start.Path == 0);
    run.status.Contours = run.job.Paths[start.Path].Contours;
    StartCounting(LengthOfCopy(run.job, {.Path = start.Path, .Record = start.Record, .Pass = start.Pass, .OnlyThisPath = true}));

    auto done = RecordsBefore(run.job, start);                // in the first pass only
    for (size_t i = std::min(size_t(start.Pass), passes.size() - 1); i < passes.size() && MachineError == 0; i++, done = {}) {
        const auto records = RecordsOfPath(run.job, start.Path).subspan(done.size());
        if (!records.empty() && !IsMoveRecord(records.front()) && run.state != TToolState::AtTop) LiftToTop(run);
        TakeToolValues(run, tool);
        for (const auto& record : done) TakeFeed(run, record);
        run.status.Contour = CountContours(done) - (!done.empty() && !records.empty() && IsCutRecord(done.back()) && IsCutRecord(records.front()));
        SendRecords(records, passes[i]);
    }
}

void TJobSender::CutRegistrationMarks()
{
    const auto tool = ToolOfMarks(run.machine);
    if (!tool || !GoesOn()) return;
    const auto marks = RegistrationMarks(run.machine.MarkKind, JobBox(run.machine, run.job));
    TakeToolValues(run, *tool);
    ChangeToolForPath(run, run.job.Paths.size() == 1);
    run.status.Contour = 0;
    run.status.Contours = CountContours(marks);
    StartCounting(CutLength(marks, run.tool.FEt));
    SendRecords(marks, {});
    LeaveWork(run);
}

void TJobSender::SendJobPass(const TOutputStart& start)
{
    SendPath(start);
    for (int path = start.Path + 1; path <= LastPathOf(run.job, start) && MachineError == 0; path++) SendPath({.Path = path});
    LeaveWork(run);
    CutRegistrationMarks();
}

void TJobSender::HaltBetweenPasses()
{
    constexpr int haltBeforePass = 1104;
    if (run.machine.OpenOption != 'J') return;
    const bool haltsByItself = run.machine.MachineType == TypeDinIso;
    if (!haltsByItself && !AskGoOn({haltBeforePass})) FailMachine(MachineCancelled);
    MachineToolChangeStop(run.machine);
}

void TakeStartPosition(TOutputRun& run, const TOutputStart& start)
{
    if (const auto told = run.driven ? MachineQueryPosition(run.machine) : std::nullopt) run.at = {told->x, told->y, 0};
    if (run.machine.MachineType != TypeDinIso || (run.status.Copy > 1 && !OutputsArray(run.machine))) return;
    const auto stored = run.at;               // the file's head has gone to the device, at a height that nobody knows
    run.at = {CurrentDevice(run.machine).X, CurrentDevice(run.machine).Y, 0};
    TakeToolValues(run, run.job.Tools[start.Path]);
    LiftToTop(run);
    run.at = stored;
}

void TJobSender::SendCopies(const TOutputStart& start)
{
    const auto& machine = run.machine;
    const bool array = OutputsArray(machine);
    const int columns = machine.ArrayColumns;
    const int copies = run.status.Copies = array ? columns * machine.ArrayRows : run.driven ? machine.RepeatCount + 1 : 1;
    const int first = array ? std::min((start.Row - 1) * columns + start.Column - 1, copies - 1) : 0;
    run.status.RunLength = LengthOfCopy(run.job, start) + (copies - first - 1) * LengthOfCopy(run.job, StartOfLaterCopies(start));

    for (int copy = first; copy < copies && MachineError == 0; copy++) {
        if (!array && copy > 0) HaltBetweenPasses();
        if (!array || copy == first) StartJobPreview(run);
        run.status.Copy = copy + 1;
        run.placement = PlacementOf(machine, run.job, copy % columns + 1, copy / columns + 1);
        if (!array || copy == first) TakeStartPosition(run, start);
        SendJobPass(copy == first ? start : StartOfLaterCopies(start));
        if (machine.ParkAtEnd == 'J' && (!array || copy == copies - 1)) ParkAfterJob(run);
        StopSpindle(run, copy == copies - 1);
    }
}

// --- the run ---

void LeaveMachineSafe(TOutputRun& run)
{
    const TDespiteMachineError despite;
    UseSpeed(run, TSpeedMode::Rapid);
    ParkAfterJob(run);
    StopSpindle(run, true);
    MachineStop(run.machine);
}

// False when the tool may still be in the work.
bool Send(TOutputRun& run, const TOutputStart& start)
{
    const TWholeCommands wholeCommands;
    TJobSender sender(run);
    if (run.driven) MachineOpen(run.machine, std::span(run.job.Tools).subspan(start.Path));
    run.toolLength = ToolLength(run.machine, run.machine.SpindleTool);
    run.at = {run.machine.LastMachineX, run.machine.LastMachineY, 0};
    const bool begun = MachineError == 0;
    if (begun) sender.SendCopies(start);
    if (begun && run.driven && MachineError != 0) LeaveMachineSafe(run);
    if (run.preview) FinishPreview(*run.preview);
    if (run.driven) MachineClose(run.machine);
    return !begun || KindOfMachineError(MachineError) != MachinePortFailed;
}

bool FitsOnTable(const TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start)
{
    const auto box = BoxOnMachine(machine, job, start);
    MachineError = machine.CheckTravelLimits == 'J' ? ExceededLimit(machine, box) : 0;
    if (MachineError != 0) ShowLimitPicture(machine, job, box);
    return MachineError == 0;
}

}  // namespace

bool RunDirectOutput(TMachineRecord& machine, const TOutputJob& job, const TOutputStart& start, TOutputTarget target)
{
    constexpr int allSent = 4600, notFinished = 4601, toolMayBeInWork = 4602, checkMachine = 4603, noDriver = 4699;
    ErrorCode = 0;
    MachineError = job.Paths.empty() ? MachineJobUnusable : 0;
    if (MachineError != 0 || !FitsOnTable(machine, job, start)) return ReportMachineError();

    TOutputRun run{machine, job, target == ToMachine};
    const bool safe = Send(run, start), finished = MachineError == 0;
    const int outcome = !finished ? notFinished : IsOneOf(machine, {TypeNone, TypeIselCpm}) ? noDriver : allSent;
    if (run.driven) ShowStatusMessage(GetProgramText(outcome), outcome == allSent ? int(ColorBlack) : ColorRed);
    ReportMachineError();
    if (!safe) ErrorBoxText(TextLines({notFinished, toolMayBeInWork, checkMachine}));
    ErrorCode = finished ? 0 : ErrorAborted;
    return finished;
}
