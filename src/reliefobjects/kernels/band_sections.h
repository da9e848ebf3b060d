// The inside of closed contours as cross-sections: in each row or column a profile rises from both edges to a peak between them.
#pragma once
#include <span>

#include "relief/relief_grid.h"
#include "vectorops/profiles/profile_curves.h"

enum TSectionDirection { SectionsBothWays = 0, SectionsAlongRows = 1, SectionsAlongColumns = 2 };

struct TSectionShape {
    float asymmetry = 0;                      // the peak, from -1 at the left or lower edge to 1 at the other one
    float tilt = 1;                           // heights are multiplied by it at the left or lower edge, by 2 - tilt at the other one
};
struct TBandSections {
    int direction = SectionsBothWays;         // both: their geometric mean
    TSectionShape alongX = {}, alongY = {};
    float baseHeight = 0;
};
// False: stopped by the user.
bool FillBandCrossSections(TReliefGrid& grid, std::span<const TVectorRecord> contours, const TProfileTable& profile, const TBandSections& how);

// At a place from -1 to 1 across a section. The whole profile lies between each edge and the peak.
double SectionHeight(const TProfileTable& profile, double place, double asymmetry);
