#include "machines/machine_interface.h"

#include <utility>

#include "machines/drivers/driver.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "ui/widgets/fields.h"

constinit int MachineError = 0;

namespace {

constexpr TMachineDriver NoDriver{};

constexpr const TMachineDriver* Drivers[] = {         // in the order of TMachineType
    &MimakiDriver, &NoDriver, &McgDriver, &DinIsoDriver, &VhfDriver, &KuhlmannDriver, &PcNcDriver, &NoDriver,
    &GravographDriver, &Roland3DDriver, &Roland2DDriver,
};

const TMachineDriver& DriverOf(const TMachineRecord& machine) { return machine.MachineType < std::size(Drivers) ? *Drivers[machine.MachineType] : NoDriver; }

template <class TStep, class... TArguments>
auto Drive(const TMachineRecord& machine, TStep TMachineDriver::* member, TArguments... arguments)
{
    const auto step = DriverOf(machine).*member;
    using TResult = decltype(step(machine, arguments...));
    return step && MachineError == 0 ? step(machine, arguments...) : TResult();
}

void NotePosition(TMachineRecord& machine, float x, float y)
{
    machine.LastMachineX = x;
    machine.LastMachineY = y;
}

void ReportPortError(int status)
{
    constexpr int portError = 835, noAnswer = 759, machineParameters = 1256, port = 963;
    if (status >= ComNoByte) return;                  // Esc
    if (status == ComNotOpen) return ErrorBoxText(MissingComPort(GetProgramText(machineParameters) + ": " + GetProgramText(port)));
    const bool silent = status == ComNoAnswer || status == ComGivenUp;
    ErrorBoxText(GetProgramText(portError) + std::to_string(status) + (silent ? "\r\n" + GetProgramText(noAnswer) : ""));
}

void ReportLimit(int limit)
{
    constexpr int exceeded = 836, travel = 877;
    const std::string axis(1, "XYZ"[(limit + 2) % 3]);
    InfoBox(GetProgramText(exceeded) + "\r\n" + axis + (limit <= 3 ? "Min < 0" : "Max > " + GetProgramText(travel)) + "!");
}

int TextOfError(int kind)
{
    constexpr struct { int kind, text; } texts[] = {{MachineJobUnusable, 42}, {MachineBadToolLength, 839}, {MachineNegativeZ, 1102}, {MachineFileFailed, 8}};
    for (const auto& row : texts)
        if (row.kind == kind) return row.text;
    return MessageImpossible;
}

}  // namespace

void FailMachine(int error)
{
    if (MachineError == 0) MachineError = error;
}

bool ReportMachineError()
{
    const int error = std::exchange(MachineError, 0), kind = KindOfMachineError(error);
    if (kind == MachinePortFailed) ReportPortError(error / 256);
    else if (kind == MachineBeyondLimit) ReportLimit(error / 256);
    else if (error != 0 && kind != MachineCancelled) ErrorBoxText(GetProgramText(TextOfError(kind)));
    return error == 0;
}

bool HeedStopWish()
{
    if (ErrorCode == ErrorAborted || CloseRequested) FailMachine(MachineCancelled);
    return MachineError == 0;
}

bool UserGoesOn()
{
    if (HeedStopWish() && EscPressed()) FailMachine(MachineCancelled);
    return MachineError == 0;
}

TDespiteMachineError::TDespiteMachineError() : before(MachineError)
{
    if (KindOfMachineError(before) != MachinePortFailed) MachineError = 0;
}

TDespiteMachineError::~TDespiteMachineError()
{
    if (MachineError == 0) MachineError = before;     // a machine that couldn't be left safe is the worse news
}

void MachineOpen(const TMachineRecord& machine, std::span<const TToolRecord> tools)
{
    MachineError = 0;
    Drive(machine, &TMachineDriver::open, tools);
}

void MachineClose(const TMachineRecord& machine)
{
    const bool complete = MachineError == 0;
    const TDespiteMachineError despite;
    if (const auto close = DriverOf(machine).close) close(machine, complete);
}

bool WithOpenMachine(TMachineRecord& machine, const std::function<void()>& work)
{
    constexpr int toolMayBeInWork = 4602, checkMachine = 4603;
    const char suction = std::exchange(machine.SuctionOn, 'N'), coolant = std::exchange(machine.CoolantOn, 'N');
    const char halts = std::exchange(machine.OpenOption, 'N');
    const TWholeCommands wholeCommands;
    ErrorCode = 0;
    MachineOpen(machine);
    const bool begun = HeedStopWish();
    if (begun) work();
    MachineClose(machine);
    machine.SuctionOn = suction;
    machine.CoolantOn = coolant;
    machine.OpenOption = halts;
    if (begun && MachineError == MachineErrorOf(MachinePortFailed, ComEscaped)) ErrorBoxText(TextLines({toolMayBeInWork, checkMachine}));
    return ReportMachineError();
}

void MachineMoveTo(TMachineRecord& machine, TMoveMode mode, TMachinePoint target)
{
    Drive(machine, &TMachineDriver::moveTo, mode, target);
    if (MachineError == 0) NotePosition(machine, target.x, target.y);
}

void MachineLift(TMachineRecord& machine) { MachineTravelTo(machine, machine.LastMachineX, machine.LastMachineY); }
void MachineTravelTo(TMachineRecord& machine, float x, float y) { MachineMoveTo(machine, RapidMove, {x, y, 0}); }
void MachineStop(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::stop); }
void MachineSetSpeedXY(const TMachineRecord& machine, float speed) { Drive(machine, &TMachineDriver::setSpeedXY, speed); }
void MachineSetSpeedZ(const TMachineRecord& machine, float speed) { Drive(machine, &TMachineDriver::setSpeedZ, speed); }

void MachineSpindleOn(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::spindleOn); }
void MachineSpindleOff(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::spindleOff); }
void MachineSetSpindleSpeed(const TMachineRecord& machine, float revolutions) { Drive(machine, &TMachineDriver::setSpindleSpeed, revolutions); }
void MachineSelectTool(const TMachineRecord& machine, int tool) { Drive(machine, &TMachineDriver::selectTool, tool); }
void MachineToolChangeStop(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::toolChangeStop); }
void MachineCountStep(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::countStep); }
void MachineOutputOn(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::outputOn); }
void MachineOutputOff(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::outputOff); }
void MachineSwitchOutput(const TMachineRecord& machine, int mode, int number) { Drive(machine, &TMachineDriver::switchOutput, mode, number); }
void MachineOutputsOff(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::outputsOff); }
void MachineOutputsRestore(const TMachineRecord& machine, bool withSpindle) { Drive(machine, &TMachineDriver::outputsRestore, withSpindle); }

bool MachineHasFeature(const TMachineRecord& machine, TMachineFeature feature) { return DriverOf(machine).features & feature; }

std::optional<float> MachineMeasureZ(TMachineRecord& machine)
{
    if (MachineError == 0 && DriverOf(machine).measureZ) NotePosition(machine, machine.MeasurePointX, machine.MeasurePointY);
    return Drive(machine, &TMachineDriver::measureZ);
}

std::optional<float> MachineProbeMove(TMachineRecord& machine, TMachinePoint start)
{
    if (MachineError == 0 && DriverOf(machine).probeMove) NotePosition(machine, start.x, start.y);
    return Drive(machine, &TMachineDriver::probeMove, start);
}

std::optional<TMachinePoint> MachineQueryPosition(const TMachineRecord& machine) { return Drive(machine, &TMachineDriver::queryPosition); }
void MachineHold(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::hold); }
void MachineResume(const TMachineRecord& machine) { Drive(machine, &TMachineDriver::resume); }

std::optional<TMachinePoint> MachineReadPosition(TMachineRecord& machine)
{
    const auto at = Drive(machine, &TMachineDriver::readPosition);
    if (at) NotePosition(machine, at->x, at->y);
    return at;
}
