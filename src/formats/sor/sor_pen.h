// What the statements of a SOR program draw with. A subprogram has coordinates of its own, which its call places, and a
// corner can be rounded after the line into it was drawn. Angles are radians.
#pragma once
#include <optional>

#include "formats/pen.h"

class TSorPen {
public:
    TPlacement placement;                     // of the running subprogram in the drawing
    bool roundingFailed = false;

    TPenPoint at() const { return place; }
    bool isFull() const { return pen.isFull(); }

    void moveTo(TPenPoint to);
    void lineTo(TPenPoint to);
    void lineWithDepthTo(TPenPoint to, double depth);      // which holds for what follows, until the next move
    void roundNextCorner(double radius) { cornerRadius = radius; }
    void arcAbout(TPenPoint centre, const TArc& arc);      // a whole circle begins a contour, others go on from here
    void goOnFrom(TPenPoint from);                         // the same contour, where a call begins or has ended
    void markLayer(int layer);

    TVectorArray finish();

private:
    void draw(TPenPoint to);
    void drawWaitingLine();
    void roundCorner(TPenPoint next);

    TPen pen;
    TPenPoint place;
    bool lifted = true;
    std::optional<TPenPoint> waitingFrom;     // of the line that ends here: it is drawn once its end is known to stay
    double cornerRadius = 0;
    std::optional<double> depth;              // none: that of the tool
};
