// What all strategies that lay out paths in the plane have in common. Their paths are starts and points at z 0.
#pragma once
#include "services/vector_records.h"

struct TPlanePattern {
    bool inwards = true;                      // else from the middle outwards
    float step = 1;                           // between neighbouring paths
    float angleStep = 0;                      // of round spirals, radians; 0: as the radius asks for
    float cornerRadius = 5;                   // of rectangle spirals with corners of one radius
    float hatchAngle = 0;                     // degrees
    bool fillsMiddle = false;                 // the step is so wide that the innermost paths leave something between them
};

struct TPatternBox {
    double left = 0, bottom = 0, right = 0, top = 0;

    double width() const { return right - left; }
    double height() const { return top - bottom; }
    double centreX() const { return (left + right) / 2; }
    double centreY() const { return (bottom + top) / 2; }
    bool hasArea() const { return width() > 0 && height() > 0; }
    TPatternBox inset(double x, double y) const { return {left + x, bottom + y, right - x, top - y}; }
    TPatternBox inset(double all) const { return inset(all, all); }
    TExtentsRecord extents() const { return {{KindBoxMin, float(left), float(bottom)}, {KindBoxMax, float(right), float(top)}}; }
};
inline TPatternBox PatternBoxOf(const TExtentsRecord& box) { return {box.min.x, box.min.y, box.max.x, box.max.y}; }

struct TStrokes {
    TVectorArray records;

    void start(double x, double y) { records.push_back({KindContour, float(x), float(y)}); }
    void to(double x, double y) { records.push_back({records.empty() ? KindContour : KindPoint, float(x), float(y)}); }
    void line(double x1, double y1, double x2, double y2)
    {
        start(x1, y1);
        to(x2, y2);
    }
};

inline TVectorArray ContourOfBox(const TPatternBox& box)       // counter-clockwise
{
    TStrokes contour;
    contour.line(box.left, box.bottom, box.right, box.bottom);
    contour.to(box.right, box.top);
    contour.to(box.left, box.top);
    contour.to(box.left, box.bottom);
    return contour.records;
}
