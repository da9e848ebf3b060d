// The inside of closed contours, each cell as high as a profile is at its distance from them: cushions, chamfers, plateaus.
#pragma once
#include <span>

#include "relief/relief_grid.h"
#include "vectorops/profiles/profile_curves.h"

enum TDistanceMethod {
    DistanceNearest = 1,
    DistanceAveraged = 2,                     // over all of the contours, which rounds the ridges off; plus 16 times a blend of 0 to 8
    DistanceToCorners = 3,                    // averaged over their corners alone
};
struct TDistanceFill {
    int method = DistanceNearest;
    float baseHeight = 0;
    int columnStep = 1;                       // only every so many cells are computed, the others interpolated
    bool around = false;                      // the rest of the plate in place of the inside
};
// Averaged distances don't reach the profile's end: there the whole grid is scaled until its top does. False: stopped by the user.
bool FillContoursByDistance(TReliefGrid& grid, std::span<const TVectorRecord> contours, const TProfileTable& profile, const TDistanceFill& how = {});
