// Vectors as HP-GL for plotters and cutters: straight lines alone, a pen for each layer or tool.
#pragma once
#include <string>
#include <string_view>

#include "formats/plotter_settings.h"
#include "services/vector_records.h"

std::string WriteHpgl(const TVectorArray& records, const TPlotterSettings& settings);

void ExportHpgl(std::string_view file);
bool ExportHpglWithoutQuestions(std::string_view file, std::string_view name);
void RunPlotterMenu(std::string_view file);                // plots through the serial port, or sets that up
void PlotOnRolandPrinter(std::string_view file);
