// Profiles are heights over a length: points with x along it and y the height. They come from files or from a few numbers,
// and whoever sweeps one along a path resamples it into a table first.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "vectorops/profiles/profile_tools.h"

// --- tables ---
constexpr int ProfileSamples = 2000;
struct TProfileTable {                        // the members' values are those of a profile without points
    float length = 0;
    float step = 1;                           // sample i lies at i * step, the last one at the length
    float endHeight = 0.001f;                 // of the last point; at least 0.001 before it is scaled
    std::array<float, ProfileSamples> samples{};      // the first repeats the second
};

constexpr bool IsProfileSkipType(int kind) { return kind >= KindProfileHead && kind <= KindProfileHeadEnd; }     // in profile files, but no points
TVectorArray ReadProfileFile(std::string_view name);  // .LG1, .TMP, .H2R or .PLI; else, or when it can't be read, empty
TProfileTable ResampleProfile(std::span<const TVectorRecord> points, float xFactor = 1, float heightFactor = 1);      // x ascends
TProfileTable LoadProfileTable(std::string_view name, float xFactor = 1, float heightFactor = 1);

inline float ProfileHeightAt(const TProfileTable& table, float distance)       // beyond its length the end height
{
    if (!(distance < table.length)) return table.endHeight;
    const int sample = distance > 0 ? int(distance / table.step) : 0;
    return table.samples[sample < ProfileSamples ? sample : ProfileSamples - 1];
}
float ProfileMaximum(const TProfileTable& table);
bool ProfileIsNotFlat(const TProfileTable& table);    // it rises above its beginning

// --- shapes ---
enum TProfileShape {
    // From 0 up to the height, then level for the run. The level ones are as long as they are high, whatever the run.
    ShapeLevel = 0, ShapeRisingSlope = 1, ShapeRisingArc = 2, ShapeRisingParabola = 4, ShapeRisingBezier = 5, ShapeRisingSteeply = 7,
    ShapeFallingArcThenLevel = 3,             // and 6: from the height down to 0, then the run
    // Level at the height for the run, then down to 0.
    ShapeLevelFirst = 128, ShapeFallingSlope = 129, ShapeFallingArc = 130, ShapeFallingParabola = 132, ShapeFallingBezier = 133,
    ShapeFallingSteeply = 135,
};
TVectorArray EmitProfilePoints(const TProfileToolParams& shape, int steps);    // steps: lines of a Bezier curve
TVectorArray GenerateShapeProfile(int shape, float height, float run);         // empty for a number that is no shape
TProfileTable BuildShapeProfileTable(int shape, float height, float run, float xFactor = 1, float heightFactor = 1);
bool WriteProfileFile(int shape, std::string_view file, float height, float run);

// The built-in ones are #Rad001.000 to #Rad005.000; no name means the first. Such a one is made as Standard.LG1, which the
// next call overwrites. Other names stay.
std::string ResolveBuiltinProfile(std::string_view name, int steps);

// --- points along a path ---
struct TWalkedPoint { float x, y, factor; };
// Appends points that lie at most a step apart in x and in y, from behind each line's start to its end.
// False with IoErrorCode 1: stopped by the user, 4: too many.
bool WalkPathPoints(std::vector<TWalkedPoint>& points, std::span<const TVectorRecord> path, float step, float factor = 1);
