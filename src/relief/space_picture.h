// Faces and lines in space, drawn in the work area so that what is nearer hides what lies behind it.
// Millimetres, z upwards. The world view is that of the projected points: zoom it before a picture begins.
#pragma once
#include <vector>

#include "relief/lighting.h"

struct TProjection {
    TViewTurn turn;
    TVectorRecord centre;
    TDirection operator()(float x, float y, float z) const { return turn(x - centre.x, y - centre.y, z - centre.z); }
};
TProjection ProjectionOf(const TExtents3D& box, float turn, float tilt);
TExtentsRecord ProjectedBox(const TProjection& projection, const TExtents3D& box);

class TSpacePicture {
public:
    struct TCorner { float x = 0, y = 0, nearness = 0; uint32_t color = 0; };      // all in pixels

    explicit TSpacePicture(const TProjection& projection);               // over what the work area shows
    TCorner corner(float x, float y, float z, uint32_t color) const;
    void triangle(const TCorner& a, const TCorner& b, const TCorner& c);            // the colours run into each other
    void line(const TCorner& from, const TCorner& to);                   // in the colour of its end; it shows on a face that it lies in
    void dot(const TCorner& at);
    void show() const;

private:
    void linePixel(int x, int y, float nearness, uint32_t color);

    TProjection projection;
    TCanvas pixels;
    std::vector<float> nearest;
};
