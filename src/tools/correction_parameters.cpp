#include "tools/correction_parameters.h"

#include "shell/services/not_built.h"

void EditCorrectionParameters(int, int) { NotBuilt("EditCorrectionParameters"); }
void LogCorrectionParameters() { NotBuilt("LogCorrectionParameters"); }
