#include "platform/system.h"

#include "shell/services/not_built.h"

bool StartOutsideProgram(const TArguments&) { NotBuilt("StartOutsideProgram"); return {}; }
int RunOutsideProgram(const TArguments&, void (*)()) { NotBuilt("RunOutsideProgram"); return {}; }
bool OpenWithDesktop(std::string_view) { NotBuilt("OpenWithDesktop"); return {}; }
bool StartSound(std::string_view) { NotBuilt("StartSound"); return {}; }
void EndSound() { NotBuilt("EndSound"); }
std::string ProgramFileName() { NotBuilt("ProgramFileName"); return {}; }
std::string ComputerName() { NotBuilt("ComputerName"); return {}; }
std::string UserName() { NotBuilt("UserName"); return {}; }
std::string SystemName() { NotBuilt("SystemName"); return {}; }
int64_t FreeMemoryBytes() { NotBuilt("FreeMemoryBytes"); return {}; }
bool Download(const std::string&, std::string_view, void (*)(int64_t, int64_t)) { NotBuilt("Download"); return {}; }
