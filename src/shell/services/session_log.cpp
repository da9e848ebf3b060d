#include "shell/services/session_log.h"

#include "shell/services/not_built.h"

void LogError(int, std::string_view) { NotBuilt("LogError"); }
void LogCommandLine(int, std::string_view) { NotBuilt("LogCommandLine"); }
void LogCurrentCommand() { NotBuilt("LogCurrentCommand"); }
void LogCommandAbort(int) { NotBuilt("LogCommandAbort"); }
void StartSessionLog() { NotBuilt("StartSessionLog"); }
void LogScreenParameters() { NotBuilt("LogScreenParameters"); }
void LogOptionFlags() { NotBuilt("LogOptionFlags"); }
