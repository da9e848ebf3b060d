// Graduation scales, straight and circular.
#pragma once

enum TScaleKind { StraightScale = 1, CircularScale = 2 };
void RunScaleGenerator(TScaleKind kind);      // until the user leaves it or the scale was made
