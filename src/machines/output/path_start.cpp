// The tool and the spindle of a run, and the marks around the copies of an array.
#include "machines/output/moves.h"
#include "machines/output/tool_change.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/tool_table.h"

namespace {

int ToolInUse(const TOutputRun& run) { return StationInUse(std::max(int(run.tool.WSt), 1), run.sisterOfTool); }

void AskForToolWithoutSlot(TMachineRecord& machine, int tool)
{
    constexpr int withoutMeasuring = 1103;
    if (MachineError != 0) return;
    if (AskGoOn(GetProgramText(withoutMeasuring) + IntToText(tool))) machine.SpindleTool = int16_t(tool);
    else FailMachine(MachineCancelled);
}

void BringTool(TOutputRun& run, int tool, bool firstPath)
{
    auto& machine = run.machine;
    const bool byHand = machine.ToolMagazine != 'J';
    UseSpeed(run, TSpeedMode::Rapid);
    if (byHand && machine.HeadSpacingX != 0) {                // it sits in the next spindle
        if (!firstPath) run.placement.Zero.x += machine.HeadSpacingX;
        machine.SpindleTool = int16_t(tool);
        return MachineLift(machine);
    }
    MachineLift(machine);
    if (byHand && machine.ParkAtEnd == 'J' && machine.MachineType != TypeKuhlmann) MachineTravelTo(machine, machine.ParkX, machine.ParkY);
    InsertTool(machine, tool, &run.tool);
    if (byHand) MachineLift(machine);
}

void ChangeAndMeasure(TOutputRun& run, int tool, bool firstPath)
{
    auto& machine = run.machine;
    MachineOutputsOff(machine);
    if (machine.MachineType == TypeKuhlmann) MachineSelectTool(machine, tool);
    if (HasToolSlot(tool)) {
        BringTool(run, tool, firstPath);
        MeasureTool(machine, run.tool.FrText);
        run.toolLength = ToolLength(machine, tool);
    } else {
        AskForToolWithoutSlot(machine, tool);
    }
    MachineTravelTo(machine, run.at.x, run.at.y);
    run.at = {machine.LastMachineX, machine.LastMachineY, 0};     // elsewhere after a failure
    HeedStopWish();
    MachineOutputsRestore(machine, true);     // also where the job leaves the spindle alone: the pause has stopped it
    run.startedByChange = machine.MachineType != TypeLangMcg;         // that one restores only what ran
}

void StartSpindle(TOutputRun& run)
{
    const float wanted = run.status.SpindleSpeed = run.tool.Spd;
    if (!run.driven || run.machine.SpindleControl != 'J' || run.spindleSpeed == wanted) return;
    MachineSpindleOn(run.machine);
    MachineSetSpindleSpeed(run.machine, wanted);
    run.spindleSpeed = wanted;
}

// Moves at the top would then go through the work, or along its surface.
bool WorkReachesTop(const TOutputRun& run)
{
    const auto& machine = run.machine;
    const bool hasTop = IsOneOf(machine, {TypeMimaki, TypeLangMcg, TypeVhf, TypeKuhlmann}) && machine.AxisLetters[2] == 'Z';
    return hasTop && run.placement.Zero.z + run.approachZ - run.toolLength < (MayHaveZeroOnWork(machine) ? -0.001f : 0.001f);
}

}  // namespace

void ChangeToolForPath(TOutputRun& run, bool firstPath)
{
    auto& machine = run.machine;
    const int tool = ToolInUse(run);
    LiftToTop(run);
    if (run.driven && tool != machine.SpindleTool && !ChangesNoTools(machine) && MachineError == 0) {
        if (IsOneOf(machine, {TypeMimaki, TypeLangMcg, TypeKuhlmann})) {
            ChangeAndMeasure(run, tool, firstPath);
        } else {
            MachineSelectTool(machine, tool);
            NoteNewTool(machine, tool);
        }
        run.spindleSpeed.reset();             // every kind of change stops it
        run.speed = TSpeedMode::Unknown;
    }
    if (run.driven && WorkReachesTop(run)) FailMachine(MachineNegativeZ);
    if (run.driven && machine.CheckTravelLimits == 'J' && GoesTooDeep(machine, run.job)) FailMachine(MachineBeyondTravelZ);       // now that it is measured
    StartSpindle(run);
}

bool ToolIsWorn(const TOutputRun& run)
{
    const auto cut = run.lengthOfTool.find(ToolInUse(run));
    return run.driven && run.tool.StZ > 1 && run.machine.ToolLifeIncrement > 0 && cut != run.lengthOfTool.end() && cut->second >= run.tool.StZ;
}

void ReplaceWornTool(TOutputRun& run)
{
    constexpr int highestNumber = 9999;
    const auto point = run.previous;
    const auto state = run.state;
    const int worn = ToolInUse(run), sister = SisterStation(worn, run.machine.ToolLifeIncrement, run.tool, run.job.Tools, run.sisterOfTool);
    if (sister <= highestNumber) run.sisterOfTool[worn] = sister;
    LeaveWork(run);
    ChangeToolForPath(run, true);
    if (state == TToolState::AtTop) return;
    MoveJobPoint(run, RapidMove, {point.x, point.y, SafeZ(run)});
    if (state == TToolState::Above) return;
    MoveJobPoint(run, RapidMove, {point.x, point.y, std::min(run.approachZ, +point.z)});
    UseSpeed(run, TSpeedMode::Plunge);
    MoveJobPoint(run, WorkingMove, point);
}

void StopSpindle(TOutputRun& run, bool forGood)
{
    if (run.driven && (run.machine.SpindleControl == 'J' || (forGood && run.startedByChange))) MachineSpindleOff(run.machine);
    run.spindleSpeed.reset();
}

TVectorArray RegistrationMarks(int kind, const TExtents3D& box)
{
    constexpr float leg = 5;
    const struct { float x, y, inwardsX, inwardsY; } corners[] = {
        {box.min.x, box.min.y, leg, leg}, {box.max.x, box.min.y, -leg, leg}, {box.max.x, box.max.y, -leg, -leg}, {box.min.x, box.max.y, leg, -leg},
    };
    TVectorArray marks;
    for (const auto& [x, y, inwardsX, inwardsY] : corners) {
        if (kind == MarkFrame) marks.push_back({marks.empty() ? KindContour : KindPoint, x, y});
        if (kind == MarkCorners) marks.insert(marks.end(), {{KindContour, x + inwardsX, y}, {KindPoint, x, y}, {KindPoint, x, y + inwardsY}});
        if (kind == MarkPoints) marks.insert(marks.end(), {{KindContour, x, y}, {KindPoint, x, y}});
    }
    if (kind == MarkFrame) marks.push_back({KindPoint, box.min.x, box.min.y});
    return marks;
}
