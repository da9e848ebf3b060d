// Drawings and paths from and for other programs, by the command's number.
#pragma once
#include <string_view>

void OpenCommandLineFile(std::string_view name);
