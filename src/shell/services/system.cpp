#include "shell/services/system.h"

#include "shell/services/not_built.h"

void (*PumpProc)() = nullptr;
std::string ProductName() { NotBuilt("ProductName"); return {}; }
bool RunProgram(const TArguments&, bool) { NotBuilt("RunProgram"); return {}; }
void SystemBeep(int) { NotBuilt("SystemBeep"); }
void DrawNamedBitmap(int, int, int, int, std::string_view) { NotBuilt("DrawNamedBitmap"); }
void DrawNamedBitmapRecolored(int, int, int, int, std::string_view, uint32_t, uint32_t) { NotBuilt("DrawNamedBitmapRecolored"); }
TScanSize ClipboardPictureToScan() { NotBuilt("ClipboardPictureToScan"); return {}; }
