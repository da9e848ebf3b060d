// What an operation does until it is written: its body is NotBuilt("Name") and nothing else.
// The user is told in one box that this isn't there yet, and the session log gets a line.
#pragma once
#include <string_view>

void NotBuilt(std::string_view operation);

extern void (*NotBuiltProc)(std::string_view operation);   // start-up sets the box; a test fails here
