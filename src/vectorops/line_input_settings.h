// What is remembered of lines with depths: the last line engraving, and the last ramp along a line. Depths are millimetres.
#pragma once
#include <cstdint>

#include "platform/text.h"
#include "services/parameter_store.h"

enum TLineInputType : uint8_t { InputByPositions = 1, InputFreehand = 2, InputAsSpline = 3 };

#pragma pack(push, 1)
struct TLineInputSettings {
    TText<255> Profile = "#Rad003.000";
    uint8_t CombineMode = 5;                  // subtract
    uint8_t RoundEnds = 1;
    uint8_t InputType = InputAsSpline;
    float Depth = 0.2f, MaxDepth = 10, MinDepth = 0, DepthStep = 0.1f;
    float LevelFactor = 10.0f / 256;          // for each level of a pen's pressure
    float RampStart = 1, RampEnd = 1;
};
#pragma pack(pop)
static_assert(sizeof(TLineInputSettings) == ParamBlockSizes[LineInputBlock]);
