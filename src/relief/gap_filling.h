// Closes the gaps that kernels leave in a grid, smooths it, and changes its resolution. Nothing happens while ErrorCode is set.
#pragma once
#include "relief/relief_grid.h"

// Runs of empty cells between two set ones, up to that length, by straight lines.
template <class TCell> void FillReliefGridGaps(TGrid<TCell>& grid, int longestGap);
template <class TCell> void FillReliefGridColumnGaps(TGrid<TCell>& grid, int longestGap);
void SmoothReliefGrid3(TReliefGrid& grid);                // closes gaps of one row; set cells stay
void SmoothReliefGrid7(TReliefGrid& grid, int strength);  // MeanFilter of that reach, 3 at most
void MeanFilter(TReliefGrid& grid, int reach);            // of the set cells in a square of 2 x reach + 1; empty cells stay empty

void ResampleRelief(TReliefGrid& grid, float factor);     // above 1: more cells

// Before a picture gets heights between its greys, or is compensated for a tool: rounded to them again, it would have terraces, and what is
// black and white nothing but those two heights. Heights stay.
void RefineGreySteps(TReliefGrid& grid);
