// Paths as EPS and PDF describe them: in points, under a placement that is saved and restored. A path is built first;
// only the operator behind it says whether it is drawn or merely clips.
#pragma once
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "formats/pen.h"

TVectorArray WithoutPage(TVectorArray records);            // a white one comes first in many files, and goes round all the others

class TPagePaths {
public:
    explicit TPagePaths(int leastLinesOfCurve) : curveSteps(leastLinesOfCurve) {}

    // One of m l c v y re h, cm q Q, W W* and sh, which fills what they clip with a gradient, and g rg k for the colour of areas, with the last
    // of the operands. False: there are too few. Others do nothing.
    bool run(std::string_view name, std::span<const double> operands);

    void closeAll();                          // as filling does
    void fill();                              // and no edge is drawn
    void keep();
    void discard();
    TPen& pen() { return drawn; }
    bool hasSavedState() const { return !saved.empty(); }
    TVectorArray finish();                    // without the page
    bool isFull() const { return drawn.isFull() || path.size() + saved.size() > MostImportedRecords; }

private:
    struct TPiece {
        enum { Move, Line, Curve } kind;
        TPenPoint end, first = {}, second = {};            // millimetres
    };
    void moveTo(TPenPoint to);
    void close();
    void closeShape();
    void rectangle(TPenPoint corner, TPenPoint size);
    void restore();
    void fillClip();
    void leaveSpecksOut();                    // among contours that have a size: fonts hold such ones, and nobody sees them
    TPenPoint at() const { return path.empty() ? drawn.at() : path.back().end; }

    int curveSteps;
    using TPath = std::vector<TPiece>;
    struct TState {
        TPlacement placement = Scaled(MillimetresPerPoint, MillimetresPerPoint);
        bool fillsWhite = false;
        std::shared_ptr<const TPath> clip = {};
    } state;
    std::vector<TState> saved;
    bool isBlank = true, hasPage = false;
    TPath path;
    TPenPoint start;                          // of the contour that is being built
    TPen drawn;
};
