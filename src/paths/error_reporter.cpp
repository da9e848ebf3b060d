#include "paths/error_reporter.h"

#include "shell/services/not_built.h"

void ReportCamError() { NotBuilt("ReportCamError"); }
