#include "machines/output/tool_change.h"

#include "machines/jogging.h"
#include "machines/machine_interface.h"
#include "platform/dialogs.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "tools/tool_sketch.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

// Ends at the slot's approach position, at the height of the magazine's moves.
void SwapMagazineTool(TMachineRecord& machine, int tool, void (*switchCollet)(const TMachineRecord&))
{
    const auto slot = machine.ToolSlots[tool - 1];
    const float height = machine.MagazineTravelHeight;
    const TMachinePoint approach{slot.ApproachX, slot.ApproachY, height}, above{slot.HolderX, slot.HolderY, height};
    for (const auto point : {approach, above, TMachinePoint{slot.HolderX, slot.HolderY, slot.HolderZ}}) MachineMoveTo(machine, RapidMove, point);
    switchCollet(machine);
    for (const auto point : {above, approach}) MachineMoveTo(machine, RapidMove, point);
}

void ChangeByMagazine(TMachineRecord& machine, int tool)
{
    const int old = machine.SpindleTool;
    const auto first = machine.ToolSlots[(old > 0 ? old : tool) - 1];
    MachineTravelTo(machine, first.ApproachX, first.ApproachY);
    if (old > 0) SwapMagazineTool(machine, old, MachineOutputOn);
    else MachineOutputOn(machine);            // the collet has to be open for the new one
    SwapMagazineTool(machine, tool, MachineOutputOff);
    MachineLift(machine);
}

bool AskForTool(int tool, const TToolRecord* shown)
{
    constexpr int newTool = 1784, height = 215;
    const int top = TopBarHeight + 2;         // that of the run's window, whose title it hides; it ends between two of its lines
    TPopupWindowRecord window(SidePanelX, ScreenMaxX, top, top + height);
    if (shown) {
        OpenPopupWindow(window);
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(newTool));
        DrawToolSketch(window.X1 + 4, window.Y1 + 32, window.X2 - 4, window.Y2 - 4, *shown);
    }
    return AskToInsert(TextLines({821, 822}) + IntToText(tool));
}

void ChangeByHand(TMachineRecord& machine, int tool, const TToolRecord* shown)
{
    const bool controllerAsks = machine.MachineType == TypeKuhlmann && machine.ToolMagazine != 'J';
    if (!controllerAsks && !AskForTool(tool, shown)) FailMachine(MachineCancelled);
}

// A job measures only the tools that it fetches: one left in the spindle would be cut with at its old length.
void GiveUpUnmeasuredTool(TMachineRecord& machine)
{
    if (machine.ToolMagazine == 'J') {
        const TDespiteMachineError despite;
        const auto slot = machine.ToolSlots[machine.SpindleTool - 1];
        MachineTravelTo(machine, slot.ApproachX, slot.ApproachY);
        SwapMagazineTool(machine, machine.SpindleTool, MachineOutputOn);
        MachineLift(machine);
        MachineOutputOff(machine);
        machine.SpindleTool = 0;
        if (MachineError == 0) return;
    }
    ForgetSpindleTool(machine);
}

std::optional<float> MeasureToolByJog(TMachineRecord& machine, std::string_view name)
{
    const auto title = GetProgramText(824) + IntToText(machine.SpindleTool) + ' ' + GetProgramText(825);
    const auto touch = RunJogDialog(machine, {machine.MeasurePointX, machine.MeasurePointY, machine.MeasurePointZ},
                                    {.Title = title, .Prompt = std::string(name), .Extra = JogMeasures});
    if (touch) return touch->z;
    constexpr int storedLength = 5904;
    const auto length = GetProgramText(storedLength) + ' ' + RealToText(0, 3, ToolLength(machine, machine.SpindleTool));
    if (HeedStopWish() && AskGoOn(length)) return +machine.MeasurePointZ;
    FailMachine(MachineCancelled);
    return std::nullopt;
}

std::optional<int> AskToolNumber(const TMachineRecord& machine, int lowest)
{
    struct TAnswer { int tool; } answer{std::clamp(int(machine.SpindleTool), lowest, ToolSlotCount)};
    const auto title = GetProgramText(1257) + " (" + SpindleToolText(machine) + ')';
    return EditSettings(answer, title, {{1784, &TAnswer::tool, Row::Whole(lowest, ToolSlotCount)}}) ? std::optional(answer.tool) : std::nullopt;
}

void ParkIfWanted(TMachineRecord& machine)
{
    if (machine.ParkAtEnd == 'J') MachineTravelTo(machine, machine.ParkX, machine.ParkY);
}

void ChangeToolVhf(TMachineRecord& machine, int tool)
{
    WithOpenMachine(machine, [&] {
        MachineSetSpeedXY(machine, SpeedOfFeed(machine.RapidSpeed));
        MachineSetSpindleSpeed(machine, 0);
        MachineSelectTool(machine, tool);
        NoteNewTool(machine, tool);
        ParkIfWanted(machine);
    });
}

}  // namespace

bool AskToInsert(const std::string& request)
{
    constexpr int thenGoOn = 823;
    if (BeforeBoxProc) BeforeBoxProc();
    return ShowMessageBox(ProductName(), request + "\r\n" + GetProgramText(thenGoOn), TBoxIcon::Warning, TBoxButtons::OkCancel) == TBoxAnswer::Ok;
}

void NoteNewTool(TMachineRecord& machine, int tool) { machine.SpindleTool = int16_t(MachineError == 0 ? tool : UnknownTool); }

void InsertTool(TMachineRecord& machine, int tool, const TToolRecord* shown)
{
    if (MachineError != 0) return;
    if (machine.ToolMagazine == 'J' && (machine.SpindleTool == 0 || HasToolSlot(machine.SpindleTool))) ChangeByMagazine(machine, tool);
    else ChangeByHand(machine, tool, shown);
    NoteNewTool(machine, tool);
}

void MeasureTool(TMachineRecord& machine, std::string_view name)
{
    if (machine.ToolLengthMode >= LengthFromTable || MachineError != 0) return;
    HeedStopWish();
    const int tool = machine.SpindleTool;
    const bool automatic = machine.ToolLengthMode == LengthMeasured && MachineHasFeature(machine, FeatureToolMeasuring);
    const auto z = automatic ? MachineMeasureZ(machine) : MeasureToolByJog(machine, name);
    const bool leftAlone = !automatic && z == float(machine.MeasurePointZ);
    const float length = leftAlone ? ToolLength(machine, tool) : machine.MeasureReferenceZ - z.value_or(0);
    if (!z || *z < 0 || length <= 0) FailMachine(MachineBadToolLength);
    if (MachineError == 0) machine.ToolSlots[tool - 1].Length = length;
    else GiveUpUnmeasuredTool(machine);
}

void RunToolChange(TMachineRecord& machine)
{
    if (IsOneOf(machine, {TypeNone, TypeDinIso})) return;
    if (!ChangesToolsItself(machine)) return void(ChangeAndMeasureTool(machine, true, true));
    const auto tool = AskToolNumber(machine, 0);
    if (tool && machine.MachineType == TypeVhf) ChangeToolVhf(machine, *tool);
    else if (tool) machine.SpindleTool = int16_t(*tool);
}

bool ChangeAndMeasureTool(TMachineRecord& machine, bool asksToMeasure, bool parks)
{
    constexpr int measureLength = 942, yesOrNo = 5940;
    const auto tool = AskToolNumber(machine, 1);
    if (!tool) return false;
    const bool isIn = *tool == machine.SpindleTool;
    if (isIn && machine.ToolLengthMode >= LengthFromTable) {
        InfoBox(TextLines({1785, 1786}));
        return true;
    }
    if (isIn && asksToMeasure && !AskYesNo(GetProgramText(measureLength) + ' ' + GetProgramText(yesOrNo))) return false;
    return WithOpenMachine(machine, [&] {
        MachineSetSpeedXY(machine, SpeedOfFeed(machine.RapidSpeed));
        MachineOutputsOff(machine);
        MachineLift(machine);
        if (!isIn) {
            MachineSelectTool(machine, *tool);    // a Kuhlmann asks for it by itself
            InsertTool(machine, *tool);
        }
        MeasureTool(machine, "");
        const TDespiteMachineError despite;
        if (parks) ParkIfWanted(machine);
        MachineOutputsRestore(machine, false);
    });
}

bool MeasuringSurfaceFitsTool(const TMachineRecord& machine)
{
    return ChangesToolsItself(machine) || machine.ToolLengthMode == LengthFromTable || machine.MeasureReferenceZ > ToolLength(machine, machine.CurrentTool);
}

bool OfferToolMeasuring(TMachineRecord& machine, const TOutputJob& job)
{
    if (ChangesToolsItself(machine)) return true;
    if (!MeasuringSurfaceFitsTool(machine)) {
        InfoBox(TextLines({1240, 1241, 1242}));
        return false;
    }
    // The zero point counts on the length of the tool that touches it.
    if (machine.SpindleTool <= 0 && ProgramControlsZ(machine)) return ChangeAndMeasureTool(machine, false, false);
    if (machine.ToolLengthMode == LengthFromTable) return true;
    const auto line = [](int text, int tool) { return "\r\n" + GetProgramText(text) + (tool < 0 ? "?" : IntToText(tool)); };
    const auto question = TextLines({1787, 1788}) + line(1789, machine.SpindleTool) + line(1790, job.Tools.front().WSt) +
                          line(2062, machine.CurrentTool) + " !\r\n" + GetProgramText(1791);
    return !AskYesNo(question) || ChangeAndMeasureTool(machine, false, false);
}
