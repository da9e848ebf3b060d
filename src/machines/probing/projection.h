// Lays tool paths onto a probed surface: where to probe, what the surface is between the touches, and the paths on it.
// All in the drawing's coordinates, depths positive downwards. Nothing here knows a machine.
#pragma once
#include <functional>
#include <map>
#include <span>

#include "relief/relief_grid.h"
#include "services/vector_records.h"

constexpr size_t MostProbePoints = 10000;     // for one path
using TSurfaceDepth = std::function<float(float x, float y)>;

// Its cuts in pieces no longer than the step, as lines that lie below the surface as deep as they lay below 0.
TVectorArray ProjectPath(std::span<const TVectorRecord> path, float flatDepth, float step, const TSurfaceDepth& surface);

// --- any surface: the nodes of a grid that lie next to the path ---
struct TProjectionGrid {
    float originX = 0, originY = 0, step = 1;
    std::map<std::pair<int, int>, float> nodes = {};          // by row and column
};
TProjectionGrid MarkPathNodes(std::span<const TVectorRecord> path, float step);   // stops beyond MostProbePoints
TVectorArray NodesInProbingOrder(const TProjectionGrid& grid);                    // rows, to and fro
void FillGridFromProbes(TProjectionGrid& grid, const TVectorArray& probed);       // z is the depth
float SurfaceDepthAt(const TProjectionGrid& grid, float x, float y);
TReliefGrid ReliefOfGrid(const TProjectionGrid& grid);        // empty when it would be too large

// --- a surface that is round: one line from its centre outwards ---
struct TRadialProfile {
    TVectorRecord centre;
    TVectorArray curve = {};                  // x the distance, rising; y the depth
    bool turnedBack = false;                  // the line came nearer to the centre on its way
};
TVectorArray ResamplePolyline(std::span<const TVectorRecord> polyline, float spacing);    // evenly, both ends included
TRadialProfile BuildProfile(const TVectorRecord& centre, const TVectorArray& probed);
float ProfileDepthAt(const TRadialProfile& profile, float x, float y);            // 0 beyond its end
