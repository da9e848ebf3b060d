// Vectors as EPS with the short operators that drawing programs import: a path for each contour, lines and cubic curves.
// The prolog defines them, so that PostScript interpreters show the file as well.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

enum TEpsPaintMode { EpsStroked = 1, EpsFilled = 2 };
std::string WriteEps(const TVectorArray& records, int paintMode);

void ExportEps(std::string_view file);
bool ExportEpsWithSavedOptions(std::string_view file, std::string_view name);
