// The working place for a machine that the program drives itself, with a side menu and a loop of its own.
#pragma once
#include <string_view>

void RunMachineModule(std::string_view file);                 // of tool paths; ends at once when it holds nothing to send
