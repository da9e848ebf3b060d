// A stamp pressed at even distances along paths, as a sculptor's tool into clay. Each cell keeps the highest of them.
#pragma once
#include <span>

#include "relief/relief_grid.h"
#include "vectorops/profiles/profile_curves.h"

struct TStation {
    float x = 0, y = 0, z = 0;
    float direction = 0;                      // of the path, radians above 0 up to 2 pi
};
// From the start of each path to its end, about a step apart. A path shorter than half of it has one, at its start.
std::vector<TStation> MakeStations(std::span<const TVectorRecord> paths, float step);
// The stations of one path of two points or more: one at its start, and one after each step.
std::vector<TStation> StationsAlong(const TVectorArray& points, double step, int steps);
double LengthAlong(const TVectorArray& points);

struct TStampPlace {                          // millimetres
    float x = 0, y = 0;
    float radiusX = 1, radiusY = 1, height = 1, baseHeight = 0;
    float angle = 0;                          // radians
};

// The profiles are of length and height 1. False: stopped by the user.
bool StampDomes(TReliefGrid& grid, std::span<const TStampPlace> places, const TProfileTable& fromCentre);      // they aren't turned
bool StampCushions(TReliefGrid& grid, std::span<const TStampPlace> places, const TProfileTable& fromEdge, float asymmetryX, float asymmetryY);
bool StampReliefs(TReliefGrid& grid, std::span<const TStampPlace> places, const TReliefGrid& placed);
