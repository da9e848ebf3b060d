// Solids as the current relief: each cell takes the highest facet above it. What returns false has left the relief and the
// plate as they were.
#pragma once
#include <functional>

#include "relief/relief_grid.h"
#include "reliefmachining/exchange/stl_reader.h"

bool ImportStlAsRelief(std::string_view file = {});       // asks without a name, and lets the user turn the solid
void OfferReliefZeroShift();
void InstallSolidViews();                                 // at start-up: in the file dialog and in the 3-D view

inline bool HasArea(const TExtents3D& box) { return box.min.x < box.max.x && box.min.y < box.max.y; }
void BringWithinLimits(TSolid& solid);                    // scales and moves what no relief could hold, and says so

// The plate will be that box. Its corner goes where the machine has its zero, or its middle, if the plate had that there so far.
// Where something is drawn, the body has to fit that and stays.
void MoveToZero(TSolid& solid, TExtents3D& box);

// Both ask for the resolution, and make the box the plate. Cells that nothing raises lie at its bottom.
using TRaiseCells = std::function<bool(TReliefGrid& emptyWorkGrid)>;
bool BuildReliefInBox(const TExtents3D& box, std::string_view name, const TRaiseCells& raise);
bool BuildReliefFromFacets(const TVectorArray& corners, const TExtents3D& box, std::string_view name);
TReliefGrid QuickReliefOfFacets(const TVectorArray& corners, const TExtents3D& box, int cellsOfLongerSide);
