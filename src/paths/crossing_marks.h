// Finds where contours cross or touch, and takes small loops out of them.
#pragma once
#include <vector>

#include "services/vector_records.h"

// Marks up to 500 places in the view and tells how many there are. False: there are none.
bool MarkContourCrossings(const TVectorArray& records, bool redraw);
void ForgetMarks();                           // of narrow places, too: the next redraw shows none

struct TCrossings {
    std::vector<TVectorRecord2D> places;
    int crossings = 0, nearPoints = 0;        // points within 0.001 mm of each other
    bool stopped = false;                     // by the user, or there are more places than wanted
};
TCrossings FindCrossings(const TVectorArray& records, bool show, int mostPlaces = 20000);

// Takes out the loops that tracing leaves: at most four pixels of the picture, or cells of the relief, wide and high. Only contours stay.
void ReduceContourPoints(TVectorArray& contours, float cellWidth, float cellHeight);
