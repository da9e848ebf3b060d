// Paths as EPS and PDF describe them: in points, under a placement that is saved and restored. A path is built first;
// only the operator behind it says whether it is drawn or merely clips.
#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "formats/pen.h"

class TPagePaths {
public:
    explicit TPagePaths(int leastLinesOfCurve) : curveSteps(leastLinesOfCurve) {}

    // One of m l c v y re h, and cm q Q, with the last of the operands. False: there are too few. Others do nothing.
    bool run(std::string_view name, std::span<const double> operands);

    void closeAll(bool hasLines);             // as filling does, with its lines drawn or without
    void keep();
    void discard();
    TPen& pen() { return drawn; }
    bool hasSavedState() const { return !saved.empty(); }
    bool isFull() const { return drawn.isFull() || path.size() + saved.size() > MostImportedRecords; }

private:
    struct TPiece {
        enum { Move, Line, Curve } kind;
        TPlanePoint end, first = {}, second = {};          // millimetres
    };
    void moveTo(TPlanePoint to);
    void close();
    void closeShape(bool hasLines);
    void rectangle(TPlanePoint corner, TPlanePoint size);
    void restore();
    TPlanePoint at() const { return path.empty() ? drawn.at() : path.back().end; }

    int curveSteps;
    TPlaneMap placement = Scaled(MillimetresPerPoint, MillimetresPerPoint);
    std::vector<TPlaneMap> saved;
    std::vector<TPiece> path;
    TPlanePoint start;                        // of the contour that is being built
    TPen drawn;
};
