// Where a cutter has hardly any room beside contours, or none.
#pragma once
#include <vector>

#include "paths/offset_engine.h"

// A slot or hole that is as wide as the cutter: the paths beside its walls don't lead in there. It gets a way along its middle, which
// belongs before these paths. They run at that distance from the contours.
TVectorArray WaysOfTightPlaces(const TPreparedOffsets& offsets, const TVectorArray& paths, float distance);
float TightDistance(float distance);          // where there is less room, there is no such way, either

// Places that a path at that distance from the contours doesn't get into, with a cutter that clears up to its radius beside them. They are
// marked and counted, as the paths that there are would look like the whole job. The contours that have no room at all come back.
TVectorArray TellNarrowPlaces(const TPreparedOffsets& offsets, float distance, float radius);
inline TVectorArray TellNarrowPlaces(const TPreparedOffsets& offsets, float radius) { return TellNarrowPlaces(offsets, radius, radius); }
void TellUnmilled(int message, const std::vector<TPlanePoint>& places);     // the same for others
