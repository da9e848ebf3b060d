// A layout that is larger than the machine is put out in tiles, which overlap. Each keeps its place in the drawing.
#pragma once
#include <vector>

#include "services/vector_records.h"
#include "store/export_settings.h"

// The tiles cover the plate row by row, from the corner that the settings name: 1 top left, 2 top right, 3 bottom left, 4 bottom right.
std::vector<TExtentsRecord> TilesOfPlate(const TExtentsRecord& plate, const TExportSettings& settings);

void TileOutputCommand();                     // 3197
