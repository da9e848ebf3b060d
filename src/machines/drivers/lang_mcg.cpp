#include "machines/drivers/lang_mcg.h"

#include <cmath>
#include <utility>

#include "machines/drivers/driver.h"
#include "machines/drivers/mcg_status_window.h"
#include "platform/clock.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/widgets/status_line.h"

namespace {

enum TCommand {
    ShortLine = 16, LongLine = 32,            // and the direction
    MoveAbsolute = '0', EndMeasurement = '3', ReadCounters = '5', Measure = '7', Reference = 'A', JoystickOn = 'D', JoystickOff = 'E',
    EndTransfer = 'T', StartTransfer = 'U', SpeedCode = 96, TransferOption = 'a', TransferValue = 'b', SpeedChannel = 'f',
    BitOff = 'g', BitOn = 'h', AskReady = 'l', WaitTicks = 't', ThirdOutput = 123, SpindleSpeed = 128, ReadInputs = 142,
};
enum TChannel { ChannelZ, ChannelRapid, ChannelXY, ChannelMeasuring };
constexpr int FullSpeed = 127, Digit = '0', ProbeInput = 1 << 5;

struct TOutput { TMcgFlag flag; int bit, secondBit = -1; };
constexpr TOutput Spray{McgSpray, 0}, MainOutput{McgMainOutput, 1}, Flap{McgFlap, 2, 7}, Suction{McgSuction, 8}, Spindle{McgSpindle, 12, 13};

struct TMcgState {
    TSteps at;
    int channel = -1, speedCode = -1;
    int flags = 0, flagsBeforePause = 0;
};
constinit TMcgState State;
constinit bool ReferenceDue = true;           // once after the program has started

bool Send(std::initializer_list<int> bytes)
{
    std::string command;
    for (const int byte : bytes) command += char(byte & 255);
    return SendToMachine(command);
}

bool Ask(TCommand question)
{
    PurgeComInput();
    return Send({question});
}

void Show(int flags, bool on)
{
    State.flags = on ? State.flags | flags : State.flags & ~flags;
    UpdateMcgStatusWindow(State.flags);
}

void Switch(const TOutput& output, bool on)
{
    for (const int bit : {output.bit, output.secondBit})
        if (bit >= 0) Send({on ? BitOn : BitOff, bit | Digit});
    Show(output.flag, on);
}

void Wait(double milliseconds)
{
    for (int left = std::min(Whole(milliseconds), 65535); left > 0; left -= 255) Send({WaitTicks, std::min(left, 255)});
}

// --- speeds and moves ---

void SetSpeedCode(int code)
{
    if (std::exchange(State.speedCode, code) != code) Send({SpeedCode, code});
}

void SelectChannel(TChannel channel)
{
    if (std::exchange(State.channel, channel) == channel) return;
    Send({SpeedChannel, channel | Digit});
    State.flags &= ~McgChannelBits;
    Show(channel, true);
}

void SetSpeed(TChannel channel, float resolution, float speed)
{
    constexpr double fullStepsPerSecond = 28000;
    SelectChannel(channel);
    SetSpeedCode(std::clamp(Whole(speed / (resolution * fullStepsPerSecond) * FullSpeed), 1, FullSpeed));
}

// No line is longer than two bytes can count.
void SendLine(TSteps to)
{
    constexpr int longest = 65535;
    const int direction = 8 + (to.x < State.at.x ? 4 : 0) + (to.y < State.at.y ? 2 : 0) + (to.z < State.at.z ? 1 : 0);
    TSteps left{std::abs(to.x - State.at.x), std::abs(to.y - State.at.y), std::abs(to.z - State.at.z)};
    for (int pieces = (std::max({left.x, left.y, left.z}) + longest - 1) / longest; pieces > 0; pieces--) {
        const int x = left.x / pieces, y = left.y / pieces, z = left.z / pieces;
        if (std::max({x, y, z}) < 256) Send({ShortLine + direction, x, y, z});
        else Send({LongLine + direction, x >> 8, x, y >> 8, y, z >> 8, z});
        left = {left.x - x, left.y - y, left.z - z};
    }
}

void MoveTo(const TMachineRecord& machine, TMoveMode mode, TMachinePoint target)
{
    constexpr int farthest = 0x7FFFFF;
    auto to = StepsOf(machine, target);
    for (auto* steps : {&to.x, &to.y, &to.z}) *steps = std::clamp(*steps, -farthest, farthest);
    if (mode == RapidMove) {
        SelectChannel(ChannelRapid);
        SetSpeedCode(FullSpeed);
        Send({MoveAbsolute, to.x >> 16, to.x >> 8, to.x, to.y >> 16, to.y >> 8, to.y, to.z >> 16, to.z >> 8, to.z});
    } else {
        SendLine(to);
    }
    State.at = to;
}

// --- spindle and outputs ---

void SendSpindleSpeed(float revolutions)
{
    const int hundreds = std::clamp(Whole(revolutions), 0, 50000) / 100;
    Send({SpindleSpeed, hundreds >> 8, hundreds});
}

void ClearSpindleSpeed(const TMachineRecord& machine)
{
    if (machine.SpindleSpeedOutput > 0 && machine.SpindleControl == 'J') SendSpindleSpeed(0);
}

void SetSpindleSpeed(const TMachineRecord& machine, float revolutions)
{
    if (machine.SpindleSpeedOutput > 0) SendSpindleSpeed(machine.SpindleControl == 'J' ? LimitedSpindleSpeed(machine, revolutions) : 0);
    Wait(machine.SpindleWaitSeconds * 1000.0);
}

void StartSpindle(const TMachineRecord&)
{
    if (!(State.flags & McgMainOutput)) Switch(Spindle, true);        // never with the collet open
}

void StopSpindle(const TMachineRecord& machine)
{
    Switch(Spindle, false);
    Wait(machine.SpindleWaitSeconds * 1000.0);
}

void SwitchMainOutput(const TMachineRecord& machine, bool on)
{
    if (on && State.flags & McgSpindle) StopSpindle(machine);
    Switch(MainOutput, on);
    Wait(machine.OutputSwitchWaitMs);
}

void SwitchOutput(const TMachineRecord&, int mode, int number)
{
    const int bit = number + 2;
    if (number < 0 || bit > 15) return;       // in the command they would stand for bits from 0 on, the collet among them
    if (mode == 1 || mode == 2) Send({mode == 1 ? BitOn : BitOff, bit | Digit});
    else if (mode == 3 && bit <= 7) Send({ThirdOutput, bit});
}

// Until the controller has done all that it was sent.
bool Synchronise()
{
    Show(McgWaiting, true);
    for (bool ready = false; !ready && Ask(AskReady);) {
        ready = std::string_view(" $E").find(char(ReadComByteUntilKey())) != std::string_view::npos;
        if (NotePortStatus() && !ready) UserGoesOn();
    }
    Show(McgWaiting, false);
    return MachineError == 0;
}

void EndPause(const TMachineRecord& machine, bool withSpindle)
{
    const int before = State.flagsBeforePause;
    if (withSpindle && before & McgSpindle) StartSpindle(machine);
    if (!(before & McgFlap)) Switch(Flap, false);
    for (const auto& output : {Spray, Suction})
        if (before & output.flag) Switch(output, true);
}

// --- opening and closing ---

void BeginTransfer(const TMachineRecord& machine, bool withReference)
{
    if (!Send({StartTransfer})) return;
    Show(McgTransfer, true);
    Send({TransferOption, 1});
    Send({TransferValue, machine.McgStartValue});
    State.speedCode = State.channel = -1;
    SetSpeedCode(FullSpeed);
    SelectChannel(ChannelRapid);
    if (withReference) {
        ReferenceDue = !Send({Reference, Digit});
        Sleep(500);
    }
    Wait(100);
    if (machine.CoolantOn == 'J') Switch(Spray, true);
    if (machine.SuctionOn == 'J') Switch(Suction, true);
    ClearSpindleSpeed(machine);
    Wait(255);
}

void Open(const TMachineRecord& machine, std::span<const TToolRecord>)
{
    State = {};
    OpenMachineLine(machine);
    if (MachineError == 0) OpenMcgStatusWindow();
    BeginTransfer(machine, ReferenceDue || machine.ReferenceAtEveryOpen == 'J');
}

void Close(const TMachineRecord& machine, bool complete)
{
    for (const auto& output : {Spray, MainOutput, Suction, Spindle}) Switch(output, false);
    if (State.flags & McgFlap) Switch(Flap, false);           // a pause was broken off
    ClearSpindleSpeed(machine);
    Send({EndTransfer});
    CloseMachineLine(machine, complete);
    if (KindOfMachineError(MachineError) == MachinePortFailed) ReferenceDue = true;       // it may have been switched off
    CloseMcgStatusWindow();
}

// --- measuring ---

// The controller lowers the probe by itself, and tells how far.
std::optional<float> MeasureDownwards(const TMachineRecord& machine)
{
    if (!Ask(Measure)) return std::nullopt;
    const int high = ReadComByteUntilKey(), low = ReadComByteUntilKey();
    const bool answered = NotePortStatus();
    const TDespiteMachineError despite;
    return Send({EndMeasurement}) && answered ? std::optional(float(high << 8 | low) * machine.ResolutionZ) : std::nullopt;
}

std::optional<float> MeasureZ(const TMachineRecord& machine)
{
    const TMachinePoint above{machine.MeasurePointX, machine.MeasurePointY, 0};
    MoveTo(machine, RapidMove, above);
    MoveTo(machine, WorkingMove, {above.x, above.y, machine.MeasurePointZ});
    SetSpeed(ChannelMeasuring, machine.ResolutionZ, SpeedOfFeed(machine.MeasureFeed));
    Synchronise();
    Show(McgMeasuring, true);
    const auto way = MeasureDownwards(machine);
    Show(McgMeasuring, false);
    const TDespiteMachineError despite;
    MoveTo(machine, RapidMove, above);
    return way ? std::optional(machine.MeasurePointZ + *way) : std::nullopt;
}

std::optional<float> ProbeMove(const TMachineRecord& machine, TMachinePoint start)
{
    MoveTo(machine, RapidMove, start);
    SelectChannel(ChannelMeasuring);
    return MeasureDownwards(machine);
}

int Inputs()
{
    const int inputs = Ask(ReadInputs) ? ReadComByteUntilKey() : 0;
    NotePortStatus();
    return inputs;
}

// --- the joystick ---

void StartJoystick(const TMachineRecord& machine)
{
    BeginTransfer(machine, false);            // a reference run would leave the place that is being taught
    if (!Synchronise() || !Send({JoystickOn})) return;
    Sleep(100);
    Ask(ReadCounters);                        // its first answer is worthless
    ReadComByteUntilKey();
    ReadComByteUntilKey();
    Sleep(250);
    Show(McgJoystick, NotePortStatus());
}

void EndJoystick(const TMachineRecord&)
{
    Send({JoystickOff});
    Show(McgJoystick, false);
}

float ReadCounter(float resolution)
{
    int32_t count = int8_t(ReadComByteTimed());
    for (int i = 0; i < 2; i++) count = count * 256 + ReadComByteTimed();
    return float(count) * resolution;
}

std::optional<TMachinePoint> ReadPosition(const TMachineRecord& machine)
{
    Sleep(10);
    if (!Ask(ReadCounters)) return std::nullopt;
    const TMachinePoint position{ReadCounter(machine.ResolutionX), ReadCounter(machine.ResolutionY), ReadCounter(machine.ResolutionZ)};
    if (ComPortStatus == ComReady) return position;
    ComPortStatus = ComReady;                 // the caller asks again
    return std::nullopt;
}

}  // namespace

void McgPause(const TMachineRecord& machine, bool openFlap)
{
    if (!Synchronise()) return;
    const int before = State.flagsBeforePause = State.flags;
    if (before & McgSpindle) StopSpindle(machine);
    if (before & McgSpray) Switch(Spray, false);
    if (openFlap && !(before & McgFlap)) {
        Switch(Flap, true);
        Wait(500);
    }
    if (before & McgSuction) Switch(Suction, false);
    if (before & (McgMainOutput | McgJoystick)) ErrorBox(MessageImpossible);
}

std::optional<TMachinePoint> McgMeasuringRun(const TMachineRecord& machine, TMachinePoint start, TMachinePoint direction, float longest)
{
    constexpr int noTouch = 5930, stopped = 5931, portError = 5932;
    constexpr double steps[] = {1, 0.2, 0.04, 0.008, 0.001};
    const auto at = [&](float way) { return TMachinePoint{start.x + direction.x * way, start.y + direction.y * way, start.z + direction.z * way}; };
    if (!Synchronise()) return std::nullopt;
    SelectChannel(ChannelMeasuring);
    const auto distance = FindContact(steps, longest, [&](float way) {
        MoveTo(machine, WorkingMove, at(way));
        return (Inputs() & ProbeInput) != 0;
    });
    const int reason = MachineError == 0 ? noTouch : MachineError == MachineCancelled ? stopped : portError;
    if (!distance) PrintStatusLine(-1, GetProgramText(reason), ColorWhite, ColorRed);
    const TDespiteMachineError despite;
    MoveTo(machine, RapidMove, start);
    return distance ? std::optional(at(*distance)) : std::nullopt;
}

void TestMcgInputs()
{
    constexpr int allOpen = 255, testing = 5933, howToStop = 5934, noContact = 5935, contact = 5936;
    for (int shown = -1; (shown >= 0 || Synchronise()) && UserGoesOn(); Sleep(20)) {
        const int inputs = Inputs();
        if (MachineError != 0 || std::exchange(shown, inputs) == inputs) continue;
        PrintStatusLine(-1, GetProgramText(testing) + " - " + GetProgramText(howToStop) + ":   " + BinaryByteText(inputs) + ' ' +
                            GetProgramText(inputs == allOpen ? noContact : contact), ColorWhite, ColorRed);
    }
    ClearStatusLine();
}

constinit const TMachineDriver McgDriver{
    .open = Open,
    .close = Close,
    .moveTo = MoveTo,
    .setSpeedXY = [](const TMachineRecord& machine, float speed) { SetSpeed(ChannelXY, machine.ResolutionX, speed); },
    .setSpeedZ = [](const TMachineRecord& machine, float speed) { SetSpeed(ChannelZ, machine.ResolutionZ, speed); },
    .spindleOn = StartSpindle,
    .spindleOff = StopSpindle,
    .setSpindleSpeed = SetSpindleSpeed,
    .outputsOff = [](const TMachineRecord& machine) { McgPause(machine, machine.OpenFlapForMeasuring == 'J'); },
    .outputsRestore = EndPause,
    .outputOn = [](const TMachineRecord& machine) { SwitchMainOutput(machine, true); },
    .outputOff = [](const TMachineRecord& machine) { SwitchMainOutput(machine, false); },
    .switchOutput = SwitchOutput,
    .hold = StartJoystick,
    .resume = EndJoystick,
    .features = FeatureProbeInput | FeatureToolMeasuring,
    .measureZ = MeasureZ,
    .probeMove = ProbeMove,
    .readPosition = ReadPosition,
};
