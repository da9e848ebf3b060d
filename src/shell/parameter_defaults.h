// The factory values of every parameter block.
#pragma once

void SetAllParamDefaults();

void ResetGuideLines();
void ResetScanSettings();
void ResetLayerMachiningSettings();
void ResetJobSettings();                      // what was chosen for one job, and would spoil the next
