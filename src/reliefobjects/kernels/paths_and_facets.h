// Reliefs made from vector data: the surface that tool paths leave.
#pragma once
#include <string_view>

struct TPathRelief {
    bool onPlate = true;                      // the relief covers the plate too, not only the paths
    int resolution = 2;                       // 0 to 5: coarser cells
    bool draw = true;
};
// A new current relief; the one before it stays in the relief's undo file. False: there is none, and nothing has changed.
bool ComputeReliefFromVectors(std::string_view file, const TPathRelief& how);
