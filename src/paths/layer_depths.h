// How the 3-D path layers 0 to 10 are cut in depth: each in passes of its own.
#pragma once
#include <cstdint>

#include "services/parameter_store.h"

#pragma pack(push, 1)
struct TLayerCutDepths {                      // parameter block 43
    std::array<int16_t, 11> Passes = Repeated<11>(int16_t(1));
    std::array<char, 11> Division = Repeated<11>('L');                  // L equal passes, V each takes away the same
    std::array<float, 11> PlungeAngle = Repeated<11>(45.0f);            // degrees from the surface
    float ExtraDepth = 0;                     // for all layers
};
#pragma pack(pop)
static_assert(sizeof(TLayerCutDepths) == 81);

void CutLayerDepths(bool withDialog);         // a layer that can't be cut whole stays as it was
