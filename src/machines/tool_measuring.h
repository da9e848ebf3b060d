// Where and how the lengths of tools are found, the lengths themselves, and the places of the magazine.
#pragma once
#include "machines/machine_record.h"

void RunToolMeasuringPanel(TMachineRecord& machine);
void EditToolProbingPoint(TMachineRecord& machine);
void EditToolLengthTable(TMachineRecord& machine);
void EditToolSlotTable(TMachineRecord& machine);

bool RequireToolMeasuring(const TMachineRecord& machine);     // tells the user why a machine has none
// Both teach with the current tool; false when nothing was taught.
bool TeachMeasuringPoint(TMachineRecord& machine, bool parksAroundPause, bool asksToPark);
bool TeachMeasuringSurface(TMachineRecord& machine, bool parksAroundPause, bool asksToPark);
