// Leads the user through all that measuring tools needs: a tool of known length, the measuring point and its surface,
// and the first clamping device.
#pragma once
#include "machines/machine_record.h"

void RunToolProbingWizard(TMachineRecord& machine);           // what was reached is stored, also after a cancel
