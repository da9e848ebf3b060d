// Vectors and tool paths as a LOG file for Torbelan engraving machines: an object for each layer or path.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

std::string WriteLogFile(const TVectorArray& records, const TExtentsRecord& box);

void ExportLogFile(std::string_view file);
