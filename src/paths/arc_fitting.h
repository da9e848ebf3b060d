// Runs of points that lie on one circle become arcs, within a tolerance. Lengths are millimetres, sweeps radians.
#pragma once
#include <optional>

#include "services/vector_records.h"

enum TArcFitMode {
    ArcsWithAngles = 0,                       // KindArc: radius, start angle, sweep
    ArcsWithDirection = 1,                    // KindArcCentre, z 0 clockwise, 1 counter-clockwise; split at the largest sweep
    ArcsWithSweep = 2,                        // KindArcCentre, z the sweep
    ArcsAsPoints = 7,                         // evenly spaced on the circle
    ArcsLimitFeeds = 8,                       // points stay, feed records slow small radii
    ArcMiddleFromBisector = 64,
    ArcsWithoutProgress = 128,
};
struct TArcFitting {                          // named, as callers know these values in many orders
    int mode = ArcsWithAngles;
    float tolerance = 0.01f;
    float maxRadius = 10000;                  // flatter arcs stay points
    float maxSweep = 6.2831855f;              // of ArcsWithDirection
    double angleStep = 0;                     // in which a file writes its angles: arcs that would then end too far off stay points
};

#pragma pack(push, 1)
struct TRadiusFeedTable {                     // parameter block 42: slower on small radii
    float MaxFeed = 10;
    float Radii[14] = {0.5f, 1, 2, 5, 10, 20, 50, 100, 200, 500, 1000, 2000, 5000, 10000};
    float Percentages[14] = {5, 10, 20, 30, 40, 50, 60, 70, 80, 90, 95, 100, 100, 100};
    uint8_t Limited = 0;
};
#pragma pack(pop)
static_assert(sizeof(TRadiusFeedTable) == 117);

// After Esc ErrorCode is 1 and the rest stays points.
TVectorArray FitArcsInRecords(const TVectorArray& records, const TArcFitting& how, const TRadiusFeedTable& feeds = {});
std::optional<TVectorArray> CleanAndFitArcs(TVectorArray records, const TArcFitting& how);     // on a grid of 0.001 mm; nothing after Esc

float ArcToleranceFactor(float radius);       // how much farther the middle of a line may stray from the circle than its ends
