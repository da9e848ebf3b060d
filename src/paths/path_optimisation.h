// Fewer points for the same shape: what goes lies within a tolerance of what stays.
#pragma once
#include <string_view>

#include "services/vector_records.h"

struct TPathThinning {
    int minRecords = 2;                       // shorter elements go
    bool closeElements = false;               // else ends within 0.01 of the start are set onto it
    int displayColor = 256;                  // below 256 also shows statistics; 256 draws nothing, 256 + n draws in n
    float tolerance = 0;                      // distance of a dropped point from the line
    float boxSize = 0;                        // points nearer than this count as one
    float minSize = 0;                        // clockwise elements that are smaller go: closed ones either way, open ones both ways
    float gridStep = 0;                       // x and y are rounded to it
};
TPathThinning ThinningForStep(float step, int displayColor = 256);      // before an offset by that much
TVectorArray OptimisedPaths(const TVectorArray& records, const TPathThinning& how);     // only contours are left
bool OptimisePaths(std::string_view file, const TPathThinning& how);        // false: the file is as it was

#pragma pack(push, 1)
struct TPathOptimiseParams {
    float Resolution = 50000;                 // dots an inch
    float SmoothDistance = 0.001f;            // of the export menu
    float MinRecords = 4;
    float MinSize = 0.05f;
    uint8_t CloseElements = 1;
    float reserved17 = 50, reserved21 = 0.1f;
    uint8_t StraighteningRule = 1;
    char reserved26 = 'J';
    char BothDirections = 'J';                // straightened contours are also thinned backwards
};
#pragma pack(pop)
static_assert(sizeof(TPathOptimiseParams) == 28);
void OptimisePathsCommand();                  // 8800

enum TSnapFlags {
    SnapDropsLayerMarkers = 0x40,
    SnapKeepsShapes = 0x100,                  // one that begins where a closed one ended doesn't go on with it
};
TVectorArray SnapPathsToGrid(const TVectorArray& records, int flags, float gridSize);
bool SmoothShortSegments(std::string_view file, float distance);            // lines shorter than that become part of their neighbours
