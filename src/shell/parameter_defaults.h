// The factory values of every parameter block.
#pragma once

void SetAllParamDefaults();

void ResetCrossingMarks();
void ResetGuideLines();
void ResetScanSettings();
void ResetLayerMachiningSettings();
