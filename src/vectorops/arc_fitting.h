// Runs of points that lie on one circle become arcs, within a tolerance. Lengths are millimetres, sweeps radians.
#pragma once
#include <string_view>

enum TArcFitMode {
    ArcsWithAngles = 0,                       // kind 13: radius, start angle, sweep
    ArcsWithDirection = 1,                    // KindArcCentre, z 0 clockwise, 1 counter-clockwise; split at the largest sweep
    ArcsWithSweep = 2,                        // KindArcCentre, z the sweep
    ArcsAsPoints = 7,                         // evenly spaced on the circle
    ArcsLimitFeeds = 8,                       // points stay, feed records slow small radii
    ArcMiddleFromBisector = 64,
    ArcsWithoutProgress = 128,
};

// Writes nothing for an empty input. After Esc ErrorCode is 1.
void FitArcsInVectorFile(std::string_view input, std::string_view output, int mode, float max_radius, float tolerance, float max_sweep);
