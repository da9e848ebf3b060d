// One tool's way over a relief, in memory: the relief is raised by the tool's shape, the strategy lays out paths in the
// plane, these are draped over it and cut in depth passes.
#pragma once
#include <optional>

#include "relief/relief_grid.h"
#include "reliefmachining/machining_settings.h"
#include "services/tool_record.h"
#include "store/correction_parameters.h"

struct TReliefJob {                           // what all passes share
    TReliefMachiningParams params;
    TVectorArray boundary;                    // flat contours, for the strategies that keep inside them
    TCorrectionParams correction;
    bool projection = false;
    float rampAngle = 30, spiralAngleStep = 1;          // degrees
    float allowance = 0;                      // left above the relief by all passes but the last
    float tolerance = 0.001f;
};

// With the pass's record of the job. Finishing after roughing takes one layer, where that reached, and no outline.
// Nothing: it failed or was stopped, and ErrorCode says which.
std::optional<TVectorArray> ReliefPassPaths(const TReliefGrid& workGrid, TReliefPass pass, const TToolRecord& tool, TReliefJob job);
