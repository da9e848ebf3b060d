// A surface between two curves: a profile is stretched over each cross-line that joins them at equal shares of their lengths.
// Where it folds over itself, the higher one counts.
#pragma once
#include "relief/relief_grid.h"

struct TGuideCurves { TVectorArray first, second, middle = {}; };          // one polyline each, with heights
struct TGuideSweep {
    int raster = 2;                           // 0 to 5 from coarse to fine; above that the number of cross-lines itself
    bool scaleHeights = false;                // with the length of each cross-line; never with a middle curve
    float baseHeight = 0;
};
// Curves without a length or a profile without a width give no surface. False: stopped by the user.
bool SweepGuideCurves(TReliefGrid& grid, const TGuideCurves& curves, const TVectorArray& profile, const TGuideSweep& how);
