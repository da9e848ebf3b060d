// A relief as VDA-FS 2.0 surfaces: a bicubic patch for each rectangle, through sixteen heights at the thirds of its sides that
// are moved until it lies near all cells. Rectangles of four cells aren't divided: on a rough relief they may stray further.
#pragma once
#include <span>

#include "reliefmachining/exchange/grid_subdivision.h"
#include "services/whole_files.h"

std::optional<std::vector<TGridRectangle>> BezierRectangles(const TReliefGrid& grid, double rawTolerance);     // nothing: stopped by the user
void PutVdaSurfaces(TFileWriter& out, const TReliefGrid& grid, std::span<const TGridRectangle> rectangles, double rawTolerance);
