// A relief that is higher than a plate, or than the tool reaches, machined as a stack of slabs from the top down.
// The current relief's file is never touched.
#pragma once
#include <optional>

#include "relief/relief_grid.h"

void SliceReliefCommand();                    // 1759

int SlabCount(float height, float thickness); // a rest of less than 0.02 mm makes none
// Counted from 0 at the top. Its own top lies at z = 0. With a border it is cut down to its material, and keeps its place.
TReliefGrid ReliefSlab(const TReliefGrid& workGrid, int number, float thickness, std::optional<float> border);
