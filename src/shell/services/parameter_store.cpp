#include "shell/services/parameter_store.h"

#include "shell/services/not_built.h"

constinit void (*ApplySettingsProc)() = nullptr;

void GetParam(int, void*, size_t) { NotBuilt("GetParam"); }
void PutParam(int, const void*, size_t) { NotBuilt("PutParam"); }
void OpenParameterStore() { NotBuilt("OpenParameterStore"); }
bool SaveParamFile() { NotBuilt("SaveParamFile"); return {}; }
int PathOutputMode() { NotBuilt("PathOutputMode"); return {}; }
void SetPathOutputMode(int) { NotBuilt("SetPathOutputMode"); }
