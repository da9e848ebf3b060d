// Finds the nearest of many points while they are taken out one after the other, as sorting and chaining do.
#pragma once
#include <span>
#include <vector>

#include "services/vector_records.h"

class TPointGrid {
public:
    explicit TPointGrid(std::span<const TVectorRecord> points);
    void remove(int point);
    void restore(int point);
    // The first of the nearest ones; -1 when none lies within the limit.
    int nearest(const TVectorRecord& from, double limit = 1e30) const;

private:
    struct TPlace { float x, y; int cell, next, before; };     // next and before in the cell's list; -1 ends it
    int column(double x) const;
    int row(double y) const;

    double left = 0, bottom = 0, size = 1;                      // of a cell
    int columns = 1, rows = 1;
    std::vector<TPlace> places;
    std::vector<int> firsts;                                    // of each cell
};

TVectorArray EachPlaceOnce(const TVectorArray& points, double limit);         // of those that lie as near, the first one stays
