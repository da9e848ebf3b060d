// Triangles in space, raised into a work grid: every cell keeps the highest one above it.
#pragma once
#include "relief/relief_grid.h"

struct TTurns { double xy = 0, yz = 0, xz = 0; };         // radians, in this order, each from the first axis towards the second
TVectorRecord RotatePoint3D(TVectorRecord point, const TVectorRecord& centre, const TTurns& turns);
TVectorArray RotatedPoints3D(TVectorArray points, const TVectorRecord& centre, const TTurns& turns);

void RasterizeFacet(TReliefGrid& workGrid, const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c);
// Three records a facet. False: stopped by the user, or the file can't be read.
bool RasterizeFacets(std::span<const TVectorRecord> corners, TReliefGrid& workGrid, const TVectorRecord& centre, const TTurns& turns, bool progress);
