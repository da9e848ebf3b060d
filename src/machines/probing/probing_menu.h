// The clamping devices, each with the zero point of the jobs on it, and the ways to find that point with the machine.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

void EditClampingDevices(TMachineRecord& machine, const TOutputJob& job);         // a cancel takes back what was probed too

// Both find the zero point of the current device, the second one its height alone.
void TeachClampingPosition(TMachineRecord& machine, const TOutputJob& job);
void ProbeZLevel(TMachineRecord& machine);
