// The session log MENUREC.TXT: one line for every command, error and failed file operation, across runs.
// Every line opens, appends and closes, so that a crash loses none. Logging never changes ErrorCode.
#pragma once
#include <string>
#include <string_view>

void LogError(int code, std::string_view text);           // code 0 for plain notes
void LogCommandLine(int command, std::string_view name);  // with date and time
void LogCurrentCommand();
void LogCommandAbort(int command);                        // marks the last line of that command
void StartSessionLog(std::string_view version);           // keeps the last 1000 lines and opens this run
void LogScreenParameters();
void LogOptionFlags();

extern std::string (*CommandTextProc)(int command);       // the menus set it: what the user reads there
