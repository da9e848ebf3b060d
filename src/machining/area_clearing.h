// Paths that clear the whole plate, or a circle on it, whatever is drawn there. They go into the current layer.
#pragma once
#include <cstddef>
#include <cstdint>

#pragma pack(push, 1)
struct TAreaClearingParams {                  // the front of its block
    uint8_t reserved0[44];
    char RectStrategy;                        // a TRectClearStrategy
    float RectMargin, RectSpacing, RectCornerRadius;
    char RectFinishPass;
    float CircleCentreX, CircleCentreY, CircleRadius1, CircleRadius2, CircleStep;
    float reserved78;
    float CircleAngleStep;                    // degrees
    char SpiralFinalCircle;
};
#pragma pack(pop)
static_assert(sizeof(TAreaClearingParams) == 87 && offsetof(TAreaClearingParams, CircleCentreX) == 58);

void ClearingStrategyCommand();               // 855
