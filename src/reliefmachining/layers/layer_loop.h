// A relief machined in level layers. At each depth the area where the relief lies deeper is traced, and then cleared,
// followed along its outline, or hatched by a laser. All of it is in memory; nothing comes back when it failed or was
// stopped, and ErrorCode says which.
#pragma once
#include <optional>

#include "relief/relief_grid.h"
#include "services/tool_record.h"
#include "store/correction_parameters.h"

enum TLayerClearing { LayerByOffsets, LayerByHatch, LayerByHatchAndOutlines, LayerOutlinesOnly };

struct TReliefLayerJob {
    TLayerClearing clearing = LayerByHatchAndOutlines;
    int layers = 1;
    float step = 1;                           // between neighbouring paths
    float allowance = 0;                      // left above the relief, but for its floor
    float hatchAngle = 0, rampAngle = 30;     // degrees
    float cellSize = 0;                       // up to which the relief may be made coarser
    bool cutsOverEdge = false;                // by the tool's radius
    bool projection = false;
    TCorrectionParams correction = {};
    TVectorArray frame = {};                  // closed contours that the offsets stay inside
};
std::optional<TVectorArray> ReliefLayerPaths(const TReliefGrid& workGrid, const TToolRecord& tool, const TReliefLayerJob& job);

#pragma pack(push, 1)
struct TLayerHatchParams {                    // block 60; the members' values are the factory settings
    char LinksLines = 'N';
    float Spacing = 0.05f;
    uint8_t OneWay = 1;                       // single lines, all in one direction
    char CutsOutlines = 'N';
    uint8_t Directions = 3;                   // evenly spread over a half turn
    float OverlapPercent = 30;                // of the beam's width
    float Thickness = 0.01f;                  // of a slice
    int16_t Upwards = 0;
    int16_t reserved18 = 1;
};
#pragma pack(pop)
static_assert(sizeof(TLayerHatchParams) == 20);

struct TLaserSlices {
    TVectorArray paths;
    int count = 0;
};
std::optional<TLaserSlices> LaserSlicePaths(const TReliefGrid& workGrid, const TLayerHatchParams& params);
