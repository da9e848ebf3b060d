// A profile swept along one side of paths: it begins on the path, and goes round the corners that turn away from it.
#pragma once
#include "reliefobjects/kernels/band_sweep.h"

enum TBandSide { BandOnLeft, BandOnRight };   // of the direction in which a path runs

// Profile, base height and ends count; the paths have no heights. False: stopped by the user.
bool SweepOneSided(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TVectorRecord> paths, TBandSide side);
