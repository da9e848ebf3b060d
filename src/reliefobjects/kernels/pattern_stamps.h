// One motif at many places of a work grid. Each cell keeps the highest, so their order doesn't count. False: stopped by the user.
#pragma once
#include <span>

#include "relief/relief_grid.h"
#include "vectorops/profiles/profile_curves.h"

enum TMotifFamily {
    NoMotif,
    SpecialMotif,                             // a TSpecialShape
    ElementMotif,                             // a TPlacementShape from 1, filled with a mirror profile
    SymbolMotif,                              // a shape symbol, with a line profile along its strokes
    KnobMotif,                                // a line profile around a point
    LinesMotif,                               // a line pattern, which isn't stamped
    ReliefMotif,
};
enum TSpecialShape { HalfEllipsoid = 1, Cushion, ThreeTriangles, FiveTriangles, EightPointStar };

struct TMotif {
    TMotifFamily family = NoMotif;
    int shape = 0;
};
constexpr int StampCount = 57;
TMotif MotifOfStamp(int number);              // from 1: the special shapes, the elements, the symbols

struct TMotifPlace {
    float x = 0, y = 0;
    float scaleX = 1, scaleY = 1, scaleZ = 1; // y counts for ellipsoids and reliefs, z for reliefs alone
    float angle = 0;                          // radians; ellipsoids and cushions aren't turned
};
struct TStamp {
    TMotif motif;
    float size = 1;                           // half the motif's width at scale 1; also the height of cushions
    float baseHeight = 0;
    TProfileTable profile = {};               // it isn't scaled with the motif
    TReliefGrid relief = {};                  // from LoadPlacedRelief
};
bool StampMotifs(TReliefGrid& grid, const TStamp& stamp, std::span<const TMotifPlace> places);
