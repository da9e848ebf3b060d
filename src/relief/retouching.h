// Single faults of the relief, mended by hand. The right button ends a command and keeps what was done; undo takes all of it back.
#pragma once
#include "relief/scaling_and_cropping.h"

void ReliefRetouchMenu();
void ReliefRetouchToolsMenu();
void ReliefTwoPointEdit();
void ReliefBrushCommand();
void ReliefRampCommand();
void ReliefRegionFromPoint();
void ReliefRowProfileProbe();

// --- what they do to a work grid ---
struct TGridCell { int column = 0, row = 0; bool operator==(const TGridCell&) const = default; };
void InterpolateLine(TReliefGrid& grid, TGridCell from, TGridCell to);
void RampRectangle(TReliefGrid& grid, TCellRectangle cells);             // across its shorter side

enum TBrush { BrushSmooths = 1, BrushRaises = 2, BrushLowers = 3 };
constexpr int BrushRadius = 5;                // cells
void DabBrush(TReliefGrid& grid, TGridCell at, TBrush brush);            // a hundredth of the header's range in its middle, less further out

// The cells that hang together with this one at its height or above; the others are empty.
TReliefGrid RegionAround(const TReliefGrid& grid, TGridCell seed);
