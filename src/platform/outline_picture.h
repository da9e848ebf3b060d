// Small pictures made of lines and areas, drawn with smooth edges at any size. Lines that lie on the half grid of the
// original box (2.5, 13.5) and edges that lie on the grid come out sharp.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "platform/picture.h"

// The path is written as in SVG with absolute coordinates: M L H V C Q Z, and beside these
// O x y r  circle     E x y rx ry  ellipse     R x y width height  rectangle     A x y r start sweep  arc in degrees, counter-clockwise
struct TOutlineShape {
    std::string path;
    uint32_t line = 0, fill = 0;           // 0xAARRGGBB, 0 for none
    float width = 1;
    bool dashed = false;
    float x = 0, y = 0, scale = 1;         // where the path's own origin lies in the box, and how large it is there
};

// 32 bits a pixel, with alpha. The box is what the paths count in.
TPicture DrawOutlines(std::span<const TOutlineShape> shapes, int boxWidth, int boxHeight, int width, int height);
