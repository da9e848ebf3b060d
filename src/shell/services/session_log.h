// The session log MENUREC.TXT: one line for every command, error and failed file operation, across runs.
// Every line opens, appends and closes, so that a crash loses none. Logging never changes ErrorCode.
#pragma once
#include <string_view>

void LogError(int code, std::string_view text);           // code 0 for plain notes
void LogCommandLine(int command, std::string_view name);  // with date and time
void LogCurrentCommand();
void LogCommandAbort(int command);                        // marks the last line of that command
void StartSessionLog();                                   // cuts the log to 1000 lines and opens this run
void LogScreenParameters();
void LogOptionFlags();
