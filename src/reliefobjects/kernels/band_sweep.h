// A profile swept along paths: each cell within its length of a path gets its height at that distance, on top of the path's own.
// Where bands meet, a ridge keeps the higher and a profile that rises from its middle the lower, so that there are no seams.
#pragma once
#include <optional>
#include <span>

#include "reliefobjects/kernels/cell_fill.h"
#include "vectorops/profiles/profile_curves.h"

struct TBandSweep {
    const TProfileTable& profile;             // without a length it sweeps nothing
    float baseHeight = 0;
    bool roundEnds = true;
    bool subtract = false;                    // the profile's top lies at the path's height, and only what is above 0 counts
    std::optional<bool> valley = {};          // the lower height wins; else as the profile has it
    bool scaled = false;                      // the path's height multiplies the profile, in place of lifting it
};

// Only KindLine has a height of its own. A path that stays at one point is a disc. False: stopped by the user.
bool SweepPolylines(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TVectorRecord> paths);

// What paths are taken apart into, each with its heights.
struct TBandStroke { TVectorRecord from, to; };            // flat at both ends; a disc when they are one place
using TBandStrokes = std::vector<TBandStroke>;
TBandStrokes StrokesOfPaths(std::span<const TVectorRecord> paths, bool roundEnds);
bool SweepStrokes(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TBandStroke> strokes);
// This one stays in the caller's thread, and touches neither screen nor keys.
void SweepStrokesQuietly(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TBandStroke> strokes);

// --- for other sweeps ---
double InterpolatedProfileHeight(const TProfileTable& profile, double distance);

struct TStrokeFrame {                         // a stroke as the axis of its own coordinates
    explicit TStrokeFrame(const TBandStroke& stroke);
    double x, y, length, directionX = 1, directionY = 0;

    double along(double px, double py) const { return (px - x) * directionX + (py - y) * directionY; }
    double toLeft(double px, double py) const { return (py - y) * directionX - (px - x) * directionY; }
    TRowRange rows(const TReliefHeader& header, double reach) const;
    TColumnRange columns(const TReliefHeader& header, int row, double reach) const;        // beside it, or in the disc
};
