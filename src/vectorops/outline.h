// The lines of some contours, ready for many questions: what lies inside them, how far away they are, where a line crosses them.
// Inside is what has an odd number of lines to its left, so holes are outside, whichever way the contours run.
#pragma once
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "paths/edge_tree.h"

class TOutline {
public:
    struct TCrossing {
        double at;
        int record;                           // that ends the line which is crossed
    };
    explicit TOutline(std::span<const TVectorRecord> records);
    TOutline(const TOutline&) = delete;

    bool contains(double x, double y) const;
    double distance(double x, double y, double limit) const;                   // the limit when nothing is nearer
    struct TFoot {
        double x, y, distance, share;         // of the way along the line
        int record;                           // that ends it
    };
    std::optional<TFoot> nearest(double x, double y, double limit) const;      // point on the lines
    std::vector<TCrossing> crossingsLeftOf(double x, double y) const;          // at: their x, in no order
    // At: from 0 to 1 along the way, ascending. Touching counts, running alongside doesn't.
    std::vector<TCrossing> crossings(const TVectorRecord& from, const TVectorRecord& to) const;

private:
    template <class TWanted, class TVisit>
    void visitLines(TPlanePoint near, TWanted wanted, TVisit visit) const;

    std::vector<TContourEdge> edges;          // one for each point; the last of a contour leads to itself
    std::vector<int> recordOfEdge;
    TEdgeTree tree;
};

TVectorRecord PointAlongWithDepth(const TVectorRecord& from, const TVectorRecord& to, double share);      // in proportion, when both have one

// A new contour begins wherever cutsOf says: at shares from 0 to 1 of the line between two records. Depths are cut in
// proportion, the shapes of a group become contours, other records stay. Nothing: stopped by the user.
using TCutsOfLine = std::function<std::vector<TOutline::TCrossing>(size_t from, size_t to)>;
std::optional<TVectorArray> CutLines(std::span<const TVectorRecord> records, const TCutsOfLine& cutsOf);
