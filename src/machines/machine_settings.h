// The panel of what belongs to an output more than to the machine: zero points, copies, preview, what is switched on.
// And points that the machine is driven to, taken into the drawing.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

void RunFurtherSettingsPanel(TMachineRecord& machine, const TOutputJob& job);
void EditDirectOutputOptions(TMachineRecord& machine);
void RunXyzInput(TMachineRecord& machine);
