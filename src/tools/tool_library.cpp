#include "tools/tool_library.h"

#include "shell/services/not_built.h"

void SaveToolLibrary() { NotBuilt("SaveToolLibrary"); }
void LoadToolLibrary() { NotBuilt("LoadToolLibrary"); }
void SaveToolGroup(int) { NotBuilt("SaveToolGroup"); }
void LoadToolGroup(int) { NotBuilt("LoadToolGroup"); }
