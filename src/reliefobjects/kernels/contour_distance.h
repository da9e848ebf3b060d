// How far a place lies from contours, in a time that hardly grows with their length. Any number of threads may ask.
#pragma once
#include <span>
#include <vector>

#include "shell/services/vector_records.h"

class TContourDistance {
public:
    explicit TContourDistance(std::span<const TVectorRecord> contours);
    double nearest(double x, double y, double limit) const;        // to their lines; the limit when none is nearer

    // Over the ends of all lines, the mean of 1 / (squared distance) to that power. Ends at the place itself count as very near.
    double meanCloseness(double x, double y, int power) const;

private:
    struct TLine { float x1, y1, x2, y2; };
    struct TGroup {                           // of lines that lie close together
        float minX, minY, maxX, maxY;
        double x, y, xx, xy, yy;              // centre and spread of their ends
        int first, end;
        int second = 0;                       // of its two halves; the first one follows it. 0: it isn't divided
    };
    int addGroup(int first, int end);

    std::vector<TLine> lines;
    std::vector<TGroup> groups;
};
