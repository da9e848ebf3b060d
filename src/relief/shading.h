// Rendered reliefs: the heights are replaced by how bright a lamp makes them, and the result is drawn like any relief.
#pragma once
#include "relief/relief_drawing.h"

constexpr TVectorRecord UsualLight{KindContour, -5000, 5000, 6000};
constexpr int BrightestShade = 22627;

void ShadeReliefGrid(TReliefGrid& workGrid, const TVectorRecord& light);            // the cells become brightness, from 0 up
bool HoldsShades(const TReliefHeader& header);                                      // after that

struct TReliefRendering {
    int scaleMode = 2;                        // heights are multiplied: 1 half, 2 as they are, 3 doubled, 4 four times
    int reduce = 1;                           // 1 never, 2 large reliefs
    int smoothing = 0;                        // the mean over a square: 1 seven cells wide, 2 five
    float turn = 0, tilt = 0;                 // degrees
    TVectorRecord light = UsualLight;
    int redrawMode = -1;                      // -1: not at all
};
TReliefRendering StoredRendering();                                   // as the user set it last
TReliefGrid RenderRelief(TReliefGrid workGrid, const TReliefRendering& rendering);
bool FinishReliefCalculation(const TReliefRendering& rendering);      // from the relief's undo file into the current relief
void ReliefRenderView();
