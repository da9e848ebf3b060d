#include "store/layer_report.h"

#include "shell/services/not_built.h"

void WriteLayerContentsReport(TReportScope, bool) { NotBuilt("WriteLayerContentsReport"); }
