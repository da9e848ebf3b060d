// Drill files of circuit boards: each hole becomes a dot. Their numbers are whole ones in a fixed unit; a file with
// decimal points is refused, with the reason.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadExcellon(std::string_view text);             // for the current layer, with a marker for each tool
TImported ReadGerberDrill(std::string_view text);          // tool n drills in layer n - 1

void ImportExcellonDrill();
void ImportGerberDrill();
