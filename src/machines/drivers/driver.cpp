#include "machines/drivers/driver.h"

#include <cmath>

#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"

namespace {

std::optional<TFileWriter> ControlFile;

void FinishControlFile(bool complete)
{
    if (complete && !FinishFile(*ControlFile)) FailMachine(MachineFileFailed);
    ControlFile.reset();
    ClearStatusLine();
    AlertSound();
}

}  // namespace

void OpenMachineLine(const TMachineRecord& machine, std::string_view controlFile)
{
    if (machine.PortSettings.Port == 0 && !controlFile.empty()) {
        constexpr int goesToFile = 5937;
        PrintStatusLine(1, GetProgramText(goesToFile));
        ControlFile = WriteNewFile(controlFile);
        return;
    }
    OpenComPort(LineSettings(machine));
    NotePortStatus();
}

void CloseMachineLine(const TMachineRecord& machine, bool complete)
{
    if (ControlFile) return FinishControlFile(complete);
    if (!ComPortIsOpen()) return;
    DrainComPort();
    const bool kept = NotePortStatus() && machine.KeepPortOpen == 'J' && CanWriteControlFile(machine);
    if (!kept) CloseComPort();
}

bool WritesControlFile() { return ControlFile.has_value(); }

bool SendToMachine(std::string_view command)
{
    if (MachineError != 0) return false;
    if (ControlFile) {
        PutLine(*ControlFile, command);
        return true;
    }
    SendComCommand(command);
    return NotePortStatus();
}

bool NotePortStatus()
{
    if (ComPortStatus == ComNoByte) {         // the tool can still be lifted and the spindle stopped
        ComPortStatus = ComReady;
        FailMachine(MachineCancelled);
    }
    if (ComPortStatus != ComReady) FailMachine(MachineErrorOf(MachinePortFailed, ComPortStatus));
    return MachineError == 0;
}

std::string ReadAnswer(char last, uint8_t (*read)())
{
    constexpr size_t longest = 1000;          // noise on the line has no end
    std::string answer;
    while (MachineError == 0 && !answer.ends_with(last)) {
        answer += char(read());
        if (answer.size() > longest) ComPortStatus = ComNoAnswer;
        NotePortStatus();
    }
    return answer;
}

int32_t Whole(double value) { return int32_t(std::lround(std::clamp(value, -2e9, 2e9))); }
std::string WholeText(double value) { return std::to_string(Whole(value)); }
std::string SpeedText(float speed) { return WholeText(std::max(speed, 1.0f)); }

TSteps StepsOf(const TMachineRecord& machine, TMachinePoint point)
{
    return {Whole(double(point.x) / machine.ResolutionX), Whole(double(point.y) / machine.ResolutionY), Whole(double(point.z) / machine.ResolutionZ)};
}

bool MovesAtLeast(TMachinePoint from, TMachinePoint to, TMachinePoint least)
{
    return std::abs(to.x - from.x) >= least.x || std::abs(to.y - from.y) >= least.y || std::abs(to.z - from.z) >= least.z;
}

float LimitedSpindleSpeed(const TMachineRecord& machine, float revolutions)
{
    return revolutions < machine.MinSpindleSpeed ? +machine.MinSpindleSpeed : std::min(revolutions, +machine.MaxSpindleSpeed);
}

std::optional<float> FindContact(std::span<const double> steps, float longest, const std::function<bool(float distance)>& touchesAt)
{
    double free = 0;
    bool touched = false;
    for (const double step : steps) {
        for (touched = false; !touched && free + step <= longest;) {
            touched = UserGoesOn() && touchesAt(float(free + step));
            if (MachineError != 0) return std::nullopt;
            if (!touched) free += step;
        }
    }
    return touched && free > 0 ? std::optional(float(free + steps.back())) : std::nullopt;
}
