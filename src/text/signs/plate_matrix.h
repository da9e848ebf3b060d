// The sign of the present layout, repeated over a plate. The first sign takes the first texts, the next one the next.
#pragma once
#include "text/signs/layout_tables.h"

struct TMatrixCapacity { int columns = 0, rows = 0; };
TMatrixCapacity PlateMatrixCapacity(const TSignLayoutSettings& settings);     // no more than the total needs
std::vector<TExtentsRecord> SignsOnPlate(const TSignLayoutSettings& settings);        // those that fit, in their order

bool LayoutPlateMatrix(const TSignLayout& layout);        // texts and frames; false: nothing has changed, the user was told
bool RunPlateMatrixMenu();                                // true: the signs were made
