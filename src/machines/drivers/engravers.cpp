// Roland 3D, Roland 2D and Gravograph: three dialects of one language of short texts, sent without anything between them.
#include <limits>
#include <utility>

#include "machines/drivers/driver.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/forms/text_editor.h"

namespace {

struct TTextDriverState {
    float currentSpeed = 0, wantedSpeed = 0;  // millimetres a second
    TMachinePoint last = NoPosition;
    int32_t depth = 0;                        // Roland 2D: steps, as the machine lowers its tool
    bool haltedAtOpen = false;                // the first tool went in then
    bool spindleOn = false;                   // Gravograph
};
constinit TTextDriverState State;

std::string ControlFileOf(const TMachineRecord& machine) { return machine.MachineType == TypeGravograph ? "MKontr_Gravo.DAT" : "MKontr_Roland.DAT"; }

void Send(std::initializer_list<std::string_view> commands)
{
    PurgeComInput();
    for (const auto command : commands) SendToMachine(command);
}

void SendSpeed(const TMachineRecord& machine)
{
    const auto speed = SpeedText(State.currentSpeed = State.wantedSpeed);
    if (machine.MachineType == TypeRoland2D) Send({"^VS" + speed, "!VZ" + speed});
    else if (machine.MachineType == TypeRoland3D) Send({"V " + speed, "F " + speed});
    else Send({"V " + speed});
}

void SetSpeed(const TMachineRecord&, float speed) { State.wantedSpeed = speed; }
void SetPlungeSpeed(const TMachineRecord& machine, float speed) { SetSpeed(machine, std::min(speed, 50.0f)); }

void Open(const TMachineRecord& machine, std::initializer_list<std::string_view> commands)
{
    State = {.wantedSpeed = SpeedOfFeed(machine.MaxFeed), .haltedAtOpen = machine.OpenOption == 'J'};
    OpenMachineLine(machine, ControlFileOf(machine));
    Send(commands);
    if (State.haltedAtOpen && machine.MachineType != TypeRoland2D) Send({"!NR"});
    SendSpeed(machine);
}

void Close(const TMachineRecord& machine, bool complete, std::initializer_list<std::string_view> commands)
{
    Send(commands);
    const bool toFile = WritesControlFile();
    CloseMachineLine(machine, complete);
    if (!toFile || !complete || MachineError != 0) return;
    const auto name = ControlFileOf(machine);
    constexpr int file = 5938, openIt = 5939;
    if (AskYesNoTwoLines(GetProgramText(file) + " \"" + name + '"', GetProgramText(openIt))) EditTextFile(name);
}

// True when the machine shall halt for the user to change the tool.
bool BeginTool(const TMachineRecord& machine)
{
    State.last = NoPosition;
    return !std::exchange(State.haltedAtOpen, false) && machine.ToolSelectOption == 'J';
}

void SendSpindleSpeed(const TMachineRecord& machine, const std::string& command, float revolutions)
{
    if (machine.SpindleControl == 'J') Send({command + WholeText(LimitedSpindleSpeed(machine, revolutions))});
}

void MoveInSpace(const TMachineRecord& machine, TMoveMode mode, TMachinePoint target)
{
    if (!MovesAtLeast(State.last, target, {machine.MinimumMove, machine.MinimumMove, machine.MinimumMove})) return;
    if (mode == RapidMove) State.wantedSpeed = SpeedOfFeed(machine.MaxFeed);
    if (State.wantedSpeed != State.currentSpeed) SendSpeed(machine);
    const auto steps = StepsOf(machine, State.last = target);
    Send({"Z " + IntToText(steps.x) + ' ' + IntToText(steps.y) + ' ' + IntToText(-steps.z)});       // their Z points up
}

// The machine lowers and lifts the tool by itself, to the depth that it was told last.
void MoveInPlane(const TMachineRecord& machine, TMoveMode mode, TMachinePoint target)
{
    const bool works = mode == WorkingMove;
    const float least = machine.MinimumMove, leastInZ = works ? least : std::numeric_limits<float>::infinity();
    if (!MovesAtLeast(State.last, target, {least, least, leastInZ})) return;
    if (works && State.wantedSpeed != State.currentSpeed) SendSpeed(machine);
    const auto steps = StepsOf(machine, State.last = target);
    if (works && std::exchange(State.depth, steps.z) != steps.z) Send({"^PU;", "!PZ" + IntToText(-steps.z) + ",200;"});
    Send({(mode == RapidMove ? "^PU" : "^PD") + IntToText(steps.x) + ',' + IntToText(steps.y) + ';'});
}

void StartGravographSpindle(const TMachineRecord& machine)
{
    if (machine.SpindleControl == 'J' && !std::exchange(State.spindleOn, true)) Send({"! 1"});
}

void StopGravographSpindle(const TMachineRecord&)
{
    if (std::exchange(State.spindleOn, false)) Send({"! 0"});
}

void SelectGravographTool(const TMachineRecord& machine, int)
{
    if (!BeginTool(machine)) return;
    StopGravographSpindle(machine);
    Send({"!NR"});
    StartGravographSpindle(machine);
}

// The job starts the spindle again only where it controls it.
void SelectRolandTool(const TMachineRecord& machine, std::initializer_list<std::string_view> halt, std::string_view spindleOn)
{
    if (!BeginTool(machine)) return;
    Send(halt);
    if (machine.SpindleControl != 'J') Send({spindleOn});
}

void OpenRoland2D(const TMachineRecord& machine, std::span<const TToolRecord>)
{
    Open(machine, {"^IN;+^CS0;^CA0;^IW0,0,61000,40700;^PA;^PU;", "!RC20000;!MC1;", "!PZ0,4250;", "!PZ-100,200;"});
    State.depth = 100;
}

}  // namespace

constinit const TMachineDriver Roland3DDriver{
    .open = [](const TMachineRecord& machine, std::span<const TToolRecord>) { Open(machine, {}); },
    .close = [](const TMachineRecord& machine, bool complete) { Close(machine, complete, {"!ZM 0", "!ZM 0"}); },
    .moveTo = MoveInSpace,
    .setSpeedXY = SetSpeed,
    .setSpeedZ = SetPlungeSpeed,
    .spindleOn = [](const TMachineRecord&) { Send({"!MC 1"}); },
    .spindleOff = [](const TMachineRecord&) { Send({"!MC 0"}); },
    .setSpindleSpeed = [](const TMachineRecord& machine, float revolutions) { SendSpindleSpeed(machine, "!RC ", revolutions); },
    .selectTool = [](const TMachineRecord& machine, int) { SelectRolandTool(machine, {"!MC 0", "!NR"}, "!MC 1"); },
};

constinit const TMachineDriver Roland2DDriver{
    .open = OpenRoland2D,
    .close = [](const TMachineRecord& machine, bool complete) { Close(machine, complete, {"^PU;!MC0;", "!PZ0,4250;^PU;"}); },
    .moveTo = MoveInPlane,
    .setSpeedXY = SetSpeed,
    .setSpeedZ = SetSpeed,
    .spindleOn = [](const TMachineRecord&) { Send({"!MC1"}); },
    .spindleOff = [](const TMachineRecord&) { Send({"!MC0"}); },
    .setSpindleSpeed = [](const TMachineRecord& machine, float revolutions) { SendSpindleSpeed(machine, "!RC", revolutions); },
    .selectTool = [](const TMachineRecord& machine, int) { SelectRolandTool(machine, {"!MC0", "^PU", "!NR"}, "!MC1"); },
};

constinit const TMachineDriver GravographDriver{
    .open = [](const TMachineRecord& machine, std::span<const TToolRecord>) { Open(machine, {"^DF"}); },
    .close = [](const TMachineRecord& machine, bool complete) { Close(machine, complete, {"H"}); },
    .moveTo = MoveInSpace,
    .setSpeedXY = SetSpeed,
    .setSpeedZ = SetPlungeSpeed,
    .spindleOn = StartGravographSpindle,
    .spindleOff = StopGravographSpindle,
    .selectTool = SelectGravographTool,
};
