// A machine type's row of steps, and what the drivers share. The steps are those of machine_interface.h; one that a
// row leaves out does nothing. Only the close is called while MachineError is set.
#pragma once
#include <string>

#include "machines/machine_interface.h"

struct TMachineDriver {
    template <class... TArguments>
    using TStep = void (*)(const TMachineRecord&, TArguments...);
    template <class T, class... TArguments>
    using TQuestion = std::optional<T> (*)(const TMachineRecord&, TArguments...);

    TStep<std::span<const TToolRecord>> open = nullptr;
    TStep<bool> close = nullptr;              // true: nothing has failed, so a file may take the place of the old one
    TStep<TMoveMode, TMachinePoint> moveTo = nullptr;
    TStep<float> setSpeedXY = nullptr, setSpeedZ = nullptr;
    TStep<> spindleOn = nullptr, spindleOff = nullptr;
    TStep<float> setSpindleSpeed = nullptr;
    TStep<int> selectTool = nullptr;
    TStep<> outputsOff = nullptr;
    TStep<bool> outputsRestore = nullptr;
    TStep<> outputOn = nullptr, outputOff = nullptr;
    TStep<int, int> switchOutput = nullptr;
    TStep<> stop = nullptr, hold = nullptr, resume = nullptr, toolChangeStop = nullptr, countStep = nullptr;
    int features = 0;                         // TMachineFeature
    TQuestion<float> measureZ = nullptr;
    TQuestion<float, TMachinePoint> probeMove = nullptr;
    TQuestion<TMachinePoint> readPosition = nullptr, queryPosition = nullptr;
};
extern const TMachineDriver MimakiDriver, McgDriver, DinIsoDriver, VhfDriver, KuhlmannDriver, PcNcDriver, GravographDriver, Roland3DDriver, Roland2DDriver;

// --- the line to the machine: its port or, with port 0 where the type allows it, a file with one command a line ---
void OpenMachineLine(const TMachineRecord& machine, std::string_view controlFile = {});
void CloseMachineLine(const TMachineRecord& machine, bool complete);
bool WritesControlFile();
bool SendToMachine(std::string_view command); // false, and nothing is sent, while MachineError is set
bool NotePortStatus();                        // after reading: a failure of the port becomes MachineError; true without any
std::string ReadAnswer(char last, uint8_t (*read)() = ReadComByte);   // up to that character

// --- numbers ---
int32_t Whole(double value);                  // rounded
std::string WholeText(double value);
std::string SpeedText(float speed);           // whole, but never 0: the machine would stand with the tool in the work

struct TSteps {
    int32_t x = 0, y = 0, z = 0;
};
TSteps StepsOf(const TMachineRecord& machine, TMachinePoint point);
constexpr TMachinePoint NoPosition{-10000, -10000, -10000};
bool MovesAtLeast(TMachinePoint from, TMachinePoint to, TMachinePoint least);     // on any one axis
float LimitedSpindleSpeed(const TMachineRecord& machine, float revolutions);

// Goes on by the first step until the probe touches, then once more from the last free place by each finer one. The
// distance of the last touch; nothing without one, when the probe never was free, or after Esc.
std::optional<float> FindContact(std::span<const double> steps, float longest, const std::function<bool(float distance)>& touchesAt);
