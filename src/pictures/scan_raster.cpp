#include "pictures/scan_raster.h"

#include "shell/services/not_built.h"

void LoadScanSettings() { NotBuilt("LoadScanSettings"); }
