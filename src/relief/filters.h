// Filters that smooth and sharpen the current relief, and its sum with the background relief. Counts and spacings stay.
#pragma once
#include "relief/relief_grid.h"

#pragma pack(push, 1)
struct TFilterSettings {
    float Radius = 2;                         // of the smoothing, cells
    float Sharpness = 1;
    int16_t reserved[4] = {1, 2, 1, 1};
    float Step = 0.1f;                        // millimetres
};
#pragma pack(pop)
static_assert(sizeof(TFilterSettings) == 20);

enum TReliefFilter {
    FilterMean3 = 1, FilterMean5, FilterMean7, FilterMedian, FilterSpikes, FilterGaps, FilterSmooth, FilterSharpen, FilterContrast, FilterSteps,
};
void ApplyReliefFilter(TReliefFilter filter); // without any question
void AskAndApplyReliefFilter(TReliefFilter filter);       // for its strength, where it has one
void ReliefFilterMenu();
void ReliefBlurTwoPass();
void ReliefDifferenceMenu();

void MedianFilterReliefGrid(TReliefGrid& grid);           // of three along the row, then of three across; empty cells count as lowest
void RoundToSteps(TReliefGrid& grid, float step);         // millimetres, counted from the lowest cell
