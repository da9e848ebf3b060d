#include "store/overview_window.h"

#include "shell/services/not_built.h"

void OverviewWindowCommand() { NotBuilt("OverviewWindowCommand"); }
void PanViewCommand(bool) { NotBuilt("PanViewCommand"); }
