// What the statements of a SOR program draw with. A subprogram has coordinates of its own, which its call places, and a
// corner can be rounded after the line into it was drawn. Angles are radians.
#pragma once
#include <optional>

#include "formats/pen.h"

class TSorPen {
public:
    TPlaneMap placement;                      // of the running subprogram in the drawing
    bool roundingFailed = false;

    TPlanePoint at() const { return place; }
    bool isFull() const { return pen.isFull(); }

    void moveTo(TPlanePoint to);
    void lineTo(TPlanePoint to);
    void lineWithDepthTo(TPlanePoint to, double depth);    // which holds for what follows, until the next move
    void roundNextCorner(double radius) { cornerRadius = radius; }
    void arcAbout(TPlanePoint centre, const TArc& arc);    // a whole circle begins a contour, others go on from here
    void goOnFrom(TPlanePoint from);                       // the same contour, where a call begins or has ended
    void markLayer(int layer);

    TVectorArray finish();

private:
    void draw(TPlanePoint to);
    void drawWaitingLine();
    void roundCorner(TPlanePoint next);

    TPen pen;
    TPlanePoint place;
    bool lifted = true;
    std::optional<TPlanePoint> waitingFrom;   // of the line that ends here: it is drawn once its end is known to stay
    double cornerRadius = 0;
    std::optional<double> depth;              // none: that of the tool
};
