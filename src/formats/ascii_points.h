// Vector records as plain text, one a line: two letters for the kind, then x, y and z. Reading turns curves into lines
// and leaves the tools behind.
#pragma once
#include <string>
#include <string_view>

#include "formats/imported.h"

TImported ReadAsciiPoints(std::string_view text);
std::string WriteAsciiPoints(const TVectorArray& records);

void ImportAsciiPoints();
void ExportAsciiPoints(std::string_view file);
