// A picture in square cells, each machined by its mean darkness: as a cut whose width follows it, or as so many dots.
// What doesn't fill a cell at the right and at the bottom is left out.
#pragma once
#include "pictures/photo/photo_paths.h"

float RasterCellSize(const TPhotoCutParams& params);
TVectorArray RasterCutPaths(const TReliefGrid& photo, const TPhotoCutParams& params, unsigned seed);    // the seed scatters the dots

// True: there are new paths.
bool GenerateRasterCut(const TReliefGrid& photo, const TPhotoCutParams& params);
bool RasterCutCommand(bool dithered);         // 1763, 1764
