#include "machines/drivers/vhf_cnc750.h"

#include <cmath>
#include <utility>

#include "machines/drivers/arc_buffer.h"
#include "machines/drivers/driver.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr std::string_view DeviceFile = "VHF.DEV", InitNotice = "Steuerungs-Initialisierung";

struct TVhfDriverState {
    int32_t currentSpeed = 16667, wantedSpeed = 16666;        // micrometres a second
    int32_t spindleSpeed = 0;
    TMachinePoint last = NoPosition;
    bool afterArc = false;
};
constinit TVhfDriverState State;
constinit bool VhfInitPending = true, InitNotedInFile = false;     // a file is not the controller, which still waits for it

void Send(const std::string& command)
{
    PurgeComInput();
    SendToMachine(command + ';');
}

void SendSpeed(TMoveMode mode)
{
    if (State.wantedSpeed != State.currentSpeed) Send((mode == RapidMove ? "VS-" : "VS") + IntToText(State.currentSpeed = State.wantedSpeed));
}

void MoveStraight(const TMachineRecord& m, TMoveMode mode, TMachinePoint target)
{
    const auto least = State.afterArc ? TMachinePoint{m.ResolutionX, m.ResolutionY, m.ResolutionZ} : TMachinePoint{m.MinimumMove, m.MinimumMove, m.MinimumMove};
    if (!MovesAtLeast(State.last, target, least)) return;
    if (mode == RapidMove) State.wantedSpeed = Whole(SpeedOfFeed(m.MaxFeed) * 1000.0);
    SendSpeed(mode);

    const auto from = StepsOf(m, State.last), to = StepsOf(m, target);
    const auto x = IntToText(to.x), y = IntToText(to.y), z = IntToText(to.z);
    if (from.x == to.x && from.y == to.y) Send("ZA" + z);
    else if (from.z != to.z) Send("A3" + x + ',' + y + ',' + z);
    else Send(from.y == to.y ? "XA" + x : from.x == to.x ? "YA" + y : "PA" + x + ',' + y);
    State.last = target;
    State.afterArc = false;
}

void MoveOnArc(const TMachineRecord& machine, const TArc& arc, TMachinePoint end)
{
    const double endAngle = arc.start + arc.sweep;
    const auto centre = StepsOf(machine, {float(end.x - arc.radius * std::cos(endAngle)), float(end.y - arc.radius * std::sin(endAngle)), 0});
    auto degrees = RealToText(0, 4, -arc.sweep * 180 / Pi);
    degrees.erase(degrees.find_last_not_of('0') + 1);
    if (degrees.ends_with('.')) degrees.pop_back();
    SendSpeed(WorkingMove);
    Send("AA" + IntToText(centre.x) + ',' + IntToText(centre.y) + ',' + degrees);
    State.last = end;
    State.afterArc = true;
}

TArcBuffer Arcs{.test = TArcBuffer::LooserWhenFlat, .straight = MoveStraight, .arc = MoveOnArc};

void SendAfterMoves(const TMachineRecord& machine, const std::string& command)
{
    FlushArcBuffer(Arcs, machine);
    Send(command);
}

void SetSpeed(const TMachineRecord& machine, float speed)
{
    const int32_t wanted = Whole(speed * 1000.0);
    if (wanted != State.wantedSpeed) FlushArcBuffer(Arcs, machine);
    State.wantedSpeed = wanted;
}

void SetSpindleSpeed(const TMachineRecord& machine, float revolutions)
{
    if (std::exchange(State.spindleSpeed, Whole(revolutions)) != Whole(revolutions)) SendAfterMoves(machine, "RV" + WholeText(revolutions));
}

void SelectTool(const TMachineRecord& machine, int tool)
{
    SendAfterMoves(machine, "RM0");
    Send(tool >= 1 ? "SP" + IntToText(tool - 1) + ",1" : "SP");
    Send("!H0");
    Send("!H0");
    State.last = NoPosition;
    if (State.spindleSpeed <= 0) return;
    Send("RM1");
    Send("RV" + IntToText(State.spindleSpeed));
}

void SwitchHelpers(const TMachineRecord& machine, char level)
{
    if (machine.CoolantOn == 'J') Send(std::string("!O3,") + level);
    if (machine.SuctionOn == 'J') Send(std::string("!O1,") + level);
}

// Without blanks, line ends and comments: those stand in braces, and end with their line at the latest.
std::string CommandsOf(std::string_view deviceFile)
{
    std::string commands;
    bool comment = false;
    for (const char c : deviceFile) {
        if (c == '{' || c == '}' || c == '\r' || c == '\n') comment = c == '{';
        else if (!comment && c != ' ') commands += c;
    }
    return commands;
}

void InitialiseController()
{
    constexpr int notFound = 1809, initialising = 5944, setUpFile = 5945;
    if (WritesControlFile()) return void(InitNotedInFile = SendToMachine(InitNotice));
    if (!FileThere(DeviceFile)) return InfoBox(GetProgramText(setUpFile) + " VHF.DEV " + GetProgramText(notFound));
    std::string bytes;
    if (ReadAll(DeviceFile, bytes) != StatusDone) return FailMachine(MachineBadSetting);
    PrintStatusLine(0, GetProgramText(initialising));
    VhfInitPending = !SendToMachine(CommandsOf(bytes));
    ClearStatusLine();
}

void Open(const TMachineRecord& machine, std::span<const TToolRecord>)
{
    State = {};
    StartArcBuffer(Arcs);
    OpenMachineLine(machine, "MKontr_vhf.DAT");
    const bool due = VhfInitPending && !(WritesControlFile() && InitNotedInFile);
    if (MachineError == 0 && (due || machine.ReferenceAtEveryOpen == 'J')) InitialiseController();
    SwitchHelpers(machine, '1');
}

void Close(const TMachineRecord& machine, bool complete)
{
    FlushArcBuffer(Arcs, machine);
    SwitchHelpers(machine, '0');
    CloseMachineLine(machine, complete);
    if (KindOfMachineError(MachineError) == MachinePortFailed) RequestVhfInit();      // it may have been switched off
}

std::string Paragraph(int first, int last)
{
    std::string text = GetProgramText(first);
    while (first < last) text += ' ' + GetProgramText(++first);
    return text;
}

}  // namespace

void RequestVhfInit()
{
    VhfInitPending = true;
    InitNotedInFile = false;
}

void ShowVhfHints() { InfoBox(Paragraph(3159, 3168) + "\r\n\r\n" + GetProgramText(3169) + "\r\n" + Paragraph(3170, 3176)); }

constinit const TMachineDriver VhfDriver{
    .open = Open,
    .close = Close,
    .moveTo = [](const TMachineRecord& machine, TMoveMode mode, TMachinePoint target) { BufferArcMove(Arcs, machine, mode, target); },
    .setSpeedXY = SetSpeed,
    .setSpeedZ = SetSpeed,
    .spindleOn = [](const TMachineRecord& machine) { SendAfterMoves(machine, "RM1"); },
    .spindleOff = [](const TMachineRecord& machine) { SendAfterMoves(machine, "RM0"); },
    .setSpindleSpeed = SetSpindleSpeed,
    .selectTool = SelectTool,
};
