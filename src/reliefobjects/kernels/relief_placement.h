// A relief file as a shape that is put into a work grid: moved, scaled, turned and mirrored. Its lowest level is left out,
// so that the shape comes without the plate that it stands on.
#pragma once
#include <string>
#include <string_view>

#include "relief/relief_grid.h"
#include "relief/scaling_and_cropping.h"

std::string ChooseReliefFile();               // in the project; empty: cancelled

enum TPlacedMirror { PlacedInverted = 1, PlacedMirroredY = 2, PlacedMirroredX = 4 };
TReliefGrid LoadPlacedRelief(std::string_view file, int mirror = 0);       // a work grid at the origin, its range true; no cells: it can't be read
TReliefSize PlacedReliefSize(const TReliefGrid& placed);                   // millimetres, none of them 0

struct TReliefPlacement {
    float x = 0, y = 0;                       // of its lower left corner, about which it is turned
    float z = 0;                              // added to its heights
    float scaleX = 1, scaleY = 1, scaleZ = 1;
    float angle = 0;                          // radians
};
TReliefPlacement CentredPlacement(const TReliefGrid& placed, TReliefPlacement placement);      // so that x and y are where its centre lands
TVectorRecord PlacedPoint(const TReliefPlacement& placement, TVectorRecord point);             // of the relief, in the drawing
TVectorArray BuildPlacementOutline(const TReliefGrid& placed, const TReliefPlacement& placement);      // its rectangle, from the lower left corner
TVectorArray BuildReliefContourPreview(TReliefGrid placed);                // lines at ten levels, where the relief itself lies

// Each cell keeps the higher of its own height and the new one.
bool PlaceReliefIntoGrid(TReliefGrid& grid, const TReliefGrid& placed, const TReliefPlacement& placement);     // false: stopped by the user
// The same for DrawShapes.
TRowRange RowsOfPlacement(const TReliefHeader& header, const TReliefGrid& placed, const TReliefPlacement& placement);
void PlaceReliefIntoRows(TReliefGrid& grid, TRowRange rows, const TReliefGrid& placed, const TReliefPlacement& placement);
