// How the 3-D path layers 0 to 10 are cut in depth: each in passes of its own.
#pragma once
#include <cstdint>

#pragma pack(push, 1)
struct TLayerCutDepths {                      // parameter block 43
    int16_t Passes[11] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    char Division[11] = {'L', 'L', 'L', 'L', 'L', 'L', 'L', 'L', 'L', 'L', 'L'};            // L equal passes, V each takes away the same
    float PlungeAngle[11] = {45, 45, 45, 45, 45, 45, 45, 45, 45, 45, 45};                   // degrees from the surface
    float ExtraDepth = 0;                     // for all layers
};
#pragma pack(pop)
static_assert(sizeof(TLayerCutDepths) == 81);

void CutLayerDepths(bool withDialog);         // a layer that can't be cut whole stays as it was
