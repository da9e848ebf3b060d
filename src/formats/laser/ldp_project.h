// Tool paths as a project of the laser driver LDRIVER: all points in one row, and behind them a table that gives each
// path its share of them and its tool.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

std::string WriteLdpProject(const TVectorArray& records, std::string_view ownName, const TExtentsRecord& plate);

void ExportLdpProject(std::string_view file);              // under a new name, or over the default file
