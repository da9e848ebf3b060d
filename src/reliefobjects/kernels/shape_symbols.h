// The small pictograms that patterns sweep a profile along: bars, crosses, letters, circles, chevrons.
#pragma once
#include "services/vector_records.h"

constexpr int ShapeSymbolCount = 34;

// Strokes about the origin, in a box from -1 to 1; a dot is a stroke that stays where it is. Shapes count from 1, others are empty.
TVectorArray BuildShapeSymbol(int shape);
bool ShapeSymbolLeavesItsBox(int shape);
