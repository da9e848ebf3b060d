// Places that a cutter doesn't get into, though the drawing wants them cut. The corners that it rounds off are none.
#pragma once
#include "paths/offset_cells.h"
#include "services/vector_records.h"

// One point for each place, for paths at that distance from the contours that the cells were made of. The cutter
// clears up to its radius beside them. Nobody misses the ends of needles in an engraving, which no pointed tool gets into.
constexpr double MostOfNotch = 0.65;           // may stay of its depth: letters keep less in theirs
std::vector<TPlanePoint> NarrowPlaces(const TOffsetCells& cells, double distance, double radius, bool withTips = true, double mostOfNotch = MostOfNotch);
// A corner of each rectangular notch that the cutter gets into and that is less deep, as those of joints are: their flanks are rounded away.
std::vector<TPlanePoint> ShallowNotches(const TOffsetCells& cells, double radius, double depth, double least = 0);

// Into an opening just as wide as the cutter leads none of the ways at that distance from the contours of the last OffsetRecords. There, and
// only there, they go a hair nearer to the walls. ErrorNoData goes when that is the only way.
TVectorArray WithTightWays(const TVectorArray& ways, float distance);
float TightDistance(float distance);          // what is narrower stays uncut

// Those of the last OffsetRecords are marked until ForgetMarks, and the user is told: the paths that there are would look like the whole job.
void TellNarrowPlaces(float distance, float radius);
int MarkNarrowPlaces(float distance, float radius);       // says nothing, and returns how many there are
inline void TellNarrowPlaces(float radius) { TellNarrowPlaces(radius, radius); }
// Where contours that stay touch each other along an edge, one point for each two: no cutter parts them. Round ones do for less than its radius.
std::vector<TPlanePoint> CommonEdges(const TVectorArray& contours, const TVectorArray& welded, double radius);
void TellCommonEdges(const TVectorArray& drawn, const TVectorArray& welded, float radius);
// Shapes of which the ways at that distance from their contours leave more than corners: hardly more than a round hole comes of a small star.
std::vector<int> SpoiltShapes(std::span<const TPolygon> shapes, const TVectorArray& ways, double distance, double radius);
void TellSpoiltShapes(const TVectorArray& drawn, const TVectorArray& ways, float distance, float radius);
void ForgetMarks();                           // of crossings, too: the next redraw shows none
