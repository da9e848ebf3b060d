// Reliefs seen in the light of a lamp.
#pragma once
#include "shell/services/vector_records.h"

struct TReliefRendering {
    int scaleMode = 2;                        // heights are multiplied: 1 half, 2 as they are, 3 doubled, 4 four times
    int reduce = 1;                           // 1 never, 2 large reliefs
    int smoothing = 0;                        // the mean over a square: 1 seven cells wide, 2 five
    float turn = 0, tilt = 0;
    TVectorRecord light{KindContour, -5000, 5000, 6000};
    int redrawMode = -1;                      // -1: not at all
};
bool FinishReliefCalculation(const TReliefRendering& rendering);      // from the relief's undo file into the current relief
