// The text files of 3-D scanners (.DAT): lines of key=value up to "**", then a distance from the scanner on each line.
#pragma once
#include <string>
#include <string_view>

#include "relief/relief_grid.h"

TReliefGrid ReliefOfHeightData(std::string_view text);        // a work grid; no cells: values are missing or impossible
std::string HeightDataOfRelief(const TReliefGrid& workGrid);

void ImportHeightDataCommand();
void ExportHeightDataCommand();
