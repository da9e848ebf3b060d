#include "shell/services/parameter_defaults.h"

#include "shell/services/not_built.h"


void SetAllParamDefaults() { NotBuilt("SetAllParamDefaults"); }
void ResetCrossingMarks() { NotBuilt("ResetCrossingMarks"); }
void ResetGuideLines() { NotBuilt("ResetGuideLines"); }
void ResetScanSettings() { NotBuilt("ResetScanSettings"); }
void ResetLayerMachiningSettings() { NotBuilt("ResetLayerMachiningSettings"); }
void ResetMachineRecord() { NotBuilt("ResetMachineRecord"); }
void ResetTextDefaults() { NotBuilt("ResetTextDefaults"); }
