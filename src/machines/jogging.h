// The user moves the machine by hand, step by step, and keeps the values of the axes where it is right.
#pragma once
#include <optional>
#include <string>

#include "machines/machine_record.h"

struct TJogPosition {
    float x = 0, y = 0, z = 0, a = 0;
};
enum TJogAxes { AxisX = 1, AxisY = 2, AxisZ = 4, AxisA = 8, AxesXY = 3, AxesXYZ = 7, AllAxes = 15 };
enum TJogExtra { JogPlain, JogHolds, JogMeasures };           // a button for the joystick or the measuring run, if the machine has it

struct TJogOptions {
    std::string Title, Prompt = {};           // without a prompt the axes are named
    int Axes = AllAxes;                       // X and Y can always be moved
    TJogExtra Extra = JogPlain;
    bool Lifts = true;                        // comes and leaves at the top
};
TJogExtra JoystickIfFitted(const TMachineRecord& machine);

// The machine is open. Nothing when the user cancelled, or the machine failed and can't be where the numbers say.
std::optional<TJogPosition> RunJogDialog(TMachineRecord& machine, TJogPosition start, const TJogOptions& options);

struct TTeaching {
    bool AsksToPark = true;
    bool NeedsCurrentTool = false;            // in the spindle, as its length counts
    bool Pauses = false;                      // as for a tool change: the flap opens
    bool ParksAroundPause = false;
};
// Opens the machine, runs the dialog, closes it and reports. Axes that weren't asked for keep their start values.
std::optional<TJogPosition> MoveToEnteredPosition(TMachineRecord& machine, TJogPosition start, TJogOptions options, const TTeaching& teaching = {});
void OfferParking(TMachineRecord& machine);   // open, and at its top
