// The drawing goes straight to the program that runs the machine: its data file is written, then it is started.
#pragma once
#include <string_view>

void ExportToControlProgram(std::string_view file);
bool ControlProgramNotSet();
