// Where a relief lies, how high it is, and how high it is at one place. Lengths are millimetres.
#pragma once
#include <optional>

#include "relief/relief_grid.h"

// From the first cell to the last. The minimum is of kind 10, or of kind 0 when a side was too short and had to be widened.
TExtents3D ReliefHeaderBox(const TReliefHeader& header, bool withZOffset);          // sides of at least 0.1
TExtents3D ReliefHeaderExtents(const TReliefHeader& header);                        // at least 0.5; float cells too
TExtents3D ReliefFileExtents(std::string_view file, bool withZOffset);
TExtents3D CurrentReliefBox(bool withZOffset);
bool SamePlace(const TReliefHeader& a, const TReliefHeader& b);                     // as seen from above

void CheckReliefHeightRange();                            // warns when the current relief comes near the ends of its cells' range
bool SetReliefHeightRange(float height);                  // the current relief becomes that high

enum TReliefZero { ZeroAtBottom = 1, ZeroAtTop = 2 };
bool ShiftReliefOrigin(TReliefZero zero);                 // by its z offset

// The height of the nearest cell, with the z offset. Reads the file: for many places load the grid.
std::optional<float> ReliefHeightAt(float x, float y);
float GridHeightAt(const TReliefGrid& workGrid, double x, double y);     // between the four cells around; empty ones count as the lowest
