// Tool paths as an NCI file: blocks of two lines, a code and its numbers. Heights are 0 at the surface, negative below.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

constexpr std::string_view NciToolShape = "0 10. 0. 1 0 0 0 0 2 C:\\";       // the program's files all begin with this one

// Arcs as centre and direction. Home is where tools are changed and the machine ends; its z is a height.
std::string WriteNci(const TVectorArray& records, const TVectorRecord& home);

void ExportMastercamNci(std::string_view file);
