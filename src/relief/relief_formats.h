// Reliefs in the files of other programs. A file that can't be read leaves the current relief as it is, and the user is told.
#pragma once
#include "relief/relief_grid.h"

TReliefGrid ReadAnyRelief(std::string_view file);         // .HRL, .HRP, .HRS or .RLF as a work grid; another extension is ErrorCode 1020
// The same; a file that gives no sound relief is refused with a message.
TReliefGrid ReadReliefOrComplain(std::string_view file);

bool WriteLangRelief(const TReliefGrid& workGrid, std::string_view file);
bool WriteIsoPoints(const TReliefGrid& workGrid, std::string_view file);

void ImportLangReliefCommand();
void ExportLangReliefCommand();
void ImportBaublysReliefCommand();
void ExportReliefIsoPoints();
