// SOR programs of engraving machines: a statement a line, and subprograms that are called scaled, turned, mirrored and
// again and again. The program is run from MAIN, and what it draws with tool n goes to layer n - 1, whose tool has that number.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported RunSorProgram(std::string_view text);

void ImportSorProgram();
bool WriteSorThumbnailVectors(std::string_view program, std::string_view vectorFile);      // says nothing, whatever fails
