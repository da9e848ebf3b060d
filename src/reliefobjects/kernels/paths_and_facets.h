// The surface that tool paths leave, as a relief. That of a solid of triangles is made where those are imported.
#pragma once
#include <span>
#include <string_view>

#include "relief/relief_grid.h"
#include "services/tool_record.h"

struct TPathRelief {
    bool onPlate = true;                      // the relief covers the plate too, not only the paths
    int resolution = 2;                       // 0 to 5: coarser cells
    bool draw = true;
};
float PixelsOfResolution(int resolution);     // the size of a cell on the screen

// A new current relief; the one before it stays in the relief's undo file. False: there is none, and nothing has changed.
bool ComputeReliefFromVectors(std::string_view file, const TPathRelief& how);

// The depths that paths cut, into a work grid. They have the tools of their headers, and before the first one that given.
// Rapid moves may count as cuts. False: stopped by the user, or a path has no usable tool, which the user has been told.
bool CutPathsIntoGrid(TReliefGrid& grid, std::span<const TVectorRecord> paths, const TToolRecord& tool, bool cutMoves = false, float zShift = 0);
