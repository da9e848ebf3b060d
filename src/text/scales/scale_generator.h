// The module in which a scale is set up while it shows on the plate, and at last becomes vectors of the current layer.
#pragma once
#include "text/scales/scale_ticks.h"

void RunScaleGenerator(TScaleKind kind);      // until the user leaves it or the scale was made
