// Engraving on an uneven workpiece: the surface under each path is probed, and the path is laid onto it. The result is
// kept, to be milled again without probing. Only a whole projection is ever milled or kept.
//
// The hundreds of a path's tool number choose a profile: a path with 305 is cut by tool 5 along the line that has 9003,
// or else 9999. Without such a line the surface is probed on a grid.
#pragma once
#include "machines/machine_record.h"
#include "machines/output/output_job.h"

void RunProbeAndMillMenu(TMachineRecord& machine, const TOutputJob& job);

std::optional<TVectorArray> ProjectAllPaths(TMachineRecord& machine, const TOutputJob& job);      // nothing: stopped, or the user was told
std::optional<int> ProfileOfPath(const TOutputJob& job, int path);

struct TStoredProjection {
    std::string Note;                         // without the offset
    float Sinking = 0;                        // the user's, for milling it again
    TVectorArray Records = {};
};
std::optional<TStoredProjection> LoadStoredProjection();
bool StoreProjection(const TStoredProjection& projection);
