// The panel of the machine's own values: speeds, axes, park position, port, and all of them as a file.
#pragma once
#include "machines/machine_record.h"

void RunMachineParameterPanel(TMachineRecord& machine);       // a file may change its type too
void ChangeMachineType(TMachineRecord& machine, TMachineType type);       // one that was left comes back as it was, unless all were reset since
void EditGeneralMachineValues(TMachineRecord& machine);
void EditAxisValues(TMachineRecord& machine);
void EditParkPosition(TMachineRecord& machine);
void EditAxisLetters(TMachineRecord& machine);
void EditPortSettings(TMachineRecord& machine);
bool LoadMachineFile(TMachineRecord& machine, std::string_view file);     // false: the user was told, and nothing changed
