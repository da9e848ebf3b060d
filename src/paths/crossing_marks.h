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

void ReduceContourPoints(TVectorArray& contours);         // loops of up to three points, as tracing leaves them; only contours stay
