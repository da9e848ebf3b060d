// Places that a cutter doesn't get into, though the drawing wants them cut. The corners that it rounds off are none.
#pragma once
#include "paths/offset_cells.h"

// One point for each place, for paths at that distance from the contours that the cells were made of. The cutter
// clears up to its radius beside them.
std::vector<TPlanePoint> NarrowPlaces(const TOffsetCells& cells, double distance, double radius);

// Those of the last OffsetRecords are marked until ForgetMarks, and the user is told: the paths that there are would look like the whole job.
void TellNarrowPlaces(float distance, float radius);
inline void TellNarrowPlaces(float radius) { TellNarrowPlaces(radius, radius); }
void ForgetMarks();                           // of crossings, too: the next redraw shows none
