// Reliefs seen in the light of a lamp.
#pragma once
#include "relief/relief_grid.h"

constexpr TVectorRecord UsualLight{KindContour, -5000, 5000, 6000};
constexpr int BrightestShade = 22627;

void ShadeReliefGrid(TReliefGrid& workGrid, const TVectorRecord& light);            // the cells become brightness, from 0 up
// One cell of that; right and below are the heights of its neighbours, all in millimetres with the z offset.
int16_t ShadeOfCell(const TReliefHeader& header, int row, int column, float height, float right, float below, const TVectorRecord& light);
void DrawReliefLit(std::string_view file);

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
