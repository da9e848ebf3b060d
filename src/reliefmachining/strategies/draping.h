// Plane paths laid onto a relief. Depths are millimetres, positive downwards.
#pragma once
#include <optional>

#include "relief/relief_grid.h"

class TReliefSurface {                        // refers to its grid
public:
    // Depths count from z = 0 with the projection, else from the top that the header names.
    TReliefSurface(const TReliefGrid& workGrid, bool projection);

    const TReliefGrid& grid;
    float depthOfRaw(double raw) const { return float(zero - raw * grid.header.ZFactor); }
    float top() const { return depthOfRaw(grid.header.RawMax); }
    float bottom() const { return depthOfRaw(grid.header.RawMin); }
    std::optional<float> depthAt(double x, double y) const;       // nothing beside the grid and next to empty cells
    float depthOrZero(double x, double y) const { return depthAt(x, y).value_or(0); }

private:
    double zero;
};

// The points of a line behind its start, of the kind of its end. Their depth is the surface's plus the line's own z, and
// between them the path strays from that by no more than the tolerance.
void DrapeLine(TVectorArray& out, const TReliefSurface& surface, const TVectorRecord& from, const TVectorRecord& to, float tolerance);

// Each stroke becomes a start and lines that stay the allowance above the surface. Nothing: stopped by the user.
std::optional<TVectorArray> DrapePathsOnRelief(const TVectorArray& plane, const TReliefSurface& surface, float tolerance, float allowance);
