// The one way to drive a machine, whatever its type: open it, give it steps, close it. What a type can't do, it leaves
// out. What fails is left in MachineError, and every step does nothing while that is set.
#pragma once
#include <functional>
#include <optional>
#include <span>

#include "machines/machine_record.h"
#include "services/tool_record.h"

enum TMachineErrorKind : int {                // the low byte of MachineError
    MachineJobUnusable = 2,
    MachinePortFailed = 3,                    // the high byte is the port's status
    MachineBeyondLimit = 4,                   // the high byte: 1 to 3 below 0 in X, Y, Z, 4 to 6 beyond the travel
    MachineCancelled = 5,                     // by the user, or told already
    MachineBadToolLength = 8,
    MachineNegativeZ = 10,
    MachineFileFailed = 12,
    MachineBadSetting = 20,
};
extern int MachineError;                      // cleared by MachineOpen and by the report
constexpr int MachineErrorOf(int kind, int detail) { return (detail & 127) * 256 + kind; }
constexpr int MachineBeyondTravelZ = MachineErrorOf(MachineBeyondLimit, 6);
constexpr int KindOfMachineError(int error) { return error & 255; }
void FailMachine(int error);                  // the first failure counts
bool ReportMachineError();                    // tells the user; true when there was none
bool HeedStopWish();                          // an Esc while the port was busy, or the closed window, cancels now; true without any failure
bool UserGoesOn();                            // the same, after a look at the keys

// For the steps that leave a machine safe after a failure: they are sent unless the port itself has failed.
class TDespiteMachineError {
public:
    TDespiteMachineError();
    ~TDespiteMachineError();
    TDespiteMachineError(const TDespiteMachineError&) = delete;
private:
    int before;
};

void MachineOpen(const TMachineRecord& machine, std::span<const TToolRecord> tools = {});     // a file lists the tools, and begins with the first
void MachineClose(const TMachineRecord& machine);             // after every open, failed or not
// For setting up: opens it without coolant and suction, lets the work be done, closes it and reports.
bool WithOpenMachine(TMachineRecord& machine, const std::function<void()>& work);

// --- moves; they keep LastMachineX and LastMachineY up to date ---
enum TMoveMode { WorkingMove, RapidMove };
void MachineMoveTo(TMachineRecord& machine, TMoveMode mode, TMachinePoint target);
void MachineLift(TMachineRecord& machine);                    // to the top
void MachineTravelTo(TMachineRecord& machine, float x, float y);      // at the top, where it has to be already
void MachineStop(const TMachineRecord& machine);

constexpr float SpeedOfFeed(float metresPerMinute) { return metresPerMinute / 0.06f; }        // millimetres a second
void MachineSetSpeedXY(const TMachineRecord& machine, float speed);
void MachineSetSpeedZ(const TMachineRecord& machine, float speed);

// --- spindle, tools and outputs ---
void MachineSpindleOn(const TMachineRecord& machine);
void MachineSpindleOff(const TMachineRecord& machine);
void MachineSetSpindleSpeed(const TMachineRecord& machine, float revolutions);
void MachineSelectTool(const TMachineRecord& machine, int tool);
void MachineToolChangeStop(const TMachineRecord& machine);    // between two passes of the whole job
void MachineCountStep(const TMachineRecord& machine);         // a contour begins
void MachineOutputOn(const TMachineRecord& machine);          // the main output: the spindle lets go of its tool
void MachineOutputOff(const TMachineRecord& machine);
void MachineSwitchOutput(const TMachineRecord& machine, int mode, int number);    // mode 1 on, 2 off, 3 a command of the controller's own
void MachineOutputsOff(const TMachineRecord& machine);        // before hands come near
void MachineOutputsRestore(const TMachineRecord& machine, bool withSpindle);

// --- what the machine tells; nothing when it can't or failed ---
enum TMachineFeature { FeatureProbeInput = 1, FeatureToolMeasuring = 2 };
bool MachineHasFeature(const TMachineRecord& machine, TMachineFeature feature);
std::optional<float> MachineMeasureZ(TMachineRecord& machine);                    // at the measuring point; ends at the top there
std::optional<float> MachineProbeMove(TMachineRecord& machine, TMachinePoint start);      // how far below the start it touches
std::optional<TMachinePoint> MachineQueryPosition(const TMachineRecord& machine);
void MachineHold(const TMachineRecord& machine);              // the user moves it with its joystick
std::optional<TMachinePoint> MachineReadPosition(TMachineRecord& machine);        // meanwhile
void MachineResume(const TMachineRecord& machine);
