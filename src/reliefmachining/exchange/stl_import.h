// Solids as the current relief: each cell takes the highest facet above it. What returns false has left the relief and the
// plate as they were.
#pragma once
#include "relief/relief_grid.h"
#include "reliefmachining/exchange/stl_reader.h"

bool ImportStlAsRelief(std::string_view file = {});       // asks without a name, and lets the user turn the solid
void OfferReliefZeroShift();
void InstallStlThumbnails();                              // at start-up

inline bool HasArea(const TExtents3D& box) { return box.min.x < box.max.x && box.min.y < box.max.y; }
void BringWithinLimits(TSolid& solid);                    // scales and moves what no relief could hold, and says so
bool BuildReliefFromFacets(const TVectorArray& corners, const TExtents3D& box, std::string_view name);    // asks for the resolution
TReliefGrid QuickReliefOfFacets(const TVectorArray& corners, const TExtents3D& box, int cellsOfLongerSide);
