// A relief object computes its heights into a work grid of its own; here that grid goes into the current relief.
// The object's grid is kept in a file, so that a later pass needn't compute it again.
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

constexpr std::string_view ObjectSnapshotFile = "ROSICH.TMR";            // the grid that was finished last, rows as they stand
extern int64_t SnapshotReserve;               // above 0: bytes that must be free besides 500 MB before a snapshot is written

void CombineGrids(TReliefGrid& relief, const TReliefGrid& grid, int mode);          // of the same shape and row order

// With ErrorCode set, as after Esc, the relief stays as it is and no snapshot is left. True: it was combined.
bool FinishReliefGrid(const TReliefGrid& grid, int mode, bool snapshot = true);
bool FinishReliefGrid(const TFloatReliefGrid& grid, int mode, bool snapshot = true);
bool LoadReliefLayer(int objectNumber, int mode);         // from the object's kept grid; false: there is none that fits the relief
