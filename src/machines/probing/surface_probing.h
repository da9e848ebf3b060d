// A LANG MCG feels the height of an uneven surface: at points of a job, or on a grid that becomes the relief.
// Depths are positive downwards. A run that was stopped or failed gives nothing.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "machines/machine_record.h"

#pragma pack(push, 1)
struct TSurfaceProbeSettings {                // also the head of the probed grid's file
    // On the machine; the higher Z is where probing starts. In the file: least and greatest depth.
    TMachinePoint Corner0, Corner1 = {10, 10, 0};
    float SpacingX = 1, SpacingY = 1;         // projections use the first for both
    float TravelMin = 3, TravelMax = 10;      // how far above the surface each touch should start
    float Columns = 0, Rows = 0;
    float CentreX = 0, CentreY = 0;           // of a surface that is round
    float ProbeLength = 0;
};
#pragma pack(pop)
static_assert(sizeof(TSurfaceProbeSettings) == 60);

using TProbedPointProc = std::function<void(size_t point, float depth)>;
// For a machine that is open. The points are the machine's, their Z the level that depths count from.
std::optional<std::vector<float>> ProbePointList(TMachineRecord& machine, const TSurfaceProbeSettings& settings,
                                                 const std::vector<TMachinePoint>& points, const TProbedPointProc& show);

void MarkProbedPoint(float x, float y);

bool ProbeSurfaceGrid(TMachineRecord& machine, TSurfaceProbeSettings settings);   // opens it, and replaces the relief
void RunSurfaceProbing(TMachineRecord& machine);
bool RequireProbingMachine(const TMachineRecord& machine);
void KeepTravelsApart(TSurfaceProbeSettings& settings);
