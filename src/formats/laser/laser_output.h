// Vectors for Trotec lasers, whose table counts from its upper left corner. Each layer or tool burns with one of the
// sixteen sets of parameters.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "formats/plotter_settings.h"
#include "services/vector_records.h"

enum TLaserType { LaserSpeedy = 1, LaserProfessional = 2 };

// Nothing: a point would lie beside the table.
std::optional<TVectorArray> PlacedOnLaserTable(TVectorArray records, const TExtentsRecord& plate, const TPlotterSettings& settings);
std::string WriteLaserJob(const TVectorArray& placed, TLaserType type, const TPlotterSettings& settings);     // arcs as centre and sweep

void RunLaserExportDialog(std::string_view file);
void ExportLaser(std::string_view file);                   // for the laser of last time
