#include "shell/services/system.h"

#include "shell/services/not_built.h"

void (*PumpProc)() = nullptr;
std::string ProductName() { NotBuilt("ProductName"); return {}; }
bool RunProgram(const TArguments&, bool) { NotBuilt("RunProgram"); return {}; }
void SystemBeep(int) { NotBuilt("SystemBeep"); }
TScanSize ClipboardPictureToScan() { NotBuilt("ClipboardPictureToScan"); return {}; }
