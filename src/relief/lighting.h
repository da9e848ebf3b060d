// How a relief looks in the light: each height has its colour from the palette, and a lamp at the viewer's upper left
// makes slopes lighter and darker. Pixels are those of a Canvas, 0xRRGGBB.
#pragma once
#include "platform/canvas.h"
#include "relief/relief_grid.h"

constexpr int ColorOfEmptyCells = 25;

struct TDirection { float x = 0, y = 0, z = 1; };         // to the viewer's right, up, and towards the viewer

// From above (tilt 0) down to level with the plate (90), after a counter-clockwise turn. Degrees.
class TViewTurn {
public:
    explicit TViewTurn(float turn = 0, float tilt = 0);
    TDirection operator()(float x, float y, float z) const;
private:
    float cosTurn, sinTurn, cosTilt, sinTilt;
};

uint32_t LitPixel(uint32_t color, TDirection normal);    // the normal may have any length
uint32_t PixelOfHeight(float part);                       // 0 the lowest, 1 the highest; none is so dark that light wouldn't show
TCanvas LitCells(const TReliefGrid& workGrid, const TViewTurn& view = TViewTurn());      // a pixel a cell, in the grid's order

inline uint32_t MixPixels(uint32_t from, uint32_t to, int part)          // 256ths
{
    constexpr uint32_t redAndBlue = 0xFF00FF, green = 0x00FF00;
    const auto mix = [=](uint32_t mask) { return ((from & mask) * uint32_t(256 - part) + (to & mask) * uint32_t(part)) >> 8 & mask; };
    return mix(redAndBlue) | mix(green);
}
