// LANG MCG: a controller of stepper motors that takes bytes, a command and its arguments. What only it can do is
// offered here, for a machine that is open.
#pragma once
#include "machines/machine_interface.h"

void McgPause(const TMachineRecord& machine, bool openFlap);

// Feels its way from the start, where the machine stands, along a direction of length 1, and comes back. Without a
// touch the status line tells why.
std::optional<TMachinePoint> McgMeasuringRun(const TMachineRecord& machine, TMachinePoint start, TMachinePoint direction, float longest);
void TestMcgInputs();                         // shows them until Esc
