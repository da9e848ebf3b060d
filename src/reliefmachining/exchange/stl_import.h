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
void AskUnitOf(TSolid& solid);                            // of a very small one: the files don't tell
void BringWithinLimits(TSolid& solid);                    // scales and moves what no relief could hold, and says so

// The plate will be that box, with its zero in the same corner or middle; one that was set up elsewhere than from zero stays if it is large enough, and
// the body lies in its middle. Where something is drawn, the plate stays and only grows to hold a larger body, and one that doesn't begin on it comes to
// its corner.
void MoveOntoPlate(TSolid& solid, TExtents3D& box);

// Both ask for the resolution. Cells that nothing raises lie at its bottom.
using TRaiseCells = std::function<bool(TReliefGrid& emptyWorkGrid)>;
bool BuildReliefInBox(const TExtents3D& box, std::string_view name, const TRaiseCells& raise);
bool BuildReliefFromFacets(const TVectorArray& corners, const TExtents3D& box, std::string_view name);
TReliefGrid QuickReliefOfFacets(const TVectorArray& corners, const TExtents3D& box, int cellsOfLongerSide);
