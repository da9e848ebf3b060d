// A relief object computes its heights into a work grid of its own; here that grid goes into the relief's.
#pragma once
#include "relief/relief_grid.h"

enum TCombineMode : uint8_t {                 // c is the relief's cell, g the grid's; an empty g leaves c alone
    CombineCopy = 0,
    CombineMax = 1,
    CombineMin = 2,
    CombineAdd = 4,
    CombineSubtract = 5,
    CombineInverse = 6,                       // g - c
    CombineScale = 7,                         // c times g in millimetres
    CombinePressIn = 8,                       // the lower of c and -g
    CombineClear = 20,                        // as CombineMin, but an empty g counts as 0
    CombineInactive = 0x80,                   // no mode: marks an object that is switched off, and means nothing here
};

void CombineGrids(TReliefGrid& relief, const TReliefGrid& grid, int mode);          // of the same shape and row order
