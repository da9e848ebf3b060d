// Drill files of circuit boards: each hole becomes a dot. Numbers with decimal points count in the unit that the file names, whole ones
// in a fixed part of it.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadExcellon(std::string_view text);             // the first tool that drills does so in the current layer
TImported ReadGerberDrill(std::string_view text);          // tool n drills in layer n - 1

void ImportExcellonDrill();
void ImportGerberDrill();
