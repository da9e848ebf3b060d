// Tool paths as a macro for DATRON milling machines. Heights are 0 at the surface, negative below.
#pragma once
#include <string>
#include <string_view>

#include "formats/plotter_settings.h"
#include "services/vector_records.h"

std::string WriteDatronMacro(const TVectorArray& records, const TPlotterSettings& settings, const TExtentsRecord& plate);

void ExportDatronMacro(std::string_view file);
