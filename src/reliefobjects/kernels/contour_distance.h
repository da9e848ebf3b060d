// How far a place lies from contours, in a time that hardly grows with their length. Any number of threads may ask.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "services/vector_records.h"

class TContourDistance {
public:
    explicit TContourDistance(std::span<const TVectorRecord> contours);
    double nearest(double x, double y, double limit) const;        // to their lines; the limit when none is nearer
    std::optional<TVectorRecord> nearestPoint(double x, double y) const;       // its z lies between those of its line's ends

    // Where the endless line through a place meets them, in the order of its direction, which has the length 1.
    struct TMeeting {
        double along, z;                      // below 0: behind the place
        bool crosses;                         // each two of these bound an inside; the others only touch
    };
    std::vector<TMeeting> meetings(double x, double y, double directionX, double directionY) const;
    std::optional<TMeeting> nearestMeeting(double x, double y, double directionX, double directionY, double beyond = -1e30) const;

    // Over the ends of all lines, the mean of 1 / (squared distance) to that power. Ends at the place itself count as very near.
    double meanCloseness(double x, double y, int power) const;

private:
    struct TLine { float x1, y1, x2, y2, z1, z2; };
    struct TGroup {                           // of lines that lie close together
        float minX, minY, maxX, maxY;
        double x, y, xx, xy, yy;              // centre and spread of their ends
        int first, end;
        int second = 0;                       // of its two halves; the first one follows it. 0: it isn't divided
    };
    struct TFoot { double square; const TLine* line = nullptr; double part = 0; };
    int addGroup(int first, int end);
    TFoot nearestFoot(double x, double y, double limit) const;

    std::vector<TLine> lines;
    std::vector<TGroup> groups;
};
