// A picture in square cells, each machined by its mean darkness: as a cut whose width follows it, or as so many dots.
// What doesn't fill a cell at the right and at the bottom is left out.
#pragma once
#include "pictures/photo/photo_paths.h"

float RasterCellSize(const TPhotoCutParams& params);
// The cells show in the view meanwhile; the seed scatters the dots. Nothing: stopped by the user.
std::optional<TVectorArray> RasterCutPaths(const TReliefGrid& photo, const TPhotoCutParams& params, unsigned seed);

// Both cut the current relief. True: there are new paths.
bool GenerateRasterCut(TReliefGrid photo, const TPhotoCutParams& params);
bool RasterCutCommand(bool dithered);         // 1763, 1764
